/*
 * Gives one gift for each day on which the player was online in the season. daysToTake ties the
 * code together: it sets the count of played days against the list of days already taken, and
 * claiming, the deadline and the waiting rule all go by its answer. Where a player's own gifts are
 * shown, claimed or announced, today is counted as played first, or today's gift would be missing.
 */
#include <fmt/chrono.h>

#include "standin/Calendar.h"
#include "standin/DeadlineRegistration.h"
#include "standin/PlayedDays.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"

// Gifts for the days on which the player was online while the activity runs.
namespace {

constexpr auto activity = HubPageId::LoginGifts;

// The value can be changed if the account can.
decltype(auto) takenDays(auto& account) {
    return account.valueForPeriod(activitySeason(activity).firstDay, "loginGifts");
}

long long onlineDayCount(const Account& account) {
    const Season season = activitySeason(activity);
    // The season's end is the first moment after it, so with an end at midnight the last day that
    // counts is the one before.
    return account.deedCount("login", season.firstDay, dayOfMs(season.endsAtMs) - 1);
}

// The days whose gifts can be claimed now.
std::vector<int> daysToTake(const Account& account) {
    std::vector<int> days;
    // Day n is the nth day online, not a date: whoever came on the 1st, 3rd and 4th day can take
    // gifts 1, 2 and 3. Days beyond the number of gifts add nothing.
    for (int day = 1; day <= onlineDayCount(account) && day <= std::ssize(activityGoals(activity)); ++day)
        if (!isAmong(takenDays(account), day)) days.push_back(day);
    return days;
}

Json listGifts(Account&) {
    std::vector<Json::Entry> gifts;
    for (const Json& day : activityGoals(activity))
        gifts.emplace_back(day["goal"].toString(), rewardsFromRow(day, rewardColumns));
    return Json::object({{"0", ""}, {"listObj", Json::object(gifts)}});
}

Json statusReply(Account& account) {
    countTodayAsPlayed(account);
    const auto date = [](long long milliseconds) {
        return fmt::format("{:%Y-%m-%d}", fmt::localtime(std::time_t(milliseconds / 1000)));
    };
    const Season season = activitySeason(activity);
    return Json::object({{"0", ""},
                         {"hasGet", takenDays(account)},
                         {"days", onlineDayCount(account)},
                         {"activeTime", Json::array({date(season.beginsAtMs), date(season.endsAtMs - 1)})}});
}

Json takeGift(Account& account, const Json& parameters) {
    countTodayAsPlayed(account);
    const int day = parameters["day"].toInt();
    // daysToTake leaves out taken days too, so this test has to come first to give its own
    // message.
    if (isAmong(takenDays(account), day)) throw RequestRefused{"已经领取过了"};
    // This also keeps the index below in range: 0, negative days and days past the last gift are
    // not in the list.
    if (!isAmong(daysToTake(account), day)) throw RequestRefused{"登录天数不足"};
    takenDays(account).append(day);
    account.addRewards(rewardCentreItemsFrom(activityGoals(activity)[std::size_t(day) - 1], rewardColumns));
    return Json::object({{"0", ""}, {"result", 1}, {"gold", account["gold"]}, {"silver", account["silver"]}});
}

// Gifts that were earned but not claimed move to the reward centre.
void setGiftsAside(Account& account) {
    const int reason = unclaimedGiftReason(activity);
    for (Account* one : realPlayers(account))
        for (const int day : daysToTake(*one))
            addToRewardCentre(*one, reason,
                              rewardCentreItemsFrom(activityGoals(activity)[std::size_t(day) - 1], rewardColumns),
                              {day});
}

}  // namespace

const StoredNamesRegistration loginGiftsStoredNames = {"loginGifts"};
const HandlerRegistration loginGiftsHandlers = {
    {"activity.happyGift", listGifts}, {"activity.happyStatus", statusReply}, {"activity.happyGet", takeGift}};
const DeadlineRegistration loginGiftsDeadlines = {{[](Account&) { return endOfPeriodMs(activity); }, setGiftsAside}};
const WaitingRule loginGiftsWaiting{
    activity, [](Account& account) { return countTodayAsPlayed(account), !daysToTake(account).empty(); }};
