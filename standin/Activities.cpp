#include <algorithm>
#include <chrono>

#include "standin/Calendar.h"
#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Payments.h"
#include "standin/Welfare.h"

// What runs all the time: the month card, a gift a day for VIPs and for those who recharge, the days of a month, the
// growth fund, and the rest at the inn.
namespace {

constexpr int notThere = 0, noCard = 1801;

void onceADay(Account& account, Name gift) {
    if (account.today(gift).toBool()) throw Refused{notThere, "今日已领取"};
    account.today(gift) = 1;
}

constexpr long long cardDays = 30, fewDays = 3;

Value cardGift() {
    return design("data_yueka_yueka").find(2);
}
Value monthCard(Account& account) {
    return Value::object({{"days", monthCardDays(account)},
                          {"isCanBuy", int(mayBuyMonthCard(account))},
                          {"isget", account.today("monthCardGift").toBool() ? 1 : 2},
                          {"cost", 30},
                          {"getGold", 30000},
                          {"type", "1_11"}});
}
Value takeMonthCard(Account& account) {
    if (monthCardDays(account) == 0) throw Refused{noCard};
    onceADay(account, "monthCardGift");
    account.give(thingsIn(cardGift()));
    return Value::object({{"getResult", 1}});
}

Value vipRow(long long level) {
    return design("data_viplevel_viplevel").first([&](const Value& row) { return row["vip"].toLong() == level; });
}
Value vipGift(Account& account) {
    const long long vip = account["vip"].toLong();
    const Value next = vipRow(vip + 1);
    return Value::object({{"curVipLevel", vip},
                          {"curExp", rechargedInAll(account)},
                          {"curExpLimit", next.isNull() ? Value(rechargedInAll(account)) : next["exp"]},
                          {"isGet", account.today("vipGift").toBool() ? 1 : 2}});
}
Value takeVipGift(Account& account) {
    const Value row = vipRow(account["vip"].toLong());
    if (row["arr_item2"].size() == 0) throw Refused{notThere, "VIP方可领取"};
    onceADay(account, "vipGift");
    account.give(thingsIn(row, {"arr_type2", "arr_item2", "arr_num2"}));
    return Value::object({{"result", 1}});
}

// The further he is, the better is what recharging brings: a grade for every ten levels.
int gradeOf(Account& account) {
    return account["level"].toInt() / 10;
}
Value rechargeSignIn(Account& account) {
    const int state = account.today("rechargeGift").toBool() ? 3 : account.doneToday("pay") > 0 ? 2 : 1;
    return Value::object({{"0", ""}, {"rtnObj", Value::object({{"state", state}, {"level", gradeOf(account)}})}});
}
Value rechargeGift(Account& account) {
    Value best;
    for (const Value& row : design("data_qiandao_haohua_haohua").rows())
        if (row["grade_section"].toInt() <= gradeOf(account)) best = row;
    return best;
}
Value takeRechargeGift(Account& account) {
    if (account.doneToday("pay") == 0) throw Refused{notThere, "今日尚未充值"};
    onceADay(account, "rechargeGift");
    const std::vector<Value> things = prizesIn(rechargeGift(account), {"arr_type", "arr_item", "arr_num"});
    account.give(things);
    return Value::object({{"0", ""}, {"rtnObj", things}});
}

std::chrono::year_month_day date() {
    return std::chrono::sys_days(std::chrono::days(today()));
}

Account::Kept monthGifts(Account& account) {
    return account.during(int(date().year()) * 12 + int(unsigned(date().month())), "signTaken");
}

// On how many days of this month he has been here. Whoever played before anybody counted has his days.
int daysOfMonth(Account& account) {
    const int day = int(unsigned(date().day()));
    const long long first = today() - day + 1;
    const long long uncounted =
        std::max(0ll, account["daysPlayed"].toInt() - account.done("login"));  // nobody knows when
    return int(account.done("login", first, today()) + std::clamp(firstDay(account) - first, 0ll, uncounted));
}
Value monthSignIn(Account& account) {
    daysPlayed(account);  // today he is here
    const int days = daysOfMonth(account);
    return Value::object({{"hasGet", monthGifts(account)},
                          {"dayCnt", days},
                          {"month", int(unsigned(date().month()))},
                          {"vip", account["vip"].toInt()}});
}
Value monthGift(Account& account, int day) {
    const Value row = design("data_yueqian_yueqian").first([&](const Value& one) {
        return one["month"].toInt() == int(unsigned(date().month())) && one["time"].toInt() == day;
    });
    const int vip = row["vip"].toInt(), times = vip > 0 && account["vip"].toInt() >= vip ? 2 : 1;
    return prize(row["type"], row["itemid"], row["num"].toLong() * times);
}
bool monthGiftWaits(Account& account) {
    daysPlayed(account);
    for (int day = 1; day <= daysOfMonth(account); ++day)
        if (!isAmong(monthGifts(account), day)) return true;
    return false;
}
Value takeMonthGift(Account& account, const Value& asked) {
    const int day = asked["day"].toInt(), month = int(unsigned(date().month()));
    if (asked["month"].toInt() != month || day < 1 || day > daysOfMonth(account)) throw Refused{notThere, "尚不能领取"};
    if (isAmong(monthGifts(account), day)) throw Refused{notThere, "已经领取过了"};
    monthGifts(account).add(day);
    account.give(monthGift(account, day));
    return Value::object({{"result", 1}});
}

// What somebody has paid for or come for, and not taken, at the end of the day and of the month.
void endDay(Account& account) {
    constexpr int ofCard = 9, ofRecharge = 12;
    const bool isLeftOut = account.all.shared()["leftOut"].toBool();  // such a day is added to the card instead
    for (Account* one : players(account)) {
        if (const long long paid = one->doneToday("pay"); paid > 0 && !one->today("rechargeGift").toBool())
            setAside(*one, ofRecharge, thingsIn(rechargeGift(*one)), {paid * goldOfYuan});
        if (const long long days = monthCardDays(*one); days > 0 && !isLeftOut && !one->today("monthCardGift").toBool())
            setAside(*one, ofCard, thingsIn(cardGift()), {days - 1});
    }
}
long long endOfMonth(Account&) {
    const std::chrono::year_month_day_last last(date().year(), date().month() / std::chrono::last);
    return beginOf(std::chrono::sys_days(last).time_since_epoch().count() + 1) - 1;
}
void endMonth(Account& account) {
    constexpr int reason = 14;
    for (Account* one : players(account)) {
        const int days = daysOfMonth(*one);
        std::vector<Value> gifts;
        for (int day = 1; day <= days; ++day)
            if (!isAmong(monthGifts(*one), day)) gifts.push_back(monthGift(*one, day));
        if (!gifts.empty()) setAside(*one, reason, asThings(gifts), {days});
    }
}

constexpr long long leastPaid = 10;  // yuan, before the fund is open

Value fund(Account& account) {
    const Value taken = account["fundTaken"];
    return Value::object({{"vip", account["vip"].toInt()},
                          {"hasGet", taken.isList() ? taken : Value::array({})},
                          {"lv", account["level"].toInt()},
                          {"hasBuy", int(account["fundBought"].toBool())}});
}
bool fundWaits(Account& account) {
    return account["fundBought"].toBool() &&
           std::ranges::any_of(design("data_touzi_touzi").rows(), [&](const Value& row) {
               return row["level"].toInt() <= account["level"].toInt() && !isAmong(account["fundTaken"], row["level"]);
           });
}
Value buyFund(Account& account) {
    if (account["fundBought"].toBool()) throw Refused{notThere, "已经投资过了"};
    if (rechargedInAll(account) < leastPaid) return Value::object({{"errCode", 1}});
    account.spend("gold", design("data_config_config").one()["jijincost"].toLong());
    account["fundBought"] = true;
    return Value::object({{"result", 1}, {"gold", account["gold"]}});
}
Value takeFund(Account& account, const Value& asked) {
    const Value row =
        design("data_touzi_touzi").first([&](const Value& one) { return one["level"].toInt() == asked["lv"].toInt(); });
    if (!account["fundBought"].toBool() || row.isNull() || row["level"].toInt() > account["level"].toInt())
        throw Refused{notThere, "尚不能领取"};
    if (isAmong(account["fundTaken"], row["level"])) throw Refused{notThere, "已经领取过了"};
    account["fundTaken"].add(row["level"].toInt());
    account.give(prize(row["type"], row["itemid"], row["num"].toLong()));
    return Value::object({{"result", 1}});
}

// The inn has room from noon to two, and from six to eight in the evening.
constexpr int strength = 50;

int restHour() {
    const long long hour = secondOfDay() / 3600;
    return hour / 2 == 6 ? 12 : hour / 2 == 9 ? 18 : 0;
}
bool mayRest(Account& account) {
    return restHour() > account.today("rested").toInt();
}
Value restState(Account& account) {
    return Value::object({{"0", ""}, {"1", int(mayRest(account))}});
}
Value rest(Account& account) {
    if (!mayRest(account)) throw Refused{notThere, "客房已满，请稍后再来"};
    account["restedAt"] = moment();
    account.today("rested") = restHour();
    account["physVal"] = account["physVal"].toLong() + strength;
    return Value::object({{"0", ""}, {"1", account["physVal"]}});
}

// There is one every day, until it is over.
std::vector<Value::Entry> redPacketOf(Account& account) {
    constexpr int wasTaken = -1;
    const long long left = (beginOf(today() + 1) - moment()) / 1000;
    const bool taken = account.today("redPacket").toBool();
    return {{"endTime", taken ? left : 0}, {"residueRewardTime", taken ? wasTaken : left}};
}
Value redPacket(Account& account) {
    return Value::object({{"0", ""}, {"rtnObj", Value::object(redPacketOf(account))}});
}
Value takeRedPacket(Account& account, const Value&, const Value& told) {
    constexpr int takenAlready = 2112;
    Value packet = told["rtnObj"];
    if (account.today("redPacket").toBool())
        packet = Value::object({{"errorCode", takenAlready}});
    else
        account.give(packet["proList"]);
    account.today("redPacket") = 1;
    return told.with({{"rtnObj", packet.with(redPacketOf(account))}});
}

}  // namespace

long long monthCardDays(Account& account) {
    return std::max(0ll, account["monthCardUntil"].toLong() - today());
}

bool mayBuyMonthCard(Account& account) {
    return monthCardDays(account) < fewDays;
}

void startMonthCard(Account& account) {
    account["monthCardUntil"] = today() + monthCardDays(account) + cardDays;
}

std::vector<Value::Entry> callsToActivities(Account& account) {
    std::vector<Value::Entry> calls = {{shortcut::inn, account["restedAt"].toLong()},
                                       {"yabiao", int(escortWaits(account))},
                                       {"redPacketState", int(!isFirstDay(account))},
                                       {"calls", waiting(account)}};
    for (const Shortcut& one : shortcuts)
        if (one.page != nbActivityShowType{} && one.key != shortcut::inn)
            calls.emplace_back(one.key, int(one.means == Shortcut::Runs ? runs(one.page) : waits(account, one.page)));
    return calls;
}

const Lasting paidDays([](Account& account, long long days) {
    const long long until = account["monthCardUntil"].toLong();
    if (until > today() - days) account["monthCardUntil"] = until + days;
});
const Keeps activitiesKeeps = {"signTaken",  "monthCardUntil", "monthCardGift", "vipGift",  "rechargeGift",
                               "fundBought", "fundTaken",      "rested",        "restedAt", "redPacket"};
const Answers activitiesAnswers = {{"mCard.actPage", monthCard},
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
const Endings activitiesEndings = {{[](Account&) { return endOf(EveryDay); }, endDay}, {endOfMonth, endMonth}};
const Waiting rooms{nbActivityShowType::KeZhan, mayRest}, monthCalls{nbActivityShowType::Yueqian, monthGiftWaits},
    fundGift{nbActivityShowType::DengjiTouzi, fundWaits},
    giftOfCard{nbActivityShowType::MonthCard,
               [](Account&account) { return monthCardDays(account) > 0 && !account.today("monthCardGift").toBool(); }},
    giftForVips{nbActivityShowType::VipFuli,
                [](Account&account) {
                    return vipRow(account["vip"].toLong())["arr_item2"].size() > 0 &&
                           !account.today("vipGift").toBool();
                }},
    giftForPayment{nbActivityShowType::chongzhiqiandao, [](Account&account) {
                       return account.doneToday("pay") > 0 && !account.today("rechargeGift").toBool();
                   }};
