#include "standin/Calendar.h"
#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Welfare.h"

// What there is to do every week beside the day's tasks.
namespace {

Value all() {
    return design("data_weeklytasks").rows();
}

long long progress(Account& account, const Value& task) {
    const Season week = seasonOf(nbActivityShowType::LeijiLogin);
    return std::min(account.done(task["deed"].toString(), week.first, dayOf(week.to) - 1), task["goal"].toLong());
}

// What he has had counts for the week.
Account::Kept takenOf(Account& account) {
    if (account["activityTasksWeek"].toLong() != thisWeek()) account["activityTasksTaken"] = Value::array({});
    account["activityTasksWeek"] = thisWeek();
    return account["activityTasksTaken"];
}

// One without a goal is only something to know.
int stateOf(Account& account, const Value& task) {
    const long long goal = task["goal"].toLong();
    return isAmong(takenOf(account), task["id"]) ? 3 : goal > 0 && progress(account, task) >= goal ? 2 : 1;
}

// What he has finished and not taken.
void endWeek(Account& account) {
    constexpr int reason = 33;
    for (Account* one : players(account))
        for (const Value& task : all())
            if (stateOf(*one, task) == 2) setAside(*one, reason, thingsIn(task, rewardColumns));
}

}  // namespace

std::vector<Value> activityTasks() {
    const Season week = seasonOf(nbActivityShowType::LeijiLogin);
    std::vector<Value> listed;
    for (const Value& task : all())
        listed.push_back(Value::object({{"id", task["id"]},
                                        {"name", task["name"]},
                                        {"description", task["description"]},
                                        {"startTime", week.from},
                                        {"endTime", week.to},
                                        {"renWuPaiXu", listed.size()},
                                        {"property", 0},
                                        {"prams", Value::array({task["goal"]})},
                                        {"rewardIds", task["rewardIds"]},
                                        {"rewardTypes", task["rewardTypes"]},
                                        {"rewardNums", task["rewardNums"]}}));
    return listed;
}

std::vector<Value> activityTaskStates(Account& account) {
    std::vector<Value> states;
    for (const Value& task : all())
        states.push_back(Value::object({{"missionDefineId", task["id"]},
                                        {"missionCategory", 4},
                                        {"status", stateOf(account, task)},
                                        {"missionDetail", progress(account, task)}}));
    return states;
}

bool takeActivityTask(Account& account, int id) {
    const Value task = design("data_weeklytasks").find(id);
    if (task.isNull()) return false;
    if (stateOf(account, task) != 2) throw Refused{0, "任务尚未完成"};
    takenOf(account).add(id);
    account.give(thingsIn(task, rewardColumns));
    return true;
}

const Keeps activityTasksKeeps = {"activityTasksTaken", "activityTasksWeek"};
const Endings activityTasksEndings = {{[](Account&) { return endOf(Sunday); }, endWeek}};
const Waiting taskOfWeek{nbActivityShowType::DialyActivity, [](Account& account) {
                             return std::ranges::any_of(all(),
                                                        [&](const Value& task) { return stateOf(account, task) == 2; });
                         }};
