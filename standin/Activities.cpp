#include <ctime>

#include "standin/Calendar.h"
#include "standin/Welfare.h"

// What runs all the time: the rest at the inn.
namespace {

constexpr int notThere = -2;

// The inn has room from noon to two, and from six to eight in the evening.
constexpr int strength = 50;

std::tm clockAt(long long milliseconds) {
    const std::time_t seconds = milliseconds / 1000;
    std::tm time{};
    localtime_r(&seconds, &time);
    return time;
}
bool mayRest(Account& account) {
    const std::tm now = clockAt(moment()), last = clockAt(account["restedAt"].toLong());
    const int from = now.tm_hour / 2 == 6 ? 12 : now.tm_hour / 2 == 9 ? 18 : 0;
    const bool today = last.tm_year == now.tm_year && last.tm_yday == now.tm_yday;
    return from && !(today && last.tm_hour >= from);
}
Value restState(Account& account, const Value&, const Value&) {
    return Value::object({{"0", ""}, {"1", int(mayRest(account))}});
}
Value rest(Account& account, const Value&, const Value&) {
    if (!mayRest(account)) throw Refused{notThere, "客房已满，请稍后再来"};
    account["restedAt"] = moment();
    account["physVal"] = account["physVal"].toLong() + strength;
    return Value::object({{"0", ""}, {"1", account["physVal"]}});
}

}  // namespace

std::vector<Value::Entry> callsToActivities(Account& account) {
    using enum nbActivityShowType;
    return {{"sleepState", account["restedAt"].toLong()},
            {"limitCardstate", int(runs(LimitHero))},
            {"caiquan", int(runs(CaiQuan))},
            {"rouletteStatus", int(runs(huanggongTanBao))},
            {"mazeState", int(runs(migongWaBao))},
            {"LimitShopState", int(runs(xianshiShop))},
            {"CreditShopState", int(runs(creditShop))}};
}

const Answers modules::Activities = {{"usr.sleep", restState}, {"usr.sleepOp", rest}};
