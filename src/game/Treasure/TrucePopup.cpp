/*
 * Offers a truce for a token or gold. Both buttons lead to `startTruceAndClose`, which checks the
 * means before it sends anything, then updates the shared `bookVolumes()` model, tells the opener
 * and closes.
 */
#include "game/Treasure/TrucePopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Treasure/BookVolumes.h"
#include "net/requests/Contest.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {
constexpr int priceGold = 20;
// Sent as "t" in the request, so the values must stay as they are.
enum PaymentKind { PayWithToken = 1, PayWithGold };
}  // namespace

TrucePopup::TrucePopup(Options options) : Popup({.layout = "treasure/truce"}), options_(std::move(options)) {
    ui.setText("heldLabel", tr("@HaveTxt", bookVolumes().truceTokenCount));
    ui.setText("priceLabel", std::to_string(priceGold));
    onTap("tokenBtn", [this] { startTruceAndClose(PayWithToken); });
    onTap("goldBtn", [this] { startTruceAndClose(PayWithGold); });
}

void TrucePopup::startTruceAndClose(int paymentKind) {
    if (paymentKind == PayWithGold && !checkAffordable({.basePrice = priceGold})) return;
    if (paymentKind == PayWithToken && bookVolumes().truceTokenCount <= 0) return showToast(tr("@PropNumberEnough"));
    const auto isAlreadyRunning = [](const Json& reply) { return reply["4"].toInt() == 1; };
    const auto updateModels = [=](const Json& reply) {
        // A truce that runs already costs no token and keeps its end; `then` only says so and
        // leaves the popup open.
        if (isAlreadyRunning(reply)) return;
        bookVolumes().truceEndsAt = TimePoint::in(reply["2"]);
        if (paymentKind == PayWithGold) return;
        --bookVolumes().truceTokenCount;
        player().markItemsOutdated(ItemKind::Prop);
    };
    // Without a reply the truce may still have started, so the opener is told in that case too and
    // can look again.
    const auto onTruceMayHaveStarted = [this] {
        notifyOpener(options_.onTruceMayHaveStarted);
        close();
    };
    const auto then = [=](const Json& reply) {
        if (isAlreadyRunning(reply)) return showToast(tr("@NoFightTime"));
        showToast(tr("@SuccessFourNoFight"));
        onTruceMayHaveStarted();
    };
    send(request::startTruce, {{"t", std::to_string(paymentKind)}},
         {.updateModels = updateModels, .then = then, .onLostReply = onTruceMayHaveStarted});
}
