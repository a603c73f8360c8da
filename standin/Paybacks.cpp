#include <fmt/chrono.h>

#include "standin/Calendar.h"
#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Payments.h"
#include "standin/Welfare.h"

// Gifts while an activity runs: for the gold that was bought, and for the days on which a player has come.
namespace {

using enum nbActivityShowType;

constexpr int notThere = 0;

// What he has had of an activity is forgotten when it comes round again.
Account::Kept takenOf(Account& account, nbActivityShowType activity) {
    return account.during(seasonOf(activity).first, "taken", std::to_string(int(activity)));
}

long long countOf(Account& account, nbActivityShowType activity) {
    const Season season = seasonOf(activity);
    return account.done("pay", season.first, dayOf(season.to) - 1) * goldOfYuan;
}

Value period(nbActivityShowType activity) {
    const Season season = seasonOf(activity);
    return Value::object({{"0", ""}, {"starTime", season.from}, {"endTime", season.to - 1000}});
}

Value status(Account& account, nbActivityShowType activity) {
    const Value taken = takenOf(account, activity);
    const long long count = countOf(account, activity);
    std::vector<Value> steps;
    std::vector<Value::Entry> states;
    for (const Value& step : stepsOf(activity)) {
        const int id = int(steps.size()) + 1;
        const long long goal = step["goal"].toLong();
        steps.push_back(Value::object({{"id", id},
                                       {"name", fmt::format("累计充值{}元宝", goal)},
                                       {"renWuPaiXu", id},
                                       {"property", 0},
                                       {"prams", goal},
                                       {"rewardIds", step["rewardIds"]},
                                       {"rewardTypes", step["rewardTypes"]},
                                       {"rewardNums", step["rewardNums"]}}));
        states.emplace_back(std::to_string(id), isAmong(taken, id) ? 2 : int(count >= goal));
    }
    return Value::object({{"0", ""},
                          {"countDown", leftOf(activity)},
                          {"rechargeCnt", count},
                          {"recharge", steps},
                          {"roleStatus", Value::object({{"receiveRewardList", Value::object(states)}})}});
}

Value take(Account& account, nbActivityShowType activity, const Value& asked) {
    const int id = asked["activityId"].toInt();
    const std::vector<Value> steps = stepsOf(activity);
    if (!runs(activity)) throw Refused{notThere, "活动已经结束"};
    if (id < 1 || id > int(steps.size())) throw Refused{notThere, "没有这份奖励"};
    const Value& step = steps[std::size_t(id) - 1];
    if (countOf(account, activity) < step["goal"].toLong()) throw Refused{notThere, "充值尚未达标"};
    Account::Kept taken = takenOf(account, activity);
    if (isAmong(taken, id)) throw Refused{notThere, "已经领取过了"};
    taken.add(id);
    account.give(thingsIn(step, rewardColumns));
    return status(account, activity).with({{"result", 1}});
}

// What somebody has reached and not taken when it ends.
void payWhatIsLeft(Account& account, nbActivityShowType activity, int reason, long long reached) {
    const Value taken = takenOf(account, activity);
    int id = 0;
    for (const Value& step : stepsOf(activity))
        if (++id; reached >= step["goal"].toLong() && !isAmong(taken, id))
            setAside(account, reason, thingsIn(step, rewardColumns), {step["goal"]});
}

Ending endingOf(nbActivityShowType activity) {
    constexpr int reason = 12;
    return {[=](Account&) { return endOf(activity); },
            [=](Account& account) {
                for (Account* one : players(account)) payWhatIsLeft(*one, activity, reason, countOf(*one, activity));
            }};
}

long long daysCome(Account& account) {
    daysPlayed(account);  // today he is here
    const Season season = seasonOf(LeijiLogin);
    return account.done("login", season.first, dayOf(season.to) - 1);
}

Value loginGifts(Account&) {
    std::vector<Value::Entry> gifts;
    for (const Value& day : stepsOf(LeijiLogin))
        gifts.emplace_back(std::to_string(gifts.size() + 1), prizesIn(day, rewardColumns));
    return Value::object({{"0", ""}, {"listObj", Value::object(gifts)}});
}

Value loginStatus(Account& account) {
    const Season season = seasonOf(LeijiLogin);
    const auto date = [](long long milliseconds) {
        return fmt::format("{:%Y-%m-%d}", fmt::localtime(std::time_t(milliseconds / 1000)));
    };
    return Value::object({{"0", ""},
                          {"hasGet", takenOf(account, LeijiLogin)},
                          {"days", daysCome(account)},
                          {"activeTime", Value::array({date(season.from), date(season.to - 1)})}});
}

Value takeLoginGift(Account& account, const Value& asked) {
    const int which = asked["day"].toInt();
    const std::vector<Value> days = stepsOf(LeijiLogin);
    if (which < 1 || which > int(days.size()) || which > daysCome(account)) throw Refused{notThere, "登录天数不足"};
    if (isAmong(takenOf(account, LeijiLogin), which)) throw Refused{notThere, "已经领取过了"};
    takenOf(account, LeijiLogin).add(which);
    account.give(thingsIn(days[std::size_t(which) - 1], rewardColumns));
    return Value::object({{"0", ""}, {"result", 1}, {"gold", account["gold"]}, {"silver", account["silver"]}});
}

void endLoginGifts(Account& account) {
    constexpr int reason = 14;
    const Season season = seasonOf(LeijiLogin);
    for (Account* one : players(account))
        payWhatIsLeft(*one, LeijiLogin, reason, one->done("login", season.first, today()));
}

bool isReached(Account& account, nbActivityShowType activity, long long reached) {
    const Value taken = takenOf(account, activity);
    int id = 0;
    return std::ranges::any_of(stepsOf(activity), [&](const Value& step) {
        return ++id, reached >= step["goal"].toLong() && !isAmong(taken, id);
    });
}

bool loginGiftWaits(Account& account) {
    return isReached(account, LeijiLogin, daysCome(account));
}

template <nbActivityShowType activity>
struct Of {
    static Value listed(Account&) { return period(activity); }
    static Value shown(Account& account) { return status(account, activity); }
    static Value taken(Account& account, const Value& asked) { return take(account, activity, asked); }
    static bool waits(Account& account) { return isReached(account, activity, countOf(account, activity)); }
};

}  // namespace

std::vector<Value> stepsOf(nbActivityShowType activity) {
    std::vector<Value> steps;
    for (const Value& row : design("data_paybacks").rows())
        if (row["activity"].toInt() == int(activity)) steps.push_back(row);
    return steps;
}

const Keeps paybacksKeeps = {"taken"};
const Answers paybacksAnswers = {{"activity.rechargeLimit", Of<chongzhihuikui>::listed},
                                 {"activity.rechargeStatus", Of<chongzhihuikui>::shown},
                                 {"activity.rechargeGet", Of<chongzhihuikui>::taken},
                                 {"activity.newRechargeLimit", Of<everybodysPayback>::listed},
                                 {"activity.newRechargeStatus", Of<everybodysPayback>::shown},
                                 {"activity.newRechargeGet", Of<everybodysPayback>::taken},
                                 {"activity.xianShiRechargeLimit", Of<xianShiChongZhi>::listed},
                                 {"activity.xianShiRechargeStatus", Of<xianShiChongZhi>::shown},
                                 {"activity.xianShiRechargeGet", Of<xianShiChongZhi>::taken},
                                 {"activity.happyGift", loginGifts},
                                 {"activity.happyStatus", loginStatus},
                                 {"activity.happyGet", takeLoginGift}};
const Endings paybacksEndings = {endingOf(chongzhihuikui),
                                 endingOf(everybodysPayback),
                                 endingOf(xianShiChongZhi),
                                 {[](Account&) { return endOf(LeijiLogin); }, endLoginGifts}};
const Waiting thanksOfWeek{chongzhihuikui, Of<chongzhihuikui>::waits},
    thanksForAll{everybodysPayback, Of<everybodysPayback>::waits},
    thanksOfHours{xianShiChongZhi, Of<xianShiChongZhi>::waits}, giftOfDays{LeijiLogin, loginGiftWaits};
