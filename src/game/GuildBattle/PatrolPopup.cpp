#include "game/GuildBattle/PatrolPopup.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/GuildBattle/GuildBattle.h"
#include "game/Player/Gains.h"
#include "net/requests/GuildBattle.h"
#include "ui/Countdown.h"
#include "ui/RewardsView.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int kindCount = 3;

Json patrolRow(int kind) {
    return table("data_xunluo_xunluo").find(kind);
}

Price patrolPrice(const Json& row) {
    const auto currency = Currency(row["expendItem"].toInt());
    return {.currency = currency,
            .basePrice = row["expendNums"].toLong(),
            .onlyServerChecksFunds = currency != Currency::Gold && currency != Currency::Energy};
}

bool isPatrolKind(int kind) {
    return kind >= 1 && kind <= kindCount;
}

List<ItemStack> patrolRewards(int kind) {
    return itemStacksInRow(patrolRow(kind), {"rewardTypes", "rewardIds", "rewardNums"});
}

// Keeps the rewards of a patrol. The reply that pays them may be lost, or arrive after the popup has closed.
struct Patrol {
    // The expected rewards of the running patrol.
    List<ItemStack> expectedRewards;
    // Rewards that the player has received but not seen yet.
    List<ItemStack> unseenRewards;
    // Identifies the last lost reply before the patrol's state was requested. Empty while no such request is pending.
    std::optional<long> lostReplyBefore;
};
Patrol& patrol() {
    return context().model<Patrol>();
}

// Takes over the state of the patrol and its rewards. If a reply was lost and the patrol is over, the lost reply must
// have paid the expected rewards, so these are shown.
void loadPatrol(const Json& reply) {
    List<ItemStack> rewards = itemStacksFrom(reply["rtnAry"]);
    const long lastLostReply = requestCounter().allDataOutdatedSinceRequestNumber();
    const bool wasReplyLost = std::exchange(patrol().lostReplyBefore, {}).value_or(lastLostReply) != lastLostReply;
    const int kind = reply["type"].toInt();
    if (!rewards.empty())
        applyGains(rewards);
    else if (wasReplyLost && kind == 0)
        rewards = patrol().expectedRewards;
    patrol().expectedRewards = isPatrolKind(kind) ? patrolRewards(kind) : List<ItemStack>();
    if (!rewards.empty()) patrol().unseenRewards = rewards;
}

std::string buttonName(int kind) {
    return fmt::format("xunluo_btn_{}", kind);
}

}  // namespace

PatrolPopup::PatrolPopup() : Popup({.layout = "guildbattle/patrol"}) {
    for (int kind = 1; kind <= kindCount; ++kind) {
        const Json row = patrolRow(kind);
        const Item price = Item::fromItemTable(row["expendItem"].toInt());
        ui.setText(fmt::format("nameLabel{}", kind), row["level"].toString());
        ui.setText(fmt::format("cost_lbl_{}", kind), row["expendNums"].toString() + price.name());
        ui.setText(fmt::format("cost_time_{}", kind), row["time"].toString() + tr("@TimeHourLbl"));
        onTap(buttonName(kind), [this, kind] { confirmPatrol(kind); });
    }
    ui.get<RewardsView>("rewards").setRewards(patrolRewards(1));
    onNotice(GuildBattle::changedNotice, [this, heldCity = guildBattle().ownGuildHoldsCity()] {
        if (heldCity && !guildBattle().ownGuildHoldsCity()) close();
    });
    fetchPatrolAndRewards();
}

// `updateModels` adds the rewards even if this popup has closed by then.
void PatrolPopup::fetchPatrolAndRewards(Fetching fetching) {
    isUpToDate_ = false;
    refresh();
    if (!patrol().lostReplyBefore) patrol().lostReplyBefore = requestCounter().allDataOutdatedSinceRequestNumber();
    const auto then = [this](const Json& reply) {
        loadAndShow(reply);
        showRewards(std::exchange(patrol().unseenRewards, {}), tr("@PatrolIsBack"));
    };
    fetchUntilSuccessful(
        *this, {request::patrolState,
                {},
                {.updateModels = loadPatrol, .then = then, .isBackground = fetching == Fetching::Background}});
}

void PatrolPopup::loadAndShow(const Json& reply) {
    patrolKindOrStatus_ = reply["type"].toInt();
    patrolEndsAt_ = TimePoint(unixSecondsFrom(reply["time"]));
    isUpToDate_ = true;
    if (isOnPatrol()) patrol().expectedRewards = patrolRewards(patrolKindOrStatus_);
    refresh();
}

bool PatrolPopup::isOnPatrol() const {
    return isPatrolKind(patrolKindOrStatus_);
}

void PatrolPopup::refresh() {
    for (int kind = 1; kind <= kindCount; ++kind) {
        const std::string button = buttonName(kind);
        ui.setEnabled(button, isUpToDate_ && !isOnPatrol());
        stopCountdown(ui[button]);
        ui.setText(button, tr(isOnPatrol() ? "@GuildBattlePatrolIng" : "@PatrolStart"));
        if (isOnPatrol() && isUpToDate_ && kind == patrolKindOrStatus_)
            startCountdown(ui[button], patrolEndsAt_, [this] { fetchPatrolAndRewards(Fetching::Background); });
    }
}

void PatrolPopup::confirmPatrol(int patrolKind) {
    const Json row = patrolRow(patrolKind);
    const Price price = patrolPrice(row);
    if (patrolKindOrStatus_ == cityNotHeldStatus) return showToast(tr("@GuildBattleNotYours"));
    if (guildBattle().isCityAtWar()) return showToast(tr("@GuildBattleWarTips1"));
    confirmLargeSpending(*this, price, [=, this] {
        send(request::startPatrol, {{"type", patrolKind}},
             {.then = [this](const Json& reply) { loadAndShow(reply); },
              .onFailure = [this](const RequestError&) { fetchPatrolAndRewards(); },
              .priceToDeduct = price});
    });
}
