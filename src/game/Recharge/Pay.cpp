#include "game/Recharge/Pay.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Settings.h"
#include "engine/Stage.h"
#include "game/Core/BaseScene.h"
#include "game/Core/Heart.h"
#include "game/Player/OwnKey.h"
#include "game/Recharge/BoughtGold.h"
#include "game/Recharge/VipPrivileges.h"
#include "net/Sender.h"
#include "net/requests/Shop.h"
#include "ui/Toast.h"

namespace {

constexpr double askEvery = 2;
constexpr int cardIsValid = 1800;
enum { Unknown = -1, Failed, Paid = 2 };  // anything else: not yet

// The last one that was celebrated. What came since then may have come while he was away.
constexpr const char* seenVip = "seenVip";
int vipSeen() {
    return settings()[ownKey(seenVip)].toInt(player().vip());
}

void follow(Scope& asking, const std::string& order, const Payment& payment, const std::shared_ptr<void>& telling) {
    const auto again = [=, &asking] { follow(asking, order, payment, telling); };
    const auto then = [=](const Value& reply) {
        const int result = reply["result"].toInt(1);
        const bool over = result == Unknown || result == Failed || result == Paid;
        if (over && !(result == Paid && payment.paid))  // who hears of it shows it
            toast(tr(result == Paid ? "@PaymentArrived" : result == Failed ? "@PaymentFailed" : "@OrderUnknown"));
        if (result == Paid) {
            purchases().arrived(order);
            heart().askForPlayer();  // first: what he may buy depends on his VIP level
            post(offersChanged);
        }
        if (const auto& tell = result == Paid ? payment.paid : payment.told) tell();
        if (!over) again();
    };
    const auto ask = [=, &asking] {
        send(asking, request::paymentStatus, {{"payId", order}},
             {.then = then, .failed = [again](const Refusal&) { again(); }, .quiet = true});
    };
    asking.after(askEvery, ask, {.whileCovered = true});
}

// Once for all levels that came together, after what was bought has been told and read, and never over a fight.
class VipFeast {
public:
    VipFeast() {
        scope_.on(NoticeKey::MainMenuScene_Update, [this] {
            if (!waiting_.going()) look();
        });
        remember();
    }

    std::shared_ptr<void> telling() { return telling_; }  // held by whoever will tell what a payment has brought

private:
    void look() {
        if (player().vip() <= known_) return;
        if (!isFree()) {
            constexpr double aMoment = 0.2;
            waiting_ = scope_.after(aMoment, [this] { look(); }, {.real = true});
            return;
        }
        known_ = player().vip();
        remember();
        openPopup<VipRisen>({.level = known_});
    }

    void remember() const { settings().set(ownKey(seenVip), known_); }

    bool isFree() const {
        if (telling_.use_count() > 1) return false;
        const auto* const scene = dynamic_cast<BaseScene*>(stage().scene());
        const auto isUnread = [](const auto& child) { return dynamic_cast<const BoughtGold*>(child.get()); };
        return scene && std::ranges::none_of(scene->children(), isUnread);
    }

    Scope scope_;
    const std::shared_ptr<void> telling_ = std::make_shared<char>();
    Running waiting_;
    int known_ = player().vip() ? std::min(vipSeen(), player().vip()) : vipSeen();  // a login may not tell it
};

}  // namespace

void expectVip() {
    context().model<VipFeast>();
}

bool hasUntoldVip() {
    return vipSeen() < player().vip();
}

std::shared_ptr<void> tellFirst() {
    return context().model<VipFeast>().telling();
}

void payFor(Scope& asking, const Goods& goods, const Payment& payment) {
    if (!table("data_feature_switch_config").one()["ENABLE_IAP_BUY"].toBool()) return toast(tr("@HintPause"));
    if (goods.price <= 0) return toast(tr("@notOrdered"));  // no server means to give it away
    const auto ordered = [=, &asking, telling = tellFirst()](const std::string& order) {
        follow(asking, order, payment, telling);
    };
    const auto arrived = [there = asking.watch()](const std::string&) {
        heart().askForPlayer();
        if (there()) return;
        toast(tr("@earlierPaid"));
        post(offersChanged);
    };
    const auto buy = [=, &asking] { purchases().buy(goods, asking.guard(ordered), arrived); };
    if (goods.item != Goods::monthCard) return buy();
    const auto unlessValid = [buy](const Value& card) {  // one may have arrived since the screen was filled
        card["isCanBuy"].toInt() == 1 ? buy() : toast(errorText(cardIsValid));
    };
    send(asking, request::monthCard, {}, {.then = unlessValid});
}
