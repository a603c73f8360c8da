#include "game/Treasure/TrucePopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Treasure/BookVolumes.h"
#include "net/requests/Contest.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {
constexpr int price = 20;
enum Payment { Token = 1, Gold };
}  // namespace

TrucePopup::TrucePopup(Options options) : Popup({.layout = "treasure/truce"}), options_(std::move(options)) {
    ui.setText("heldLabel", tr("@HaveTxt", bookVolumes().truceTokens));
    ui.setText("priceLabel", std::to_string(price));
    onTap("tokenBtn", [this] { startTruce(Token); });
    onTap("goldBtn", [this] { startTruce(Gold); });
}

void TrucePopup::startTruce(int paymentKind) {
    if (paymentKind == Gold && !checkAffordable({.basePrice = price})) return;
    if (paymentKind == Token && bookVolumes().truceTokens <= 0) return showToast(tr("@PropNumberEnough"));
    const auto runsAlready = [](const Json& reply) { return reply["4"].toInt() == 1; };
    const auto keep = [=](const Json& reply) {
        if (runsAlready(reply)) return;
        bookVolumes().truceEndsAt = TimePoint::in(reply["2"]);
        if (paymentKind == Gold) return;
        --bookVolumes().truceTokens;
        player().markOutdated(ItemKind::Prop);
    };
    const auto over = [this] {
        notifyOpener(options_.onStarted);
        close();
    };
    const auto then = [=](const Json& reply) {
        if (runsAlready(reply)) return showToast(tr("@NoFightTime"));
        showToast(tr("@SuccessFourNoFight"));
        over();
    };
    send(request::useTruce, {{"t", std::to_string(paymentKind)}},
         {.updateModels = keep, .then = then, .onLostReply = over});
}
