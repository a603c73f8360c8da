/*
 * Shows gifts for recharging on three pages of the activity hub that differ only in their requests
 * and in how the period is written. Each page is built from two replies, the first with the period
 * and the second with the player's status. Gifts are made from the status by giftsFrom, both when
 * the page loads and after a claim, whose reply has the same structure.
 */
#include "game/Payback/PaybackPage.h"

#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Task/PlayerTasks.h"
#include "net/requests/Activity.h"
#include "ui/ActivityCountdown.h"

struct PaybackKind {
    GiftPage::Requests requests;
    bool showsTimeOfDay = false;
};

namespace {

// These objects must exist as long as the program runs, because the page builders keep references
// to them.
constexpr PaybackKind rechargeGifts{{request::rechargeStatus, request::claimRechargeGift, "activityId"}},
    newRechargeGifts{{request::newRechargeStatus, request::claimNewRechargeGift, "activityId"}},
    timedRechargeGifts{{request::timedRechargeStatus, request::claimTimedRechargeGift, "activityId"}, true};

constexpr long long millisecondsPerSecond = 1000;

// Costumes differ for male and female figures, so the box that contains them is shown instead.
List<ItemStack> rewardsOf(const Json& step) {
    // Only the kind of a costume is changed below, while the rest of the stack stays as the reply
    // gave it.
    List<ItemStack> items = itemStacksInRow(step, {"rewardTypes", "rewardIds", "rewardNums"});
    for (ItemStack& item : items)
        if (item.kind == ItemKind::Costume) item.kind = ItemKind::Prop;
    return items;
}

// Steps without a state are not meant for this player.
List<Gift> giftsFrom(const Json& reply) {
    // The order is needed only for sorting and is dropped when the gifts are moved out.
    struct Step {
        int order;
        Gift gift;
    };
    List<Step> steps;
    const Json states = reply["roleStatus"]["receiveRewardList"];
    for (const Json& step : reply["recharge"]) {
        // The states are keyed by the step's ID as text, not by its position in the list.
        const Json state = states[step["id"].toString()];
        if (state.isNull()) continue;
        // For some steps the parameter is a list whose second entry is the goal, for the others it
        // is the goal itself.
        const bool usesSecondGoal = isGoalInSecondParameter(step);
        // States outside the range of the enum values used here are pulled to its ends: 3 becomes
        // 2 and -1 becomes 0.
        steps.push_back({step["renWuPaiXu"].toInt(),
                         {.state = Gift::State(std::clamp(state.toInt(), 0, 2)),
                          .giftId = step["id"].toInt(),
                          .title = step["name"].toString() + (usesSecondGoal ? "，" : ""),
                          .progress = reply["rechargeCnt"].toLong(),
                          .goal = (usesSecondGoal ? step["prams"][1] : step["prams"]).toLong(),
                          .items = rewardsOf(step),
                          .isHighlighted = isRareHeroBookOrPet}});
    }
    // A stable sort leaves steps with the same order number in the sequence of the reply.
    std::ranges::stable_sort(steps, {}, &Step::order);
    List<Gift> gifts;
    for (Step& step : steps) gifts.push_back(std::move(step.gift));
    return gifts;
}

PageEntry::Builder pageBuilderFor(const PaybackKind& kind) {
    // The indexes follow the order of the requests in the registrations below: first the gifts
    // with their period, then the status. Exchanging the two requests there would swap the
    // arguments.
    return [&kind](Size size, const List<Json>& replies) {
        return std::make_unique<PaybackPage>(size, replies.at(0), replies.at(1), kind);
    };
}

// Both requests are sent before the page opens, so that the previous page stays until this one is complete.
const HubPageRegistrar pages[] = {
    {HubPageId::RechargeGifts,
     {.requests = {{request::rechargeGifts}, {request::rechargeStatus}}, .build = pageBuilderFor(rechargeGifts)}},
    {paybackPageId,
     {.requests = {{request::newRechargeGifts}, {request::newRechargeStatus}},
      .build = pageBuilderFor(newRechargeGifts)}},
    {HubPageId::TimedRecharge,
     {.requests = {{request::timedRechargeGifts}, {request::timedRechargeStatus}},
      .build = pageBuilderFor(timedRechargeGifts)}}};

}  // namespace

// The period is turned into text once, since later replies contain only the status. A page that
// shows the time of day leaves out the label before the dates.
PaybackPage::PaybackPage(Size size, const Json& period, const Json& status, const PaybackKind& kind)
    : GiftPage(size, kind.requests),
      periodText_((kind.showsTimeOfDay ? "" : tr("@PaybackPeriod")) +
                  dateRangeText(period["starTime"], period["endTime"], kind.showsTimeOfDay)) {
    // The player may have just bought gold, which counts here.
    onNotice(NoticeKey::goldChanged, [this] { refetch(); });
    loadAndShow(status);
}

List<Gift> PaybackPage::loadGifts(const Json& status) {
    // The countdown arrives in milliseconds, so 90000 becomes 90 seconds from now. Each load sets
    // the header again and thereby renews the countdown.
    showHeader("", periodText_, TimePoint::in(status["countDown"].toLong() / millisecondsPerSecond));
    return giftsFrom(status);
}

void PaybackPage::claim(const Gift& gift, ClaimOptions claimOptions) {
    // Costumes among the rewards are displayed as boxes, but the player may still have received
    // some, so the owned costumes are marked as outdated.
    claimOptions.updateModels = [](const Json&) { player().markItemsOutdated(ItemKind::Costume); };
    // The reply already contains the new states, so the list is updated from it before the rewards
    // appear. This bypasses loadGifts, and the header with its countdown stays as it is.
    claimOptions.onBeforeRewards = [this](const Json& reply) { giftList_.setGifts(giftsFrom(reply)); };
    GiftPage::claim(gift, std::move(claimOptions));
}
