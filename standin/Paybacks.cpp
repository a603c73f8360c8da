/*
 * Rewards players for the gold they bought during three activities, with one gift for each goal
 * they reach. The same functions serve the three, with the activity as parameter, and
 * PaybackActivity turns them into handlers. The bought gold is worked out from the recorded
 * payments of the season, while the ids of claimed gifts are stored. giftsReply, takeGift and
 * giftsToTake judge by these two values, and what is unclaimed at the end goes to the reward
 * centre.
 */
#include <fmt/format.h>

#include "standin/Calendar.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/Payments.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"

// Gifts for gold that was bought while an activity runs.
namespace {

using enum HubPageId;

// The ids of the gifts that were claimed in this season.
// The value can be changed if the account can.
decltype(auto) takenGifts(auto& account, HubPageId activity) {
    return account.valueForPeriod(activitySeason(activity).firstDay, "taken", std::to_string(int(activity)));
}

long long rechargedGold(const Account& account, HubPageId activity) {
    const Season season = activitySeason(activity);
    // The pay deeds are counted in yuan. The day on which the season ends is left out: an end on
    // day 107 gives 106 as the last day.
    return account.deedCount("pay", season.firstDay, dayOfMs(season.endsAtMs) - 1) * goldPerYuan;
}

Json periodReply(HubPageId activity) {
    const Season season = activitySeason(activity);
    return Json::object({{"0", ""}, {"starTime", season.beginsAtMs}, {"endTime", season.endsAtMs - 1000}});
}

Json giftsReply(const Account& account, HubPageId activity) {
    const Json taken = takenGifts(account, activity);
    const long long count = rechargedGold(account, activity);
    std::vector<Json> steps;
    std::vector<Json::Entry> states;
    for (const Json& step : activityGoals(activity)) {
        // Gifts are numbered from 1 in the order of the goals. The client sends this number back
        // as activityId and it is stored as claimed, so reordering the goals during a season would
        // mix up the claims.
        const int id = int(steps.size()) + 1;
        const long long goal = step["goal"].toLong();
        steps.push_back(Json::object({{"id", id},
                                      {"name", fmt::format("累计充值{}元宝", goal)},
                                      {"renWuPaiXu", id},
                                      {"property", 0},
                                      {"prams", goal},
                                      {"rewardIds", step["rewardIds"]},
                                      {"rewardTypes", step["rewardTypes"]},
                                      {"rewardNums", step["rewardNums"]}}));
        // 2 is claimed, 1 can be claimed, 0 is not reached. With 300 gold, goals of 100 and 500
        // and the first gift claimed, the states are 2 and 0.
        states.emplace_back(std::to_string(id), isAmong(taken, id) ? 2 : int(count >= goal));
    }
    return Json::object({{"0", ""},
                         {"countDown", remainingMsOf(activity)},
                         {"rechargeCnt", count},
                         {"recharge", steps},
                         {"roleStatus", Json::object({{"receiveRewardList", Json::object(states)}})}});
}

Json takeGift(Account& account, HubPageId activity, const Json& parameters) {
    const int id = parameters["activityId"].toInt();
    const std::vector<Json> steps = activityGoals(activity);
    // At the end the deadline hands out what was left, so a claim must be refused from then on, or
    // the gift would be given twice.
    if (!isActivityRunning(activity)) throw RequestRefused{"活动已经结束"};
    if (id < 1 || id > int(steps.size())) throw RequestRefused{"没有这份奖励"};
    const Json& step = steps[std::size_t(id) - 1];
    if (rechargedGold(account, activity) < step["goal"].toLong()) throw RequestRefused{"充值尚未达标"};
    Account::StoredValue taken = takenGifts(account, activity);
    if (isAmong(taken, id)) throw RequestRefused{"已经领取过了"};
    // Follows the last refusal, so a refused claim changes nothing, and precedes the reply, which
    // then shows the gift as claimed.
    taken.append(id);
    account.addRewards(rewardCentreItemsFrom(step, rewardColumns));
    return giftsReply(account, activity).with({{"result", 1}});
}

// The gifts that can be claimed now.
std::vector<Json> giftsToTake(const Account& account, HubPageId activity) {
    const Json taken = takenGifts(account, activity);
    const long long count = rechargedGold(account, activity);
    std::vector<Json> steps;
    // Counts skipped goals too, so that the numbers match those of giftsReply.
    int id = 0;
    for (const Json& step : activityGoals(activity))
        if (++id; count >= step["goal"].toLong() && !isAmong(taken, id)) steps.push_back(step);
    return steps;
}

// Gifts that were earned but not claimed move to the reward centre.
Deadline deadlineOf(HubPageId activity) {
    constexpr int reason = 12;
    return {[=](Account&) { return endOfPeriodMs(activity); },
            [=](Account& account) {
                // Goes through the real players instead of the account handed in, so those who do
                // not come back before the end get their gifts as well.
                for (Account* one : realPlayers(account))
                    for (const Json& step : giftsToTake(*one, activity))
                        addToRewardCentre(*one, reason, rewardCentreItemsFrom(step, rewardColumns), {step["goal"]});
            }};
}

// Fixes the activity at compile time, which gives plain functions that can be registered without a
// captured value.
template <HubPageId activity>
struct PaybackActivity {
    static Json handlePeriod(Account&) { return periodReply(activity); }
    static Json handleStatus(const Account& account) { return giftsReply(account, activity); }
    static Json handleTake(Account& account, const Json& parameters) { return takeGift(account, activity, parameters); }
    static bool canTakeGift(const Account& account) { return !giftsToTake(account, activity).empty(); }
};

}  // namespace

const StoredNamesRegistration paybacksStoredNames = {"taken"};
const HandlerRegistration paybacksHandlers = {
    {"activity.rechargeLimit", PaybackActivity<RechargeGifts>::handlePeriod},
    {"activity.rechargeStatus", PaybackActivity<RechargeGifts>::handleStatus},
    {"activity.rechargeGet", PaybackActivity<RechargeGifts>::handleTake},
    {"activity.newRechargeLimit", PaybackActivity<serverPaybackActivity>::handlePeriod},
    {"activity.newRechargeStatus", PaybackActivity<serverPaybackActivity>::handleStatus},
    {"activity.newRechargeGet", PaybackActivity<serverPaybackActivity>::handleTake},
    {"activity.xianShiRechargeLimit", PaybackActivity<TimedRecharge>::handlePeriod},
    {"activity.xianShiRechargeStatus", PaybackActivity<TimedRecharge>::handleStatus},
    {"activity.xianShiRechargeGet", PaybackActivity<TimedRecharge>::handleTake}};
// Without its entry here an activity would leave unclaimed gifts behind, because takeGift refuses
// them after the end.
const DeadlineRegistration paybacksDeadlines = {deadlineOf(RechargeGifts), deadlineOf(serverPaybackActivity),
                                                deadlineOf(TimedRecharge)};
const WaitingRule weeklyPaybackWaiting{RechargeGifts, PaybackActivity<RechargeGifts>::canTakeGift},
    serverPaybackWaiting{serverPaybackActivity, PaybackActivity<serverPaybackActivity>::canTakeGift},
    timedRechargeWaiting{TimedRecharge, PaybackActivity<TimedRecharge>::canTakeGift};
