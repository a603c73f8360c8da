/*
 * Lists the weekly tasks, reports each player's progress and pays out finished ones. Progress is
 * not stored here but computed from the deeds counted within the current week, so only the claimed
 * ids need a weekly reset. That reset happens in takenThisWeek() whenever the ids are read, and
 * every state passes through it. What is still finished but unclaimed at the week's deadline goes
 * to the reward centre.
 */
#include "standin/ActivityTasks.h"

#include "standin/Calendar.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"
#include "standin/Tasks.h"

// The weekly tasks of the hub.
namespace {

using enum TaskState;

Json weeklyTasks() {
    return designTable("data_weeklytasks").rows();
}

long long progress(const Account& account, const Json& task) {
    const Season week = activitySeason(HubPageId::LoginGifts);
    // The end of the season is the start of a day no longer included, hence the - 1 for the last
    // day. Progress stops at the goal: 8 deeds for a goal of 5 count as 5.
    return std::min(account.deedCount(task["deed"].toString(), week.firstDay, dayOfMs(week.endsAtMs) - 1),
                    task["goal"].toLong());
}

// The ids of the tasks whose rewards were claimed this week.
Account::StoredValue takenThisWeek(Account& account) {
    // Reading can change the account: if the stored week is not the current one, the list is
    // emptied first. The returned value refers to the stored list, so claims can be appended to it
    // directly.
    if (account["activityTasksWeek"].toLong() != currentWeek()) account["activityTasksTaken"] = Json::array({});
    account["activityTasksWeek"] = currentWeek();
    return account["activityTasksTaken"];
}

// A task without a goal is only information.
TaskState stateOf(Account& account, const Json& task) {
    const long long goal = task["goal"].toLong();
    // Tested first, because progress stays at the goal after a claim and the task would otherwise
    // count as done again.
    if (isAmong(takenThisWeek(account), task["id"])) return Taken;
    return goal > 0 && progress(account, task) >= goal ? Done : Open;
}

// Rewards that were earned but not claimed move to the reward centre.
void setWeeklyRewardsAside(Account& account) {
    constexpr int reason = 33;
    // Only the state Done leads to an entry, so claimed and unfinished tasks are skipped. Each
    // task gets an entry of its own.
    for (Account* one : realPlayers(account))
        for (const Json& task : weeklyTasks())
            if (stateOf(*one, task) == Done)
                addToRewardCentre(*one, reason, rewardCentreItemsFrom(task, rewardColumns));
}

}  // namespace

std::vector<Json> activityTasks() {
    const Season week = activitySeason(HubPageId::LoginGifts);
    std::vector<Json> listed;
    // The size of the list before each insertion serves as the position, so the tasks are numbered
    // 0, 1, 2 in table order.
    for (const Json& task : weeklyTasks())
        listed.push_back(Json::object({{"id", task["id"]},
                                       {"name", task["name"]},
                                       {"description", task["description"]},
                                       {"startTime", week.beginsAtMs},
                                       {"endTime", week.endsAtMs},
                                       {"renWuPaiXu", listed.size()},
                                       {"property", 0},
                                       {"prams", Json::array({task["goal"]})},
                                       {"rewardIds", task["rewardIds"]},
                                       {"rewardTypes", task["rewardTypes"]},
                                       {"rewardNums", task["rewardNums"]}}));
    return listed;
}

std::vector<Json> activityTaskStates(Account& account) {
    std::vector<Json> states;
    for (const Json& task : weeklyTasks())
        states.push_back(Json::object({{"missionDefineId", task["id"]},
                                       {"missionCategory", 4},
                                       {"status", stateOf(account, task)},
                                       {"missionDetail", progress(account, task)}}));
    return states;
}

bool claimActivityTask(Account& account, int id) {
    const Json task = designTable("data_weeklytasks").find(id);
    // An unknown id is no error here; false lets the caller look for it among other tasks.
    if (task.isNull()) return false;
    // Refuses claimed tasks as well as unfinished ones, since neither is in the state Done.
    if (stateOf(account, task) != Done) throw RequestRefused{"任务尚未完成"};
    // Goes through takenThisWeek() again, so the id lands in the list of the current week.
    takenThisWeek(account).append(id);
    account.addRewards(rewardCentreItemsFrom(task, rewardColumns));
    return true;
}

const StoredNamesRegistration activityTasksStoredNames = {"activityTasksTaken", "activityTasksWeek"};
// The deadline must fall within the week it closes, because the states are computed for the week
// that is current when it runs.
const DeadlineRegistration activityTasksDeadlines = {
    {[](Account&) { return endOfPeriodMs(Sunday); }, setWeeklyRewardsAside}};
const WaitingRule weeklyTaskWaiting{
    HubPageId::ActivityTasks, [](Account& account) {
        // Evaluates the states anew on each call, so the mark disappears once the last finished
        // task is claimed.
        return std::ranges::any_of(weeklyTasks(), [&](const Json& task) { return stateOf(account, task) == Done; });
    }};
