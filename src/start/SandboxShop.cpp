/*
 * Opens a popup with the product, its price and the possible endings of the payment. Whichever is
 * chosen goes to the payment server first. When that request has ended, well or badly, the outcome
 * is passed to reportPayment() with the order id, except for a delayed payment, and the popup
 * closes.
 */
#include "start/SandboxShop.h"

#include "data/Texts.h"
#include "net/Sender.h"
#include "ui/Popup.h"

namespace {

// Tells the payment server how the payment ended, as an app store does.
constexpr RequestType reportOutcome{"", "", {"order", "outcome"}, {}, RequestType::Payment, "shopSays"};

struct PaymentPopup : Popup {
    PaymentPopup(const Json& order, std::function<void(Platform::PaymentOutcome)> onEnded)
        : Popup({.layout = "start/sandbox_shop", .closesOnTapOutside = false}) {
        ui.setText("whatLabel", order["productName"].toString());
        ui.setText("priceLabel", tr("@MoneySign", order["price"].toInt()));
        // Without a reported outcome the game learns about the payment only later, from the payment server.
        const auto end = [this, order, onEnded](const char* outcome,
                                                std::optional<Platform::PaymentOutcome> reportedOutcome) {
            // This runs after the tap handler has returned, so it holds copies of the outcome and
            // the callback instead of references.
            const auto finish = [=, this] {
                if (reportedOutcome) onEnded(*reportedOutcome);
                close();
            };
            // Both results lead to finish(), so the popup also closes when the payment server
            // can't be reached.
            send(reportOutcome, {{"order", order["orderId"]}, {"outcome", outcome}},
                 {.then = [finish](const Json&) { finish(); },
                  .onFailure = [finish](const RequestError&) { finish(); }});
        };
        onTap("payBtn", [end] { end("paid", Platform::PaymentOutcome::Success); });
        onTap("lateBtn", [end] { end("late", {}); });
        onTap("failBtn", [end] { end("failed", Platform::PaymentOutcome::Failed); });
        cancel_ = [end] { end("cancelled", Platform::PaymentOutcome::Cancelled); };
        onTap("cancelBtn", cancel_);
    }
    // The back key takes the same path as the cancel button, so the payment server and the game
    // hear of it too.
    void goBack() override { cancel_(); }

private:
    Handler cancel_;
};

}  // namespace

void SandboxShop::startPayment(const Json& order) {
    openPopup<PaymentPopup>(order, [id = order["orderId"].toString()](PaymentOutcome how) { reportPayment(how, id); });
}
