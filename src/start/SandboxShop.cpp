#include "start/SandboxShop.h"

#include "data/Texts.h"
#include "net/Sender.h"
#include "ui/Popup.h"

namespace {

// The payment server hears from the shop, not from the game.
constexpr Request shopSays{"", "", {"order", "outcome"}, {}, Request::Order, "shopSays"};

struct Counter : Popup {
    Counter(const Value& order, std::function<void(Platform::Paid)> done)
        : Popup({.layout = "start/sandbox_shop", .closesOnShade = false}) {
        ui.text("whatLabel", order["productName"].toString());
        ui.text("priceLabel", tr("@MoneySign", order["price"].toInt()));
        const auto end = [this, order, done](const char* outcome, std::optional<Platform::Paid> how) {
            const auto told = [=, this] {
                if (how) done(*how);
                close();
            };
            send(shopSays, {{"order", order["orderId"]}, {"outcome", outcome}},
                 {.then = [told](const Value&) { told(); }, .failed = [told](const Refusal&) { told(); }});
        };
        onTap("payBtn", [end] { end("paid", Platform::Paid::Success); });
        onTap("lateBtn", [end] { end("late", {}); });
        onTap("failBtn", [end] { end("failed", Platform::Paid::Failed); });
        cancel_ = [end] { end("cancelled", Platform::Paid::Cancelled); };
        onTap("cancelBtn", cancel_);
    }
    void back() override { cancel_(); }

private:
    Handler cancel_;
};

}  // namespace

void SandboxShop::pay(const Value& order) {
    openPopup(std::make_unique<Counter>(order, [id = order["orderId"].toString()](Paid how) { paid(how, id); }));
}
