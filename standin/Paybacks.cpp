#include <fmt/chrono.h>

#include "standin/Calendar.h"
#include "standin/Endings.h"
#include "standin/Payments.h"
#include "standin/Welfare.h"

// Gifts while an activity runs: for the gold that was bought, and for the days on which a player has come.
namespace {

using enum nbActivityShowType;
using enum ITEM_TYPE;

constexpr int notThere = 0;

struct Thing {
    ITEM_TYPE kind;
    int id;
    long long number;
};
using Things = std::vector<Thing>;

struct Step {
    long long goal;
    Things things;
};
struct Payback {
    nbActivityShowType activity;
    std::vector<Step> steps;
};

const Payback ofWeek{chongzhihuikui,
                     {{10'000, {{daoju, 2, 50'000}, {daoju, 4007, 2}}},
                      {50'000, {{daoju, 2, 100'000}, {cailiao, 4011, 20}, {daoju, 4001, 2}}},
                      {100'000, {{daoju, 2, 200'000}, {cailiao, 4088, 30}, {daoju, 4001, 4}, {daoju, 4008, 3}}},
                      {300'000, {{daoju, 2, 500'000}, {cailiao, 4088, 80}, {daoju, 4001, 10}, {daoju, 4202, 1}}},
                      {500'000, {{daoju, 2, 800'000}, {cailiao, 5849, 10}, {daoju, 4001, 20}, {daoju, 4204, 1}}}}},
    ofAll{everybodysPayback,
          {{10'000, {{daoju, 2, 30'000}, {daoju, 4008, 2}}},
           {100'000, {{daoju, 2, 150'000}, {cailiao, 4011, 30}, {daoju, 4001, 3}}},
           {300'000, {{daoju, 2, 400'000}, {cailiao, 4088, 60}, {daoju, 4001, 8}}}}},
    ofHours{xianShiChongZhi,
            {{10'000, {{daoju, 2, 40'000}, {daoju, 4007, 3}}},
             {50'000, {{daoju, 2, 100'000}, {cailiao, 4088, 20}, {daoju, 4001, 2}}},
             {100'000, {{daoju, 2, 200'000}, {cailiao, 5849, 5}, {daoju, 4001, 5}}}}};

// What each day of coming brings.
const std::vector<Things> days{{{daoju, 2, 20'000}, {daoju, 4007, 1}}, {{daoju, 2, 30'000}, {daoju, 4008, 1}},
                               {{daoju, 1, 30}, {cailiao, 4011, 5}},   {{daoju, 2, 50'000}, {daoju, 4007, 2}},
                               {{daoju, 1, 50}, {cailiao, 4088, 5}},   {{daoju, 2, 80'000}, {daoju, 4008, 2}},
                               {{daoju, 1, 80}, {daoju, 4001, 2}}};

// What somebody has reached and not taken when it ends.
void setAside(Account& account, int reason, const Things& things, long long goal) {
    std::vector<Value> all;
    for (const Thing& thing : things)
        all.push_back(Value::object({{"id", thing.id}, {"type", thing.kind}, {"num", thing.number}}));
    setAside(account, reason, all, {goal});
}

void give(Account& account, const Things& things) {
    std::vector<Value> all;
    for (const Thing& thing : things) all.push_back(prize(thing.kind, thing.id, thing.number));
    account.give(all);
}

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

Value status(Account& account, const Payback& payback) {
    const Value taken = takenOf(account, payback.activity);
    const long long count = countOf(account, payback.activity);
    std::vector<Value> steps;
    std::vector<Value::Entry> states;
    for (const auto& [goal, things] : payback.steps) {
        const int id = int(steps.size()) + 1;
        std::vector<Value> ids, kinds, numbers;
        for (const Thing& thing : things) {
            ids.push_back(thing.id);
            kinds.push_back(thing.kind);
            numbers.push_back(thing.number);
        }
        steps.push_back(Value::object({{"id", id},
                                       {"name", fmt::format("累计充值{}元宝", goal)},
                                       {"renWuPaiXu", id},
                                       {"property", 0},
                                       {"prams", goal},
                                       {"rewardIds", ids},
                                       {"rewardTypes", kinds},
                                       {"rewardNums", numbers}}));
        states.emplace_back(std::to_string(id), isAmong(taken, id) ? 2 : int(count >= goal));
    }
    return Value::object({{"0", ""},
                          {"countDown", leftOf(payback.activity)},
                          {"rechargeCnt", count},
                          {"recharge", steps},
                          {"roleStatus", Value::object({{"receiveRewardList", Value::object(states)}})}});
}

Value take(Account& account, const Payback& payback, const Value& asked) {
    const int id = asked["activityId"].toInt();
    if (!runs(payback.activity)) throw Refused{notThere, "活动已经结束"};
    if (id < 1 || id > int(payback.steps.size())) throw Refused{notThere, "没有这份奖励"};
    const Step& step = payback.steps[std::size_t(id) - 1];
    if (countOf(account, payback.activity) < step.goal) throw Refused{notThere, "充值尚未达标"};
    Account::Kept taken = takenOf(account, payback.activity);
    if (isAmong(taken, id)) throw Refused{notThere, "已经领取过了"};
    taken.add(id);
    give(account, step.things);
    return status(account, payback).with({{"result", 1}});
}

Ending endingOf(const Payback& payback) {
    constexpr int reason = 12;
    const auto settle = [&](Account& account) {
        for (Account* one : players(account))
            for (int id = 1; id <= int(payback.steps.size()); ++id) {
                const auto& [goal, things] = payback.steps[std::size_t(id) - 1];
                if (countOf(*one, payback.activity) >= goal && !isAmong(takenOf(*one, payback.activity), id))
                    setAside(*one, reason, things, goal);
            }
    };
    return {[&](Account&) { return endOf(payback.activity); }, settle};
}

long long daysCome(Account& account) {
    daysPlayed(account);  // today he is here
    const Season season = seasonOf(LeijiLogin);
    return account.done("login", season.first, dayOf(season.to) - 1);
}

Value loginGifts(Account&) {
    std::vector<Value::Entry> gifts;
    for (const Things& things : days) {
        std::vector<Value> brings;
        for (const Thing& thing : things) brings.push_back(prize(thing.kind, thing.id, thing.number));
        gifts.emplace_back(std::to_string(gifts.size() + 1), brings);
    }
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
    if (which < 1 || which > int(days.size()) || which > daysCome(account)) throw Refused{notThere, "登录天数不足"};
    if (isAmong(takenOf(account, LeijiLogin), which)) throw Refused{notThere, "已经领取过了"};
    takenOf(account, LeijiLogin).add(which);
    give(account, days[std::size_t(which) - 1]);
    return Value::object({{"0", ""}, {"result", 1}, {"gold", account["gold"]}, {"silver", account["silver"]}});
}

void endLoginGifts(Account& account) {
    constexpr int reason = 14;
    const Season season = seasonOf(LeijiLogin);
    for (Account* one : players(account)) {
        const long long come = one->done("login", season.first, today());
        for (int day = 1; day <= std::min<long long>(come, (long long)days.size()); ++day)
            if (!isAmong(takenOf(*one, LeijiLogin), day)) setAside(*one, reason, days[std::size_t(day) - 1], day);
    }
}

bool loginGiftWaits(Account& account) {
    for (int day = 1; day <= std::min<long long>(daysCome(account), std::ssize(days)); ++day)
        if (!isAmong(takenOf(account, LeijiLogin), day)) return true;
    return false;
}

template <const Payback& payback>
struct Of {
    static Value listed(Account&) { return period(payback.activity); }
    static Value shown(Account& account) { return status(account, payback); }
    static Value taken(Account& account, const Value& asked) { return take(account, payback, asked); }
    static bool waits(Account& account) {
        const Value taken = takenOf(account, payback.activity);
        const long long count = countOf(account, payback.activity);
        for (int id = 1; id <= int(payback.steps.size()); ++id)
            if (count >= payback.steps[std::size_t(id) - 1].goal && !isAmong(taken, id)) return true;
        return false;
    }
};

}  // namespace

const Keeps paybacksKeeps = {"taken"};
const Answers paybacksAnswers = {{"activity.rechargeLimit", Of<ofWeek>::listed},
                                 {"activity.rechargeStatus", Of<ofWeek>::shown},
                                 {"activity.rechargeGet", Of<ofWeek>::taken},
                                 {"activity.newRechargeLimit", Of<ofAll>::listed},
                                 {"activity.newRechargeStatus", Of<ofAll>::shown},
                                 {"activity.newRechargeGet", Of<ofAll>::taken},
                                 {"activity.xianShiRechargeLimit", Of<ofHours>::listed},
                                 {"activity.xianShiRechargeStatus", Of<ofHours>::shown},
                                 {"activity.xianShiRechargeGet", Of<ofHours>::taken},
                                 {"activity.happyGift", loginGifts},
                                 {"activity.happyStatus", loginStatus},
                                 {"activity.happyGet", takeLoginGift}};
const Endings paybacksEndings = {
    endingOf(ofWeek), endingOf(ofAll), endingOf(ofHours), {[](Account&) { return endOf(LeijiLogin); }, endLoginGifts}};
const Waiting thanksOfWeek{chongzhihuikui, Of<ofWeek>::waits}, thanksForAll{everybodysPayback, Of<ofAll>::waits},
    thanksOfHours{xianShiChongZhi, Of<ofHours>::waits}, giftOfDays{LeijiLogin, loginGiftWaits};
