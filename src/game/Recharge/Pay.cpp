#include "game/Recharge/Pay.h"

#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/SceneManager.h"
#include "engine/Settings.h"
#include "game/Core/BaseScene.h"
#include "game/Player/PlayerSettingsKey.h"
#include "game/Recharge/PurchaseResultPopup.h"
#include "game/Recharge/VipPrivilegesPopup.h"
#include "net/PlayerStatsRefetch.h"
#include "net/Sender.h"
#include "net/requests/Shop.h"
#include "ui/Toast.h"

namespace {

constexpr double statusIntervalSeconds = 2;
// Any other result means that the payment is still pending.
enum { UnknownOrder = -1, PaymentFailed, PaymentSucceeded = 2 };

// The settings keep the last VIP level that was celebrated, because the level may rise while the player is logged out.
constexpr const char* celebratedVipKey = "seenVip";
int celebratedVipLevel() {
    return settings()[playerSettingsKey(celebratedVipKey)].toInt(player().vipLevel());
}

void awaitPayment(Scope& owner, const std::string& order, const PaymentStatusCallbacks& callbacks,
                  const std::shared_ptr<void>& celebrationDelay) {
    const auto askAgain = [=, &owner] { awaitPayment(owner, order, callbacks, celebrationDelay); };
    const auto then = [=](const Json& reply) {
        const int result = reply["result"].toInt(1);
        const bool isFinished = result == UnknownOrder || result == PaymentFailed || result == PaymentSucceeded;
        // `onPaidInsteadOfToast` shows the result itself.
        if (isFinished && !(result == PaymentSucceeded && callbacks.onPaidInsteadOfToast))
            showToast(tr(result == PaymentSucceeded ? "@PaymentArrived"
                         : result == PaymentFailed  ? "@PaymentFailed"
                                                    : "@OrderUnknown"));
        if (result == PaymentSucceeded) {
            realMoneyPurchases().markDelivered(order);
            // The player is fetched first, because some offers depend on the VIP level.
            playerStatsRefetch().refetch();
            postNotice(NoticeKey::offersChanged);
        }
        if (const auto& callback =
                result == PaymentSucceeded ? callbacks.onPaidInsteadOfToast : callbacks.onEachUnpaidReply)
            callback();
        if (!isFinished) askAgain();
    };
    const auto sendRequest = [=, &owner] {
        send(owner, request::paymentStatus, {{"payId", order}},
             {.then = then, .onFailure = [askAgain](const RequestError&) { askAgain(); }, .isBackground = true});
    };
    owner.runAfter(statusIntervalSeconds, sendRequest, {.runsBelowOtherScenes = true});
}

// Celebrates a new VIP level. If several levels are gained at once, only the last one is celebrated. The popup waits
// until the result of the payment has been shown and closed, and does not appear during a battle.
class VipCelebration {
public:
    VipCelebration() {
        scope_.onNotice(NoticeKey::playerChanged, [this] {
            if (!retryTimer_.isRunning()) celebrateWhenPossible();
        });
        saveLevel();
    }

    // The celebration waits while anybody holds this pointer.
    std::shared_ptr<void> delay() { return delay_; }

private:
    void celebrateWhenPossible() {
        if (player().vipLevel() <= celebratedLevel_) return;
        if (!canCelebrate()) {
            constexpr double retrySeconds = 0.2;
            retryTimer_ = scope_.runAfter(retrySeconds, [this] { celebrateWhenPossible(); }, {.usesRealTime = true});
            return;
        }
        celebratedLevel_ = player().vipLevel();
        saveLevel();
        openPopup<VipLevelUpPopup>(celebratedLevel_);
    }

    void saveLevel() const { settings().set(playerSettingsKey(celebratedVipKey), celebratedLevel_); }

    bool canCelebrate() const {
        if (delay_.use_count() > 1) return false;
        const auto* const scene = dynamic_cast<BaseScene*>(scenes().topScene());
        const auto isPurchaseResult = [](const auto& child) {
            return dynamic_cast<const PurchaseResultPopup*>(child.get());
        };
        return scene && std::ranges::none_of(scene->children(), isPurchaseResult);
    }

    Scope scope_;
    const std::shared_ptr<void> delay_ = std::make_shared<char>();
    TaskHandle retryTimer_;
    // The reply to a login may not contain the VIP level.
    int celebratedLevel_ =
        player().vipLevel() ? std::min(celebratedVipLevel(), player().vipLevel()) : celebratedVipLevel();
};

}  // namespace

void enableVipCelebrations() {
    context().model<VipCelebration>();
}

bool hasUncelebratedVipLevel() {
    return celebratedVipLevel() < player().vipLevel();
}

std::shared_ptr<void> delayVipCelebration() {
    return context().model<VipCelebration>().delay();
}

void buyWithRealMoney(Scope& owner, const Product& orderedProduct, const PaymentStatusCallbacks& callbacks) {
    if (!table("data_feature_switch_config").onlyRow()["ENABLE_IAP_BUY"].toBool()) return showToast(tr("@HintPause"));
    // An offer without a price is a mistake of the server.
    if (orderedProduct.priceYuan <= 0) return showToast(tr("@notOrdered"));
    const auto onOrdered = [=, &owner, celebrationDelay = delayVipCelebration()](const std::string& order) {
        awaitPayment(owner, order, callbacks, celebrationDelay);
    };
    const auto onArrived = [isOwnerAlive = owner.aliveCheck()](const std::string&) {
        playerStatsRefetch().refetch();
        if (isOwnerAlive()) return;
        showToast(tr("@earlierPaid"));
        postNotice(NoticeKey::offersChanged);
    };
    const auto buy = [=, &owner] {
        realMoneyPurchases().buy(orderedProduct, owner.onlyWhileAlive(onOrdered), onArrived);
    };
    if (orderedProduct.productId != Product::monthCardId) return buy();
    // A month card may have been activated since the screen was filled.
    const auto buyUnlessCardIsValid = [buy](const Json& card) {
        card["isCanBuy"].toInt() == 1 ? buy() : showToast(errorText(monthCardStillValidError));
    };
    send(owner, request::monthCardState, {}, {.then = buyUnlessCardIsValid});
}
