#include "start/SandboxShop.h"

#include "data/Texts.h"
#include "net/Sender.h"
#include "ui/Popup.h"

namespace {

// The payment server hears from the shop, not from the game.
constexpr RequestType shopSays{"", "", {"order", "outcome"}, {}, RequestType::Payment, "shopSays"};

struct Counter : Popup {
    Counter(const Json& order, std::function<void(Platform::PaymentOutcome)> done)
        : Popup({.layout = "start/sandbox_shop", .closesOnTapBeside = false}) {
        ui.setText("whatLabel", order["productName"].toString());
        ui.setText("priceLabel", tr("@MoneySign", order["price"].toInt()));
        const auto end = [this, order, done](const char* outcome, std::optional<Platform::PaymentOutcome> how) {
            const auto told = [=, this] {
                if (how) done(*how);
                close();
            };
            send(shopSays, {{"order", order["orderId"]}, {"outcome", outcome}},
                 {.then = [told](const Json&) { told(); }, .onFailure = [told](const RequestError&) { told(); }});
        };
        onTap("payBtn", [end] { end("paid", Platform::PaymentOutcome::Success); });
        onTap("lateBtn", [end] { end("late", {}); });
        onTap("failBtn", [end] { end("failed", Platform::PaymentOutcome::Failed); });
        cancel_ = [end] { end("cancelled", Platform::PaymentOutcome::Cancelled); };
        onTap("cancelBtn", cancel_);
    }
    void goBack() override { cancel_(); }

private:
    Handler cancel_;
};

}  // namespace

void SandboxShop::startPayment(const Json& order) {
    openPopup(std::make_unique<Counter>(
        order, [id = order["orderId"].toString()](PaymentOutcome how) { reportPayment(how, id); }));
}
