#include <fmt/format.h>

#include "standin/Calendar.h"
#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Payments.h"
#include "standin/Welfare.h"

// Gifts for the gold that was bought while an activity runs.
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

// The steps whose gifts he may take now.
std::vector<Value> reached(Account& account, nbActivityShowType activity) {
    const Value taken = takenOf(account, activity);
    const long long count = countOf(account, activity);
    std::vector<Value> steps;
    int id = 0;
    for (const Value& step : stepsOf(activity))
        if (++id; count >= step["goal"].toLong() && !isAmong(taken, id)) steps.push_back(step);
    return steps;
}

// What nobody has taken by then waits in the reward centre.
Ending endingOf(nbActivityShowType activity) {
    constexpr int reason = 12;
    return {[=](Account&) { return endOf(activity); },
            [=](Account& account) {
                for (Account* one : players(account))
                    for (const Value& step : reached(*one, activity))
                        setAside(*one, reason, thingsIn(step, rewardColumns), {step["goal"]});
            }};
}

template <nbActivityShowType activity>
struct Of {
    static Value listed(Account&) { return period(activity); }
    static Value shown(Account& account) { return status(account, activity); }
    static Value taken(Account& account, const Value& asked) { return take(account, activity, asked); }
    static bool waits(Account& account) { return !reached(account, activity).empty(); }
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
                                 {"activity.xianShiRechargeGet", Of<xianShiChongZhi>::taken}};
const Endings paybacksEndings = {endingOf(chongzhihuikui), endingOf(everybodysPayback), endingOf(xianShiChongZhi)};
const Waiting thanksOfWeek{chongzhihuikui, Of<chongzhihuikui>::waits},
    thanksForAll{everybodysPayback, Of<everybodysPayback>::waits},
    thanksOfHours{xianShiChongZhi, Of<xianShiChongZhi>::waits};
