#include <algorithm>
#include <chrono>

#include "standin/Calendar.h"
#include "standin/DeadlineRegistration.h"
#include "standin/Design.h"
#include "standin/Payments.h"
#include "standin/Welfare.h"

// Activities that always run: the month card, daily gifts for VIPs and for players who recharge, the monthly sign-in,
// the growth fund, and the rest at the inn.
namespace {

constexpr int notThere = 0, noCard = 1801;

void onceADay(Account& account, StoredName gift) {
    if (account.todaysValue(gift).toBool()) throw RequestRefused{notThere, "今日已领取"};
    account.todaysValue(gift) = 1;
}

constexpr long long cardDays = 30, fewDays = 3;

Json cardGift() {
    return designTable("data_yueka_yueka").find(2);
}
Json monthCard(Account& account) {
    return Json::object({{"days", remainingMonthCardDays(account)},
                         {"isCanBuy", int(canBuyMonthCard(account))},
                         {"isget", account.todaysValue("monthCardGift").toBool() ? 1 : 2},
                         {"cost", 30},
                         {"getGold", 30000},
                         {"type", "1_11"}});
}
Json takeMonthCard(Account& account) {
    if (remainingMonthCardDays(account) == 0) throw RequestRefused{noCard};
    onceADay(account, "monthCardGift");
    account.addRewards(rewardCentreItemsFrom(cardGift()));
    return Json::object({{"getResult", 1}});
}

Json vipRow(long long level) {
    return designTable("data_viplevel_viplevel").firstWhere([&](const Json& row) {
        return row["vip"].toLong() == level;
    });
}
Json vipGift(Account& account) {
    const long long vip = account["vip"].toLong();
    const Json next = vipRow(vip + 1);
    return Json::object({{"curVipLevel", vip},
                         {"curExp", totalRechargedYuan(account)},
                         {"curExpLimit", next.isNull() ? Json(totalRechargedYuan(account)) : next["exp"]},
                         {"isGet", account.todaysValue("vipGift").toBool() ? 1 : 2}});
}
Json takeVipGift(Account& account) {
    const Json row = vipRow(account["vip"].toLong());
    if (row["arr_item2"].size() == 0) throw RequestRefused{notThere, "VIP方可领取"};
    onceADay(account, "vipGift");
    account.addRewards(rewardCentreItemsFrom(row, {"arr_type2", "arr_item2", "arr_num2"}));
    return Json::object({{"result", 1}});
}

// Gifts for recharging improve with every ten levels.
int gradeOf(Account& account) {
    return account["level"].toInt() / 10;
}
Json rechargeSignIn(Account& account) {
    const int state = account.todaysValue("rechargeGift").toBool() ? 3 : account.todaysDeedCount("pay") > 0 ? 2 : 1;
    return Json::object({{"0", ""}, {"rtnObj", Json::object({{"state", state}, {"level", gradeOf(account)}})}});
}
Json rechargeGift(Account& account) {
    Json best;
    for (const Json& row : designTable("data_qiandao_haohua_haohua").rows())
        if (row["grade_section"].toInt() <= gradeOf(account)) best = row;
    return best;
}
Json takeRechargeGift(Account& account) {
    if (account.todaysDeedCount("pay") == 0) throw RequestRefused{notThere, "今日尚未充值"};
    onceADay(account, "rechargeGift");
    const std::vector<Json> things = rewardsFromRow(rechargeGift(account), {"arr_type", "arr_item", "arr_num"});
    account.addRewards(things);
    return Json::object({{"0", ""}, {"rtnObj", things}});
}

std::chrono::year_month_day date() {
    return std::chrono::sys_days(std::chrono::days(currentDay()));
}

Account::StoredValue monthGifts(Account& account) {
    return account.valueForPeriod(int(date().year()) * 12 + int(unsigned(date().month())), "signTaken");
}

// The number of days on which the player was here this month. Old accounts have days from before logins were counted by
// date; these are assumed to lie in this month as far as they fit.
int daysOfMonth(Account& account) {
    const int day = int(unsigned(date().day()));
    const long long first = currentDay() - day + 1;
    const long long uncounted = std::max(0ll, account["daysPlayed"].toInt() - account.deedCount("login"));
    return int(account.deedCount("login", first, currentDay()) +
               std::clamp(firstPlayedDay(account) - first, 0ll, uncounted));
}
Json monthSignIn(Account& account) {
    playedDayCount(account);  // This also counts today.
    const int days = daysOfMonth(account);
    return Json::object({{"hasGet", monthGifts(account)},
                         {"dayCnt", days},
                         {"month", int(unsigned(date().month()))},
                         {"vip", account["vip"].toInt()}});
}
Json monthGift(Account& account, int day) {
    const Json row = designTable("data_yueqian_yueqian").firstWhere([&](const Json& one) {
        return one["month"].toInt() == int(unsigned(date().month())) && one["time"].toInt() == day;
    });
    const int vip = row["vip"].toInt(), times = vip > 0 && account["vip"].toInt() >= vip ? 2 : 1;
    return itemRecord(row["type"], row["itemid"], row["num"].toLong() * times);
}
bool monthGiftWaits(Account& account) {
    playedDayCount(account);
    for (int day = 1; day <= daysOfMonth(account); ++day)
        if (!isAmong(monthGifts(account), day)) return true;
    return false;
}
Json takeMonthGift(Account& account, const Json& asked) {
    const int day = asked["day"].toInt(), month = int(unsigned(date().month()));
    if (asked["month"].toInt() != month || day < 1 || day > daysOfMonth(account))
        throw RequestRefused{notThere, "尚不能领取"};
    if (isAmong(monthGifts(account), day)) throw RequestRefused{notThere, "已经领取过了"};
    monthGifts(account).append(day);
    account.addRewards(monthGift(account, day));
    return Json::object({{"result", 1}});
}

// Gifts that were paid for or earned but not taken move to the reward centre at the end of the day or month.
void endDay(Account& account) {
    constexpr int ofCard = 9, ofRecharge = 12;
    // The month card is extended by skipped days instead (see `paidDays`).
    const bool isLeftOut = account.accounts.shared()["leftOut"].toBool();
    for (Account* one : realPlayers(account)) {
        if (const long long paid = one->todaysDeedCount("pay"); paid > 0 && !one->todaysValue("rechargeGift").toBool())
            addToRewardCentre(*one, ofRecharge, rewardCentreItemsFrom(rechargeGift(*one)), {paid * goldPerYuan});
        if (const long long days = remainingMonthCardDays(*one);
            days > 0 && !isLeftOut && !one->todaysValue("monthCardGift").toBool())
            addToRewardCentre(*one, ofCard, rewardCentreItemsFrom(cardGift()), {days - 1});
    }
}
long long endOfMonth(Account&) {
    const std::chrono::year_month_day_last last(date().year(), date().month() / std::chrono::last);
    return startOfDayMs(std::chrono::sys_days(last).time_since_epoch().count() + 1) - 1;
}
void endMonth(Account& account) {
    constexpr int reason = 14;
    for (Account* one : realPlayers(account)) {
        const int days = daysOfMonth(*one);
        std::vector<Json> gifts;
        for (int day = 1; day <= days; ++day)
            if (!isAmong(monthGifts(*one), day)) gifts.push_back(monthGift(*one, day));
        if (!gifts.empty()) addToRewardCentre(*one, reason, rewardCentreItems(gifts), {days});
    }
}

// The fund opens after so many yuan have been recharged.
constexpr long long leastPaid = 10;

Json fund(Account& account) {
    const Json taken = account["fundTaken"];
    return Json::object({{"vip", account["vip"].toInt()},
                         {"hasGet", taken.isList() ? taken : Json::array({})},
                         {"lv", account["level"].toInt()},
                         {"hasBuy", int(account["fundBought"].toBool())}});
}
bool fundWaits(Account& account) {
    return account["fundBought"].toBool() &&
           std::ranges::any_of(designTable("data_touzi_touzi").rows(), [&](const Json& row) {
               return row["level"].toInt() <= account["level"].toInt() && !isAmong(account["fundTaken"], row["level"]);
           });
}
Json buyFund(Account& account) {
    if (account["fundBought"].toBool()) throw RequestRefused{notThere, "已经投资过了"};
    if (totalRechargedYuan(account) < leastPaid) return Json::object({{"errCode", 1}});
    account.pay("gold", designTable("data_config_config").onlyRow()["jijincost"].toLong());
    account["fundBought"] = true;
    return Json::object({{"result", 1}, {"gold", account["gold"]}});
}
Json takeFund(Account& account, const Json& asked) {
    const Json row = designTable("data_touzi_touzi").firstWhere([&](const Json& one) {
        return one["level"].toInt() == asked["lv"].toInt();
    });
    if (!account["fundBought"].toBool() || row.isNull() || row["level"].toInt() > account["level"].toInt())
        throw RequestRefused{notThere, "尚不能领取"};
    if (isAmong(account["fundTaken"], row["level"])) throw RequestRefused{notThere, "已经领取过了"};
    account["fundTaken"].append(row["level"].toInt());
    account.addRewards(itemRecord(row["type"], row["itemid"], row["num"].toLong()));
    return Json::object({{"result", 1}});
}

// The inn is open from 12 to 14 and from 18 to 20 o'clock.
constexpr int strength = 50;

int restHour() {
    const long long hour = secondOfDay() / 3600;
    return hour / 2 == 6 ? 12 : hour / 2 == 9 ? 18 : 0;
}
bool mayRest(Account& account) {
    return restHour() > account.todaysValue("rested").toInt();
}
Json restState(Account& account) {
    return Json::object({{"0", ""}, {"1", int(mayRest(account))}});
}
Json rest(Account& account) {
    if (!mayRest(account)) throw RequestRefused{notThere, "客房已满，请稍后再来"};
    account["restedAt"] = nowMs();
    account.todaysValue("rested") = restHour();
    account["physVal"] = account["physVal"].toLong() + strength;
    return Json::object({{"0", ""}, {"1", account["physVal"]}});
}

// There is one red packet a day, until midnight.
std::vector<Json::Entry> redPacketOf(Account& account) {
    constexpr int wasTaken = -1;
    const long long left = (startOfDayMs(currentDay() + 1) - nowMs()) / 1000;
    const bool taken = account.todaysValue("redPacket").toBool();
    return {{"endTime", taken ? left : 0}, {"residueRewardTime", taken ? wasTaken : left}};
}
Json redPacket(Account& account) {
    return Json::object({{"0", ""}, {"rtnObj", Json::object(redPacketOf(account))}});
}
Json takeRedPacket(Account& account, const Json&, const Json& told) {
    constexpr int takenAlready = 2112;
    Json packet = told["rtnObj"];
    if (account.todaysValue("redPacket").toBool())
        packet = Json::object({{"errorCode", takenAlready}});
    else
        account.addRewards(packet["proList"]);
    account.todaysValue("redPacket") = 1;
    return told.with({{"rtnObj", packet.with(redPacketOf(account))}});
}

}  // namespace

long long remainingMonthCardDays(Account& account) {
    return std::max(0ll, account["monthCardUntil"].toLong() - currentDay());
}

bool canBuyMonthCard(Account& account) {
    return remainingMonthCardDays(account) < fewDays;
}

void activateMonthCard(Account& account) {
    account["monthCardUntil"] = currentDay() + remainingMonthCardDays(account) + cardDays;
}

std::vector<Json::Entry> waitingActivityShortcuts(Account& account) {
    std::vector<Json::Entry> calls = {{shortcut::innStatusKey, account["restedAt"].toLong()},
                                      {"yabiao", int(isEscortWaiting(account))},
                                      {"redPacketState", int(!isFirstDay(account))},
                                      {"calls", activitiesWithSomethingWaiting(account)}};
    for (const HomeShortcut& one : homeShortcuts)
        if (one.hubPageId != HubPageId{} && one.statusKey != shortcut::innStatusKey)
            calls.emplace_back(one.statusKey, int(one.trigger == HomeShortcut::ActivityRunning
                                                      ? isActivityRunning(one.hubPageId)
                                                      : isSomethingWaiting(account, one.hubPageId)));
    return calls;
}

const SkippedDaysListener paidDays([](Account& account, long long days) {
    const long long until = account["monthCardUntil"].toLong();
    if (until > currentDay() - days) account["monthCardUntil"] = until + days;
});
const StoredNamesRegistration activitiesKeeps = {"signTaken",    "monthCardUntil", "monthCardGift", "vipGift",
                                                 "rechargeGift", "fundBought",     "fundTaken",     "rested",
                                                 "restedAt",     "redPacket"};
const HandlerRegistration activitiesAnswers = {{"mCard.actPage", monthCard},
                                               {"mCard.get", takeMonthCard},
                                               {"iap.vipDayGift", vipGift},
                                               {"iap.getVipDayGift", takeVipGift},
                                               {"activity.getDeluxeSignInfo", rechargeSignIn},
                                               {"activity.getDeluxeSignReward", takeRechargeGift},
                                               {"activity.monthSignStatus", monthSignIn},
                                               {"activity.monthSignGet", takeMonthGift},
                                               {"activity.investPlanStatus", fund},
                                               {"activity.investPlanBuy", buyFund},
                                               {"activity.investPlanGet", takeFund},
                                               {"activity.redPacketView", redPacket},
                                               {"activity.redPackets", takeRedPacket},
                                               {"usr.sleep", restState},
                                               {"usr.sleepOp", rest}};
const DeadlineRegistration activitiesEndings = {{[](Account&) { return endOfPeriod(EveryDay); }, endDay},
                                                {endOfMonth, endMonth}};
const WaitingRule rooms{HubPageId::Inn, mayRest}, monthCalls{HubPageId::MonthSignIn, monthGiftWaits},
    fundGift{HubPageId::LevelInvestment, fundWaits},
    giftOfCard{HubPageId::MonthCard,
               [](Account&account) {
                   return remainingMonthCardDays(account) > 0 && !account.todaysValue("monthCardGift").toBool();
               }},
    giftForVips{HubPageId::VipDailyGifts,
                [](Account&account) {
                    return vipRow(account["vip"].toLong())["arr_item2"].size() > 0 &&
                           !account.todaysValue("vipGift").toBool();
                }},
    giftForPayment{HubPageId::RechargeSignIn, [](Account&account) {
                       return account.todaysDeedCount("pay") > 0 && !account.todaysValue("rechargeGift").toBool();
                   }};
