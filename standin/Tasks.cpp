/*
 * Serves the task list, the chests for daily points and the rewards of growth tasks. Task rows
 * from the design table pass through taskProgress and taskRecord, and the other functions work on
 * the records that come out, so the list, the points and the count for the home screen agree.
 * Looking at a task can change the account, because the time at which it was first found done is
 * stored then. Claims are checked against freshly built records and noted in the account.
 */
#include "standin/Tasks.h"

#include <algorithm>

#include "standin/ActivityTasks.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/PlayedDays.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"

// Daily tasks, with chests for their points, and growth tasks, of which each kind continues with the next one.
namespace {

// The category selects where finish times are stored and whether a finished task waits for a
// claim.
enum Category { Daily = 1, Growth };
using enum TaskState;
// The highest ids of both kinds of tasks.
constexpr int lastDailyId = 100, lastGrowthId = 200;
constexpr const char* table = "data_missiondefine_missiondefine";

// Takes an id, not a row; the callers pass the id from a record or a request.
Json taskRow(const Json& task) {
    return designTable(table).find(task);
}

long long goalOf(const Json& row) {
    const std::string numbers = row["prams"].toString();
    // Finds the start of the last number, so "[60,5]" gives the goal 5 and "[8]" gives 8. Without
    // either sign, npos + 1 becomes 0 and the text is read from its start.
    const std::size_t from = numbers.find_last_of("[,");
    return Json(numbers.substr(from + 1, numbers.find(']') - from - 1)).toLong();
}

int highestPieceLevel(const Account& account) {
    int level = 0;
    for (const Json& piece : account.itemsIn(BagKind::Equipment)) level = std::max(level, piece["level"].toInt());
    return level;
}

long long heroCount(const Account& account) {
    const Json all = account.itemsIn(BagKind::Hero);
    // The player's own figure lies in the same bag but is no recruited hero, so it does not count.
    return std::ranges::count_if(all, [](const Json& hero) { return !isOwnFigure(hero); });
}

long long wonChapterCount(const Account& account) {
    return std::ranges::count_if(designTable("data_field_field").rows(), [&](const Json& field) {
        const Json stages = field["arr_battle"];
        // Only the last stage decides, so a chapter counts once that stage has a star. The index
        // needs a chapter with at least one stage.
        return account["stageStars"][stages[std::ptrdiff_t(stages.listSize()) - 1].toString()].toInt() > 0;
    });
}

// Also stores when the task was first found done.
Json taskRecord(Account& account, const Json& row, Category category) {
    const long long done = taskProgress(account, row);
    const bool reached = done >= goalOf(row);
    // A handle to the stored value, not a copy: assigning to it below writes to the account. Both
    // branches must therefore give a StoredValue.
    Account::StoredValue finished = category == Daily ? account.todaysValue("tasksFinished") : account["roadFinished"];
    const std::string task = row["id"].toString();
    // An existing time is never replaced, so repeated listing does not move it.
    if (reached && finished[task].isNull()) finished = finished.with({{task, nowMs()}});
    return Json::object({{"missionDefineId", row["id"]},
                         {"missionCategory", category},
                         {"status", !reached            ? Open
                                    : category == Daily ? Taken
                                                        : Done},
                         {"missionDetail", done},
                         {"finishTime", finished[task].toLong()}});
}

// The daily tasks of the player's level.
std::vector<Json> dailyTasks(Account& account) {
    const int level = account["level"].toInt();
    std::vector<Json> all;
    // Works out the progress of each suitable row anew, so a call costs one pass over the table.
    // dailyPoints relies on the level filter here, as hidden tasks must not give points.
    for (const Json& row : designTable(table).rows())
        if (row["id"].toInt() <= lastDailyId && row["level"].toInt() <= level)
            all.push_back(taskRecord(account, row, Daily));
    return all;
}

// The first growth task of each kind whose reward was not claimed.
std::vector<Json> growthTasks(Account& account) {
    std::vector<Json> all;
    std::string kind;
    for (const Json& row : designTable(table).rows()) {
        const int id = row["id"].toInt();
        // Growth tasks have the ids 101 to 200; rows beyond that belong to neither list. Claimed
        // ones must be passed over before kind is updated, or they would hide their successor.
        if (id <= lastDailyId || id > lastGrowthId || isAmong(account["roadTaken"], id)) continue;
        // exchange stores the new icon and returns the old one, so this is true only where the
        // icon changes. For the unclaimed icons a, a, b it lists the first a and b. Rows of one
        // kind must be neighbours in the table.
        if (std::exchange(kind, row["icon"].toString()) != row["icon"].toString())
            all.push_back(taskRecord(account, row, Growth));
    }
    return all;
}

int dailyPoints(Account& account) {
    int sum = 0;
    for (const Json& task : dailyTasks(account))
        if (TaskState(task["status"].toInt()) == Taken) sum += taskRow(task["missionDefineId"])["jifen"].toInt();
    return sum;
}

void giveRewards(Account& account, const Json& row) {
    // Used for chests and growth tasks alike, as both tables hold their rewards in the same
    // columns.
    account.addRewards(rewardCentreItemsFrom(row, rewardColumns));
}

Json listTasks(Account& account) {
    std::vector<Json> all = dailyTasks(account);
    for (const Json& task : growthTasks(account)) all.push_back(task);
    for (const Json& task : activityTaskStates(account)) all.push_back(task);
    return Json::object({{"missions", all},
                         {"extendMissionDefines", activityTasks()},
                         {"dailyMission", Json::object({{"jifen", dailyPoints(account)},
                                                        {"reawrds", account.todaysValue("chestsTaken")}})}});
}

bool canOpenChest(Account& account, const Json& chest) {
    // Taken chests are noted among today's values, so the same chest can be earned again on
    // another day.
    return dailyPoints(account) >= chest["jifen"].toInt() && !isAmong(account.todaysValue("chestsTaken"), chest["id"]);
}

// Chests that were earned but not opened move to the reward centre at midnight.
void setChestsAside(Account& account) {
    constexpr int reason = 33;
    for (Account* one : realPlayers(account)) {
        // Needed because taskProgress gives a daily login task progress 1 without looking at any
        // deed.
        if (one->todaysDeedCount("login") == 0) continue;  // The player was not online today.
        std::vector<Json> items;
        for (const Json& chest : designTable("data_jifenjiangli_jifenjiangli").rows())
            if (canOpenChest(*one, chest))
                for (const Json& item : rewardCentreItemsFrom(chest, rewardColumns)) items.push_back(item);
        // All chests of one player go into a single entry. Players without a waiting chest get
        // none.
        if (!items.empty()) addToRewardCentre(*one, reason, items);
    }
}

Json openChest(Account& account, const Json& parameters) {
    const Json row = designTable("data_jifenjiangli_jifenjiangli").find(parameters["id"]);
    // A missing row must be caught first, as its "jifen" could not tell whether the chest exists.
    if (row.isNull() || dailyPoints(account) < row["jifen"].toInt()) throw RequestRefused{"积分不足"};
    if (isAmong(account.todaysValue("chestsTaken"), parameters["id"])) throw RequestRefused{"已经领取过了"};
    // The chest is noted before its reward is given, and both happen only after the two refusals
    // above.
    account.todaysValue("chestsTaken").append(parameters["id"].toInt());
    giveRewards(account, row);
    return Json::object({{"0", ""}});
}

Json takeReward(Account& account, const Json& parameters) {
    // Tried first, with the same id from the request. A true result ends the request here, so
    // roadTaken never receives that id.
    if (claimActivityTask(account, parameters["id"].toInt())) return Json::object({{"0", ""}});
    const std::vector<Json> before = growthTasks(account);
    // Looks only among the tasks on show. An id that is unknown, already claimed or further along
    // its kind is not found and is refused like an unfinished one.
    const auto task = std::ranges::find_if(
        before, [&](const Json& one) { return one["missionDefineId"].toInt() == parameters["id"].toInt(); });
    if (task == before.end() || TaskState((*task)["status"].toInt()) != Done) throw RequestRefused{"任务尚未完成"};
    giveRewards(account, taskRow(parameters["id"]));
    // Must come before the second call of growthTasks, which skips the ids in this list and so
    // reaches the following task.
    account["roadTaken"].append(parameters["id"].toInt());
    std::vector<Json> next;
    for (const Json& one : growthTasks(account))
        if (std::ranges::none_of(before, [&](const Json& old) {
                return old["missionDefineId"].toInt() == one["missionDefineId"].toInt();
            }))
            next.push_back(one);
    return Json::object({{"0", ""}, {"acceptMissions", next}});
}

}  // namespace

int waitingTaskRewardCount(Account& account) {
    int waiting = 0;
    for (const Json& chest : designTable("data_jifenjiangli_jifenjiangli").rows())
        waiting += canOpenChest(account, chest);
    for (const Json& task : growthTasks(account)) waiting += TaskState(task["status"].toInt()) == Done;
    return waiting;
}

long long taskProgress(Account& account, const Json& row, long long since) {
    const std::string deed = row["deed"].toString();
    const long long goal = goalOf(row);
    const bool isDaily = row["id"].toInt() <= lastDailyId;
    // A growth task asks for the number of days played, and this call also makes today one of
    // them. The daily task needs no such number.
    if (deed == "login") return isDaily ? 1 : countTodayAsPlayed(account);
    if (deed == "level") return account["level"].toLong();
    if (deed == "power") return account["attack"].toLong();
    if (deed == "stars") {
        long long stars = 0;
        // Adds the stars of all stages, without a limit at the goal.
        for (const auto& [stage, won] : account["stageStars"].entries()) stars += won.toLong();
        return stars;
    }
    if (deed == "fields") return wonChapterCount(account);
    if (deed == "forged") return highestPieceLevel(account);
    if (deed == "heroes") return heroCount(account);
    // Here a smaller number is better, so the goal itself stands for success and 0 for failure.
    // For goal 100, place 80 gives 100 and place 101 gives 0. A player without a place gets the
    // default 101 and so also 0.
    if (deed == "arenaPlace") return account["arenaBest"].toLong(goal + 1) <= goal ? goal : 0;
    // Any other deed is looked up by its name in the counts of today or since the given day. The
    // limit keeps a reply from showing 7 of 5.
    return std::min(isDaily ? account.todaysDeedCount(deed) : account.deedCount(deed, since), goal);
}

const StoredNamesRegistration tasksStoredNames = {"tasksFinished", "chestsTaken", "roadFinished", "roadTaken"};
const HandlerRegistration tasksHandlers = {
    {"mission.list", listTasks}, {"mission.dailyReward", openChest}, {"mission.reward", takeReward}};
const DeadlineRegistration tasksDeadlines = {{[](Account&) { return endOfPeriodMs(EveryDay); }, setChestsAside}};
