/*
 * Serves the status and claim requests of the lasting activities and remembers on the account what
 * was taken. Apart from the red packet's, the claiming handlers throw RequestRefused before they
 * change anything, then record the claim, then hand out the reward. Claims are kept per day, per
 * month or, for the fund, for good, so daily and monthly ones lapse with their period. The waiting
 * rules test the same conditions as the claims, so that a mark on the hub and a claim agree. The
 * handlers are reached through the registrations at the end, not by calls from here.
 */
#include "standin/Activities.h"

#include <algorithm>
#include <chrono>

#include "standin/Calendar.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/Escort.h"
#include "standin/MonthCard.h"
#include "standin/Payments.h"
#include "standin/PlayedDays.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"

// Activities that always run: daily gifts for VIPs and for players who recharge, the monthly sign-in, the growth fund,
// and the rest at the inn.
namespace {

Json vipGiftReply(const Account& account) {
    const long long vip = account["vip"].toLong();
    // The limit sent is that of the next VIP level. The highest level has no next row, and then
    // the amount recharged so far is sent as its own limit.
    const Json next = vipRow(vip + 1);
    return Json::object({{"curVipLevel", vip},
                         {"curExp", totalRechargedYuan(account)},
                         {"curExpLimit", next.isNull() ? Json(totalRechargedYuan(account)) : next["exp"]},
                         {"isGet", account.todaysValue("vipGift").toBool() ? 1 : 2}});
}
Json takeVipGift(Account& account) {
    const Json row = vipRow(account["vip"].toLong());
    // A VIP level whose row lists no items has no gift. The refusal comes before the mark, so a
    // refused request does not use up the day's claim.
    if (row["arr_item2"].listSize() == 0) throw RequestRefused{"VIP方可领取"};
    markTakenToday(account, "vipGift");
    account.addRewards(rewardCentreItemsFrom(row, {"arr_type2", "arr_item2", "arr_num2"}));
    return Json::object({{"result", 1}});
}

// Gifts for recharging improve with every ten levels.
int rechargeGrade(const Account& account) {
    // Integer division, so level 9 is grade 0 and level 37 is grade 3.
    return account["level"].toInt() / 10;
}
Json rechargeSignInReply(const Account& account) {
    // State 3 is claimed, 2 is recharged but unclaimed, 1 is not recharged today. The claim is
    // tested first because the deed count stays above 0 after it.
    const int state = account.todaysValue("rechargeGift").toBool() ? 3 : account.todaysDeedCount("pay") > 0 ? 2 : 1;
    return Json::object({{"0", ""}, {"rtnObj", Json::object({{"state", state}, {"level", rechargeGrade(account)}})}});
}
// Takes the last row whose section the grade has reached, so the table must be sorted by rising
// grade_section. With sections 0, 3 and 5, grade 4 ends up with the row for 3. If no row fits, the
// result stays null.
Json rechargeGiftRow(const Account& account) {
    Json best;
    for (const Json& row : designTable("data_qiandao_haohua_haohua").rows())
        if (row["grade_section"].toInt() <= rechargeGrade(account)) best = row;
    return best;
}
Json takeRechargeGift(Account& account) {
    if (account.todaysDeedCount("pay") == 0) throw RequestRefused{"今日尚未充值"};
    markTakenToday(account, "rechargeGift");
    const std::vector<Json> items = rewardsFromRow(rechargeGiftRow(account), {"arr_type", "arr_item", "arr_num"});
    account.addRewards(items);
    return Json::object({{"0", ""}, {"rtnObj", items}});
}

std::chrono::year_month_day currentDate() {
    // Relies on currentDay() counting from 1 January 1970, as sys_days does.
    return std::chrono::sys_days(std::chrono::days(currentDay()));
}

// The value can be changed if the account can.
decltype(auto) takenMonthGifts(auto& account) {
    // Year times 12 plus month gives every month its own number: December 2024 is 24300 and
    // January 2025 is 24301. A new month therefore starts without claims, and nothing has to be
    // reset.
    return account.valueForPeriod(int(currentDate().year()) * 12 + int(unsigned(currentDate().month())), "signTaken");
}

// The number of days on which the player was here this month. Old accounts have days from before logins were counted by
// date; these are assumed to lie in this month as far as they fit.
int countDaysThisMonth(const Account& account) {
    const int day = int(unsigned(currentDate().day()));
    const long long first = currentDay() - day + 1;
    // Days played beyond the counted logins. The lower bound of 0 also matters for std::clamp
    // below, whose upper limit must not be less than its lower one.
    const long long uncounted = std::max(0ll, account["daysPlayed"].toInt() - account.deedCount("login"));
    // On the 20th, with 10 logins counted since the 11th and 14 days played, 4 days are uncounted
    // and 10 days of the month lie before the first counted one, so the result is 10 + 4 = 14.
    // With 30 days played, only those 10 fit and the result is 20.
    return int(account.deedCount("login", first, currentDay()) +
               std::clamp(firstPlayedDay(account) - first, 0ll, uncounted));
}
Json monthSignInReply(Account& account) {
    // Has to come before the count, so that today's gift is already included in the reply.
    countTodayAsPlayed(account);
    const int days = countDaysThisMonth(account);
    return Json::object({{"hasGet", takenMonthGifts(account)},
                         {"dayCnt", days},
                         {"month", int(unsigned(currentDate().month()))},
                         {"vip", account["vip"].toInt()}});
}
// The day is a running number among the days played this month, not a date: whoever first plays on
// the 9th starts with gift 1.
Json monthGiftFor(const Account& account, int day) {
    const Json row = designTable("data_yueqian_yueqian").firstWhere([&](const Json& one) {
        return one["month"].toInt() == int(unsigned(currentDate().month())) && one["time"].toInt() == day;
    });
    // A row with a VIP level above 0 is doubled for players of at least that level: 50 pieces at
    // level 2 become 100 for VIP 3. Rows with 0 are not doubled for anybody.
    const int vip = row["vip"].toInt(), times = vip > 0 && account["vip"].toInt() >= vip ? 2 : 1;
    return itemRecord(row["type"], row["itemid"], row["num"].toLong() * times);
}
bool canTakeMonthGift(Account& account) {
    countTodayAsPlayed(account);
    for (int day = 1; day <= countDaysThisMonth(account); ++day)
        if (!isAmong(takenMonthGifts(account), day)) return true;
    return false;
}
Json takeMonthGift(Account& account, const Json& parameters) {
    const int day = parameters["day"].toInt(), month = int(unsigned(currentDate().month()));
    // The month is compared too, because a day number sent from a page of last month would
    // otherwise claim a gift of this one.
    if (parameters["month"].toInt() != month || day < 1 || day > countDaysThisMonth(account))
        throw RequestRefused{"尚不能领取"};
    if (isAmong(takenMonthGifts(account), day)) throw RequestRefused{"已经领取过了"};
    takenMonthGifts(account).append(day);
    account.addRewards(monthGiftFor(account, day));
    return Json::object({{"result", 1}});
}

// Gifts that were paid for or earned but not claimed move to the reward centre at the end of the day or month.
void setDailyGiftsAside(Account& account) {
    constexpr int reason = 12;
    // The gift follows the level the player has at the deadline, as it does when claimed. Month
    // cards are handled for every real player, whether or not they recharged today.
    for (Account* one : realPlayers(account)) {
        if (const long long paid = one->todaysDeedCount("pay"); paid > 0 && !one->todaysValue("rechargeGift").toBool())
            addToRewardCentre(*one, reason, rewardCentreItemsFrom(rechargeGiftRow(*one)), {paid * goldPerYuan});
        setMonthCardGiftAside(*one);
    }
}
long long endOfMonthMs(Account&) {
    // Finds the last day of the month, leap years included, and goes to one millisecond before the
    // next day begins. That moment still belongs to the month whose gifts are handled.
    const std::chrono::year_month_day_last last(currentDate().year(), currentDate().month() / std::chrono::last);
    return startOfDayMs(std::chrono::sys_days(last).time_since_epoch().count() + 1) - 1;
}
void setMonthGiftsAside(Account& account) {
    constexpr int reason = 14;
    for (Account* one : realPlayers(account)) {
        // Unlike the requests, this does not count today as played, so the deadline itself earns
        // no gift for an absent player.
        const int days = countDaysThisMonth(*one);
        std::vector<Json> gifts;
        for (int day = 1; day <= days; ++day)
            if (!isAmong(takenMonthGifts(*one), day)) gifts.push_back(monthGiftFor(*one, day));
        // A player's leftover gifts go into one entry together with the number of days. Players
        // who claimed everything get no entry.
        if (!gifts.empty()) addToRewardCentre(*one, reason, rewardCentreItems(gifts), {days});
    }
}

// The fund opens after so many yuan have been recharged.
constexpr long long minRechargedYuan = 10;

Json fundReply(const Account& account) {
    // Before the first claim no list is stored, so an empty one is sent in its place.
    const Json taken = account["fundTaken"];
    return Json::object({{"vip", account["vip"].toInt()},
                         {"hasGet", taken.isList() ? taken : Json::array({})},
                         {"lv", account["level"].toInt()},
                         {"hasBuy", int(account["fundBought"].toBool())}});
}
bool canTakeFundGift(const Account& account) {
    return account["fundBought"].toBool() &&
           std::ranges::any_of(designTable("data_touzi_touzi").rows(), [&](const Json& row) {
               // The level of a row also identifies its gift in fundTaken, so levels must be
               // unique in this table.
               return row["level"].toInt() <= account["level"].toInt() && !isAmong(account["fundTaken"], row["level"]);
           });
}
Json buyFund(Account& account) {
    if (account["fundBought"].toBool()) throw RequestRefused{"已经投资过了"};
    // Too little recharged is answered with an error code instead of a refusal. The price is paid
    // before fundBought is set, so if pay throws, the fund stays unbought.
    if (totalRechargedYuan(account) < minRechargedYuan) return Json::object({{"errCode", 1}});
    account.pay("gold", designTable("data_config_config").onlyRow()["jijincost"].toLong());
    account["fundBought"] = true;
    return Json::object({{"result", 1}, {"gold", account["gold"]}});
}
Json takeFundGift(Account& account, const Json& parameters) {
    const Json row = designTable("data_touzi_touzi").firstWhere([&](const Json& one) {
        return one["level"].toInt() == parameters["lv"].toInt();
    });
    // A null row means that the requested level is not a step of the fund. The level sent only
    // selects the row; whether it is reached is decided by the account's own level.
    if (!account["fundBought"].toBool() || row.isNull() || row["level"].toInt() > account["level"].toInt())
        throw RequestRefused{"尚不能领取"};
    if (isAmong(account["fundTaken"], row["level"])) throw RequestRefused{"已经领取过了"};
    account["fundTaken"].append(row["level"].toInt());
    account.addRewards(itemRecord(row["type"], row["itemid"], row["num"].toLong()));
    return Json::object({{"result", 1}});
}

constexpr int restStamina = 50;

// The inn is open from 12 to 14 and from 18 to 20 o'clock. Returns the hour at which it opened, or 0 if it is closed.
int openingHour() {
    const long long hour = secondOfDay() / 3600;
    // Halving the hour joins two hours into one test: 12 and 13 give 6, 18 and 19 give 9.
    return hour / 2 == 6 ? 12 : hour / 2 == 9 ? 18 : 0;
}
bool canRest(const Account& account) {
    // The hour of the last opening used today is stored, which allows one rest per opening. At 13
    // o'clock 12 > 0 allows it, and a second try fails with 12 > 12. At 18 o'clock 18 > 12 allows
    // it again. While closed, 0 is never greater.
    return openingHour() > account.todaysValue("rested").toInt();
}
Json restReply(const Account& account) {
    return Json::object({{"0", ""}, {"1", int(canRest(account))}});
}
Json rest(Account& account) {
    if (!canRest(account)) throw RequestRefused{"客房已满，请稍后再来"};
    // The time is kept for the home screen, while the opening hour below is what prevents a second
    // rest.
    account["restedAt"] = nowMs();
    account.todaysValue("rested") = openingHour();
    account["physVal"] += restStamina;
    return Json::object({{"0", ""}, {"1", account["physVal"]}});
}

// There is one red packet a day, until midnight.
std::vector<Json::Entry> redPacketFields(const Account& account) {
    constexpr int wasTaken = -1;
    const long long left = (startOfDayMs(currentDay() + 1) - nowMs()) / 1000;
    const bool taken = account.todaysValue("redPacket").toBool();
    // Both fields use the seconds left until midnight. At 23:00 an unclaimed packet gives endTime
    // 0 and residueRewardTime 3600; a claimed one gives 3600 and -1.
    return {{"endTime", taken ? left : 0}, {"residueRewardTime", taken ? wasTaken : left}};
}
Json redPacketReply(const Account& account) {
    return Json::object({{"0", ""}, {"rtnObj", Json::object(redPacketFields(account))}});
}
// The packet's contents come from the reply passed in. A second claim on the same day replaces
// them with an error code and adds no rewards.
Json takeRedPacket(Account& account, const Json&, const Json& fileReply) {
    Json packet = fileReply["rtnObj"];
    if (account.todaysValue("redPacket").toBool())
        packet = Json::object({{"errorCode", ErrorCode::RedPacketAlreadyTaken}});
    else
        account.addRewards(packet["proList"]);
    // Must be set before the fields are built, so that the reply already shows the packet as
    // taken.
    account.todaysValue("redPacket") = 1;
    return fileReply.with({{"rtnObj", packet.with(redPacketFields(account))}});
}

}  // namespace

std::vector<Json::Entry> homeShortcutStatuses(Account& account) {
    std::vector<Json::Entry> calls = {{shortcut::innStatusKey, account["restedAt"].toLong()},
                                      {"yabiao", int(isEscortWaiting(account))},
                                      {"redPacketState", int(!isFirstDay(account))},
                                      {"calls", activitiesWithSomethingWaiting(account)}};
    // Shortcuts without a hub page have no state to look up. The inn is left out because its entry
    // above is the time of the last rest, not a flag.
    for (const HomeShortcut& one : homeShortcuts)
        if (one.hubPageId != HubPageId{} && one.statusKey != shortcut::innStatusKey)
            calls.emplace_back(one.statusKey, int(one.shownWhile == HomeShortcut::ActivityRunning
                                                      ? isActivityRunning(one.hubPageId)
                                                      : isSomethingWaiting(account, one.hubPageId)));
    return calls;
}

// The names of the values this code keeps for itself; shared ones such as gold, vip and physVal
// are only used here.
const StoredNamesRegistration activitiesStoredNames = {"signTaken", "vipGift", "rechargeGift", "fundBought",
                                                       "fundTaken", "rested",  "restedAt",     "redPacket"};
const HandlerRegistration activitiesHandlers = {{"iap.vipDayGift", vipGiftReply},
                                                {"iap.getVipDayGift", takeVipGift},
                                                {"activity.getDeluxeSignInfo", rechargeSignInReply},
                                                {"activity.getDeluxeSignReward", takeRechargeGift},
                                                {"activity.monthSignStatus", monthSignInReply},
                                                {"activity.monthSignGet", takeMonthGift},
                                                {"activity.investPlanStatus", fundReply},
                                                {"activity.investPlanBuy", buyFund},
                                                {"activity.investPlanGet", takeFundGift},
                                                {"activity.redPacketView", redPacketReply},
                                                {"activity.redPackets", takeRedPacket},
                                                {"usr.sleep", restReply},
                                                {"usr.sleepOp", rest}};
const DeadlineRegistration activitiesDeadlines = {
    {[](Account&) { return endOfPeriodMs(EveryDay); }, setDailyGiftsAside}, {endOfMonthMs, setMonthGiftsAside}};
const WaitingRule innWaiting{HubPageId::Inn, canRest}, monthSignInWaiting{HubPageId::MonthSignIn, canTakeMonthGift},
    fundWaiting{HubPageId::LevelInvestment, canTakeFundGift},
    vipGiftWaiting{HubPageId::VipDailyGifts,
                   [](Account&account) {
                       // The same two conditions decide here as for the gift itself: the level's
                       // row has items, and today's claim is still open.
                       return vipRow(account["vip"].toLong())["arr_item2"].listSize() > 0 &&
                              !account.todaysValue("vipGift").toBool();
                   }},
    rechargeGiftWaiting{HubPageId::RechargeSignIn, [](Account&account) {
                            // Corresponds to state 2 in the sign-in reply.
                            return account.todaysDeedCount("pay") > 0 && !account.todaysValue("rechargeGift").toBool();
                        }};
