#include <fmt/chrono.h>

#include "standin/Calendar.h"
#include "standin/Endings.h"
#include "standin/Welfare.h"

// For the days on which a player has come while the activity runs.
namespace {

constexpr auto activity = nbActivityShowType::LeijiLogin;

Account::Kept taken(Account& account) {
    return account.during(seasonOf(activity).first, "loginGifts");
}

long long daysCome(const Account& account) {
    const Season season = seasonOf(activity);
    return account.done("login", season.first, dayOf(season.to) - 1);
}

// The days whose gifts he may take now.
std::vector<int> reached(Account& account) {
    std::vector<int> days;
    for (int day = 1; day <= daysCome(account) && day <= std::ssize(stepsOf(activity)); ++day)
        if (!isAmong(taken(account), day)) days.push_back(day);
    return days;
}

Value gifts(Account&) {
    std::vector<Value::Entry> gifts;
    for (const Value& day : stepsOf(activity)) gifts.emplace_back(day["goal"].toString(), prizesIn(day, rewardColumns));
    return Value::object({{"0", ""}, {"listObj", Value::object(gifts)}});
}

Value status(Account& account) {
    daysPlayed(account);  // today he is here
    const auto date = [](long long milliseconds) {
        return fmt::format("{:%Y-%m-%d}", fmt::localtime(std::time_t(milliseconds / 1000)));
    };
    const Season season = seasonOf(activity);
    return Value::object({{"0", ""},
                          {"hasGet", taken(account)},
                          {"days", daysCome(account)},
                          {"activeTime", Value::array({date(season.from), date(season.to - 1)})}});
}

Value take(Account& account, const Value& asked) {
    daysPlayed(account);
    const int day = asked["day"].toInt();
    if (isAmong(taken(account), day)) throw Refused{0, "已经领取过了"};
    if (!isAmong(reached(account), day)) throw Refused{0, "登录天数不足"};
    taken(account).add(day);
    account.give(thingsIn(stepsOf(activity)[std::size_t(day) - 1], rewardColumns));
    return Value::object({{"0", ""}, {"result", 1}, {"gold", account["gold"]}, {"silver", account["silver"]}});
}

// What nobody has taken by then waits in the reward centre.
void end(Account& account) {
    constexpr int reason = 14;
    for (Account* one : players(account))
        for (const int day : reached(*one))
            setAside(*one, reason, thingsIn(stepsOf(activity)[std::size_t(day) - 1], rewardColumns), {day});
}

}  // namespace

const Keeps loginGiftsKeeps = {"loginGifts"};
const Answers loginGiftsAnswers = {
    {"activity.happyGift", gifts}, {"activity.happyStatus", status}, {"activity.happyGet", take}};
const Endings loginGiftsEndings = {{[](Account&) { return endOf(activity); }, end}};
const Waiting loginGift{activity, [](Account& account) { return daysPlayed(account), !reached(account).empty(); }};
