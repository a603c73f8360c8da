#include "game/Recharge/Pay.h"

#include "data/NoticeDispatcher.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/SceneManager.h"
#include "engine/Settings.h"
#include "game/Core/BaseScene.h"
#include "game/Core/Heartbeat.h"
#include "game/Player/PlayerSettingsKey.h"
#include "game/Recharge/PurchaseResultPopup.h"
#include "game/Recharge/VipPrivilegesPopup.h"
#include "net/Sender.h"
#include "net/requests/Shop.h"
#include "ui/Toast.h"

namespace {

constexpr double askEvery = 2;
constexpr int cardIsValid = 1800;
// Any other result means that the payment is still pending.
enum { Unknown = -1, Failed, Paid = 2 };

// The settings keep the last VIP level that was celebrated, because the level may rise while the player is logged out.
constexpr const char* seenVip = "seenVip";
int vipSeen() {
    return settings()[playerSettingsKey(seenVip)].toInt(player().vipLevel());
}

void follow(Scope& asking, const std::string& order, const PaymentCallbacks& payment,
            const std::shared_ptr<void>& telling) {
    const auto again = [=, &asking] { follow(asking, order, payment, telling); };
    const auto then = [=](const Json& reply) {
        const int result = reply["result"].toInt(1);
        const bool over = result == Unknown || result == Failed || result == Paid;
        // The handler shows the result itself.
        if (over && !(result == Paid && payment.onPaid))
            showToast(tr(result == Paid ? "@PaymentArrived" : result == Failed ? "@PaymentFailed" : "@OrderUnknown"));
        if (result == Paid) {
            purchases().markDelivered(order);
            // The player is fetched first, because some offers depend on the VIP level.
            heartbeat().refetchPlayer();
            postNotice(offersChangedNotice);
        }
        if (const auto& tell = result == Paid ? payment.onPaid : payment.onReply) tell();
        if (!over) again();
    };
    const auto ask = [=, &asking] {
        send(asking, request::paymentStatus, {{"payId", order}},
             {.then = then, .onFailure = [again](const RequestError&) { again(); }, .isBackground = true});
    };
    asking.runAfter(askEvery, ask, {.runsWhileCovered = true});
}

// Celebrates a new VIP level. If several levels are gained at once, only the last one is celebrated. The popup waits
// until the result of the payment has been shown and closed, and does not appear during a battle.
class VipFeast {
public:
    VipFeast() {
        scope_.onNotice(NoticeKey::playerChanged, [this] {
            if (!waiting_.isRunning()) look();
        });
        remember();
    }

    // The celebration waits while anybody holds this pointer.
    std::shared_ptr<void> telling() { return telling_; }

private:
    void look() {
        if (player().vipLevel() <= known_) return;
        if (!isFree()) {
            constexpr double aMoment = 0.2;
            waiting_ = scope_.runAfter(aMoment, [this] { look(); }, {.usesRealTime = true});
            return;
        }
        known_ = player().vipLevel();
        remember();
        openPopup<VipLevelUpPopup>({.level = known_});
    }

    void remember() const { settings().set(playerSettingsKey(seenVip), known_); }

    bool isFree() const {
        if (telling_.use_count() > 1) return false;
        const auto* const scene = dynamic_cast<BaseScene*>(scenes().currentScene());
        const auto isUnread = [](const auto& child) { return dynamic_cast<const PurchaseResultPopup*>(child.get()); };
        return scene && std::ranges::none_of(scene->children(), isUnread);
    }

    Scope scope_;
    const std::shared_ptr<void> telling_ = std::make_shared<char>();
    TaskHandle waiting_;
    // The reply to a login may not contain the VIP level.
    int known_ = player().vipLevel() ? std::min(vipSeen(), player().vipLevel()) : vipSeen();
};

}  // namespace

void watchForVipLevel() {
    context().model<VipFeast>();
}

bool hasUnannouncedVipLevel() {
    return vipSeen() < player().vipLevel();
}

std::shared_ptr<void> delayVipCelebration() {
    return context().model<VipFeast>().telling();
}

void buyWithRealMoney(Scope& owner, const Product& goods, const PaymentCallbacks& callbacks) {
    if (!table("data_feature_switch_config").onlyRow()["ENABLE_IAP_BUY"].toBool()) return showToast(tr("@HintPause"));
    // An offer without a price is a mistake of the server.
    if (goods.priceYuan <= 0) return showToast(tr("@notOrdered"));
    const auto ordered = [=, &owner, telling = delayVipCelebration()](const std::string& order) {
        follow(owner, order, callbacks, telling);
    };
    const auto arrived = [there = owner.aliveCheck()](const std::string&) {
        heartbeat().refetchPlayer();
        if (there()) return;
        showToast(tr("@earlierPaid"));
        postNotice(offersChangedNotice);
    };
    const auto buy = [=, &owner] { purchases().buy(goods, owner.onlyWhileAlive(ordered), arrived); };
    if (goods.productId != Product::monthCardId) return buy();
    // A month card may have been activated since the screen was filled.
    const auto unlessValid = [buy](const Json& card) {
        card["isCanBuy"].toInt() == 1 ? buy() : showToast(errorText(cardIsValid));
    };
    send(owner, request::monthCardState, {}, {.then = unlessValid});
}
