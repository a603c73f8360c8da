#include "standin/Calendar.h"
#include "standin/Endings.h"
#include "standin/Welfare.h"

// What there is to do every week beside the day's tasks.
namespace {

constexpr int firstId = 5001;

struct ActivityTask {
    const char *name, *description, *deed;
    long long goal;
    std::vector<Value> things;  // none: only something to know
};

const std::vector<ActivityTask>& all() {
    using enum ITEM_TYPE;
    static const std::vector<ActivityTask> tasks{
        {"沙场点兵",
         "本周内在各处战场取胜，累计达到次数即可领取奖励。",
         "field",
         60,
         {prize(daoju, 4007, 2), prize(daoju, 2, 50'000)}},
        {"精英猎手", "本周内挑战精英副本，勇者有赏。", "elite", 10, {prize(cailiao, 4011, 10), prize(daoju, 4008, 1)}},
        {"校武争锋",
         "本周内在校武场与人切磋，\r\n胜负皆计入次数。",
         "arena",
         20,
         {prize(daoju, 1, 50), prize(daoju, 2, 80'000)}},
        {"百炼成钢", "本周内强化装备，累计达到次数即可领取奖励。", "forge", 30, {prize(cailiao, 4088, 10)}},
        {"驿站小憩", "每日12点至14点、18点至20点，驿站备有酒菜，歇脚片刻可恢复体力。", "", 0, {}},
    };
    return tasks;
}

long long progress(Account& account, const ActivityTask& task) {
    const Season week = seasonOf(nbActivityShowType::LeijiLogin);
    return std::min(account.done(task.deed, week.first, dayOf(week.to) - 1), task.goal);
}

// What he has had counts for the week.
Account::Kept takenOf(Account& account) {
    if (account["activityTasksWeek"].toLong() != thisWeek()) account["activityTasksTaken"] = Value::array({});
    account["activityTasksWeek"] = thisWeek();
    return account["activityTasksTaken"];
}

int stateOf(Account& account, int id) {
    const ActivityTask& task = all()[std::size_t(id - firstId)];
    return isAmong(takenOf(account), id) ? 3 : task.goal > 0 && progress(account, task) >= task.goal ? 2 : 1;
}

// What he has finished and not taken.
void endWeek(Account& account) {
    constexpr int reason = 33;
    for (Account* one : players(account))
        for (int id = firstId; id < firstId + int(all().size()); ++id)
            if (stateOf(*one, id) == 2) setAside(*one, reason, asThings(all()[std::size_t(id - firstId)].things));
}

}  // namespace

std::vector<Value> activityTasks() {
    const Season week = seasonOf(nbActivityShowType::LeijiLogin);
    std::vector<Value> told;
    for (const ActivityTask& task : all()) {
        std::vector<Value> ids, kinds, numbers;
        for (const Value& thing : task.things) {
            ids.push_back(thing["id"]);
            kinds.push_back(thing["t"]);
            numbers.push_back(thing["n"]);
        }
        const int order = int(told.size());
        told.push_back(Value::object({{"id", firstId + order},
                                      {"name", task.name},
                                      {"description", task.description},
                                      {"startTime", week.from},
                                      {"endTime", week.to},
                                      {"renWuPaiXu", order},
                                      {"property", 0},
                                      {"prams", Value::array({task.goal})},
                                      {"rewardIds", ids},
                                      {"rewardTypes", kinds},
                                      {"rewardNums", numbers}}));
    }
    return told;
}

std::vector<Value> activityTaskStates(Account& account) {
    std::vector<Value> told;
    for (const ActivityTask& task : all()) {
        const int id = firstId + int(told.size());
        told.push_back(Value::object({{"missionDefineId", id},
                                      {"missionCategory", 4},
                                      {"status", stateOf(account, id)},
                                      {"missionDetail", progress(account, task)}}));
    }
    return told;
}

bool takeActivityTask(Account& account, int id) {
    if (id < firstId || id >= firstId + int(all().size())) return false;
    if (stateOf(account, id) != 2) throw Refused{0, "任务尚未完成"};
    takenOf(account).add(id);
    account.give(all()[std::size_t(id - firstId)].things);
    return true;
}

const Keeps activityTasksKeeps = {"activityTasksTaken", "activityTasksWeek"};
const Endings activityTasksEndings = {{[](Account&) { return endOf(Sunday); }, endWeek}};
const Waiting taskOfWeek{nbActivityShowType::DialyActivity, [](Account& account) {
                             for (int id = firstId; id < firstId + int(all().size()); ++id)
                                 if (stateOf(account, id) == 2) return true;
                             return false;
                         }};
