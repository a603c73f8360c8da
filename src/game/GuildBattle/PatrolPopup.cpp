#include "game/GuildBattle/PatrolPopup.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Boss/BossResults.h"
#include "game/GuildBattle/GuildBattle.h"
#include "game/Player/Gains.h"
#include "net/requests/GuildBattle.h"
#include "ui/Countdown.h"
#include "ui/RewardView.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int kinds = 3;

Json rowOf(int kind) {
    return table("data_xunluo_xunluo").find(kind);
}

Price priceOf(const Json& row) {
    const auto takes = Currency(row["expendItem"].toInt());
    return {.currency = takes,
            .basePrice = row["expendNums"].toLong(),
            .serverDecides = takes != Currency::Gold && takes != Currency::Energy};
}

bool isAway(int kind) {
    return kind >= 1 && kind <= kinds;
}

List<ItemStack> payFor(int kind) {
    return itemStacksInRow(rowOf(kind), {"rewardTypes", "rewardIds", "rewardNums"});
}

// Keeps the rewards of a patrol. The reply that pays them may be lost, or arrive after the popup has closed.
struct Patrol {
    // The expected rewards of the running patrol.
    List<ItemStack> pay;
    // Rewards that the player has received but not seen yet.
    List<ItemStack> brought;
    // Identifies the last lost reply before the patrol's state was requested. Empty while no such request is pending.
    std::optional<long> lostBefore;
};
Patrol& patrol() {
    return context().model<Patrol>();
}

// Takes over the state of the patrol and its rewards. If a reply was lost and the patrol is over, the lost reply must
// have paid the expected rewards, so these are shown.
void comeHome(const Json& reply) {
    List<ItemStack> brought = itemStacksFrom(reply["rtnAry"]);
    const long lost = requestClock().allOutdatedSince();
    const bool unheard = std::exchange(patrol().lostBefore, {}).value_or(lost) != lost;
    const int kind = reply["type"].toInt();
    if (!brought.empty())
        addGains(brought);
    else if (unheard && kind == 0)
        brought = patrol().pay;
    patrol().pay = isAway(kind) ? payFor(kind) : List<ItemStack>();
    if (!brought.empty()) patrol().brought = brought;
}

std::string nameOfButton(int kind) {
    return fmt::format("xunluo_btn_{}", kind);
}

}  // namespace

PatrolPopup::PatrolPopup(const Options&) : Popup({.layout = "guildbattle/patrol"}) {
    for (int kind = 1; kind <= kinds; ++kind) {
        const Json row = rowOf(kind);
        const Item price = Item::byId(row["expendItem"].toInt());
        ui.setText(fmt::format("nameLabel{}", kind), row["level"].toString());
        ui.setText(fmt::format("cost_lbl_{}", kind), row["expendNums"].toString() + price.name());
        ui.setText(fmt::format("cost_time_{}", kind), row["time"].toString() + tr("@TimeHourLbl"));
        onTap(nameOfButton(kind), [this, kind] { startPatrol(kind); });
    }
    showCentered(ui.get<RewardView>("rewards"), payFor(1));
    onNotice(GuildBattle::changedNotice, [this, held = guildBattle().holdsCity()] {
        if (held && !guildBattle().holdsCity()) close();
    });
    fetchState();
}

// `updateModels` adds the rewards even if this popup has closed by then.
void PatrolPopup::fetchState(bool isBackground) {
    isLoaded_ = false;
    refresh();
    if (!patrol().lostBefore) patrol().lostBefore = requestClock().allOutdatedSince();
    const auto then = [this](const Json& reply) {
        load(reply);
        showRewards(std::exchange(patrol().brought, {}), tr("@PatrolIsBack"));
    };
    fetchWithRetries(
        *this, {request::patrolState, {}, {.updateModels = comeHome, .then = then, .isBackground = isBackground}});
}

void PatrolPopup::load(const Json& reply) {
    patrolKind_ = reply["type"].toInt();
    endsAt_ = unixSecondsFrom(reply["time"]);
    isLoaded_ = true;
    if (isOnPatrol()) patrol().pay = payFor(patrolKind_);
    refresh();
}

bool PatrolPopup::isOnPatrol() const {
    return isAway(patrolKind_);
}

void PatrolPopup::refresh() {
    for (int kind = 1; kind <= kinds; ++kind) {
        const std::string button = nameOfButton(kind);
        ui.setEnabled(button, isLoaded_ && !isOnPatrol());
        stopCountdown(ui[button]);
        ui.setText(button, tr(isOnPatrol() ? "@GuildBattlePatrolIng" : "@PatrolStart"));
        if (isOnPatrol() && isLoaded_ && kind == patrolKind_)
            startCountdown(ui[button], endsAt_, [this] { fetchState(true); });
    }
}

void PatrolPopup::startPatrol(int patrolKind) {
    const Json row = rowOf(patrolKind);
    const Price price = priceOf(row);
    if (patrolKind_ == cityNotHeld) return showToast(tr("@GuildBattleNotYours"));
    if (guildBattle().isAtWar()) return showToast(tr("@GuildBattleWarTips1"));
    confirmSpending(*this, price, [=, this] {
        send(request::startPatrol, {{"type", patrolKind}},
             {.then = [this](const Json& reply) { load(reply); },
              .onFailure = [this](const RequestError&) { fetchState(); },
              .priceToDeduct = price});
    });
}
