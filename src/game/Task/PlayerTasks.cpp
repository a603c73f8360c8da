/*
 * Stores the server's progress records and joins them with the mission table whenever tasks are
 * asked for. `load` replaces the whole state, while `replaceClaimedTask` changes single records
 * after a claim, and both add records through `addRecords`. The full tasks, the chests and the
 * answers about claimable rewards are computed anew on each call, so they follow the stored
 * records without being updated themselves. Activities differ: their definitions arrive with the
 * reply and are joined with the progress by id.
 */
#include "game/Task/PlayerTasks.h"

#include "data/OptionalColumnsRegistrar.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

const OptionalColumnsRegistrar someTasks{
    "data_missiondefine_missiondefine",
    {"deed", "rewardIds", "rewardTypes", "rewardNums", "navigation", "level", "page", "quality"}};

constexpr ItemStackColumns rewardColumns{"rewardTypes", "rewardIds", "rewardNums"};

Json taskRow(int task) {
    return table("data_missiondefine_missiondefine").find(task);
}

}  // namespace

// The parameters are a text such as "[3,20]", whose last number is the goal.
long long missionGoal(const Json& missionRow) {
    const std::string parameters = missionRow["prams"].toString();
    const std::size_t lastSeparator = parameters.find_last_of("[,");
    // In "[3,20]" the last separator is at 2 and the bracket at 5, so two characters from position
    // 3 give "20". For "[5]" the opening bracket is the separator. Without separators and
    // brackets, the unsigned arithmetic wraps around and the whole text is taken.
    return Json(parameters.substr(lastSeparator + 1, parameters.find(']') - lastSeparator - 1)).toLong();
}

void PlayerTasks::load(const Json& reply) {
    // `addRecords` only appends, so the old records have to go first, or a second load would list
    // tasks twice.
    progress_.clear();
    addRecords(reply["missions"]);
    todaysPoints_ = reply["dailyMission"]["jifen"].toInt();
    claimedChestIds_.clear();
    for (const Json& chest : reply["dailyMission"]["reawrds"]) claimedChestIds_.insert(chest.toInt());

    activityTaskDefinitions_.clear();
    for (const Json& activity : reply["extendMissionDefines"]) {
        const Json parameters = activity["prams"];
        const bool usesSecondGoal = isGoalInSecondParameter(activity);
        activityTaskDefinitions_.push_back(
            {.id = activity["id"].toInt(),
             .category = HubActivity,
             .goal = parameters[usesSecondGoal ? 1 : std::ptrdiff_t(parameters.listSize()) - 1].toLong(),
             .sortOrder = activity["renWuPaiXu"].toInt(),
             .name = activity["name"].toString() + (usesSecondGoal ? "，" : ""),
             .description = activity["description"].toString(),
             .rewards = itemStacksInRow(activity, rewardColumns)});
    }
}

void PlayerTasks::addRecords(const Json& records) {
    // Records with a status outside 1 to 3 are dropped. The later casts to `TaskState` rely on
    // this.
    for (const Json& record : records)
        if (const int state = record["status"].toInt(); state >= Open && state <= Claimed)
            progress_.push_back({.id = record["missionDefineId"].toInt(),
                                 .category = record["missionCategory"].toInt(),
                                 .state = state,
                                 .progress = record["missionDetail"].toLong(),
                                 .finishedAtMs = record["finishTime"].toLong()});
}

PlayerTasks::Task PlayerTasks::taskFrom(const TaskProgress& progress) const {
    const Json row = taskRow(progress.id);
    return {.id = progress.id,
            .category = progress.category,
            .state = TaskState(progress.state),
            .progress = progress.progress,
            .goal = missionGoal(row),
            .finishedAtMs = progress.finishedAtMs,
            .sortOrder = row["renwupaixu"].toInt(),
            .points = row["jifen"].toInt(),
            .quality = row["quality"].toInt(),
            .destinationCode = row["navigation"].toInt(),
            .destinationPage = row["page"],
            .name = row["name"].toString(tr("@NoName")),
            .description = row["description"].toString(tr("@NoDescription")),
            .iconFileStem = row["icon"].toString("jinridenglu"),
            .rewards = itemStacksInRow(row, rewardColumns)};
}

// The groups are appended in the order in which they are shown, and each one is sorted on its own.
// Records without a row in the table are left out, since they have neither a goal nor rewards to
// show.
List<PlayerTasks::Task> PlayerTasks::shownTasksOf(int category) const {
    if (category == HubActivity) return hubActivityTasks();
    List<Task> tasks;
    for (const TaskState state : {RewardClaimable, Open, Claimed}) {
        // `Claimed` is the last state in the list, so leaving the loop drops nothing else.
        if (state == Claimed && category == GrowthRoad) break;
        const auto firstOfState = std::ptrdiff_t(tasks.size());
        for (const TaskProgress& progress : progress_)
            if (progress.category == category && progress.state == state && !taskRow(progress.id).isNull())
                tasks.push_back(taskFrom(progress));
        // Sorting starts at `firstOfState` to leave the earlier groups alone. Open tasks follow
        // the table's order, the others their finishing time with the earliest first, and equal
        // ones keep the order of the records.
        std::stable_sort(tasks.begin() + firstOfState, tasks.end(), [state](const Task& a, const Task& b) {
            return state == Open ? a.sortOrder < b.sortOrder : a.finishedAtMs < b.finishedAtMs;
        });
    }
    return tasks;
}

List<PlayerTasks::Task> PlayerTasks::hubActivityTasks() const {
    List<Task> activities;
    // `activity` is a copy, so the stored definition keeps its initial state and can be joined
    // again. Definitions without a progress record are not shown.
    for (Task activity : activityTaskDefinitions_)
        if (const auto progress = std::ranges::find(progress_, activity.id, &TaskProgress::id);
            progress != progress_.end()) {
            activity.state = TaskState(progress->state);
            activity.progress = progress->progress;
            activities.push_back(std::move(activity));
        }
    std::ranges::stable_sort(activities, {}, &Task::sortOrder);
    return activities;
}

int PlayerTasks::maxTodaysPoints() const {
    int sum = 0;
    // Claimed daily tasks are part of this list, so their points still count towards the maximum.
    for (const Task& task : shownTasksOf(Daily)) sum += task.points;
    return sum;
}

List<PlayerTasks::Chest> PlayerTasks::chests() const {
    List<Chest> chests;
    for (const Json& row : table("data_jifenjiangli_jifenjiangli").rows()) {
        const int id = row["id"].toInt(), points = row["jifen"].toInt();
        // Reaching the exact number is enough: with 60 points, a chest for 60 can be claimed and
        // one for 80 is locked. This is checked before the claimed ids, so a chest out of reach is
        // locked in either case.
        const bool isReached = points <= todaysPoints_;
        chests.push_back({.state = !isReached                      ? Chest::State::Locked
                                   : claimedChestIds_.contains(id) ? Chest::State::Claimed
                                                                   : Chest::State::Claimable,
                          .id = id,
                          .neededPoints = points,
                          .rewards = itemStacksInRow(row, rewardColumns)});
    }
    return chests;
}

bool PlayerTasks::hasClaimableReward(int category) const {
    // For daily tasks the chests decide, not the states of the tasks themselves.
    if (category == Daily)
        return std::ranges::any_of(chests(), [](const Chest& chest) { return chest.state == Chest::State::Claimable; });
    return std::ranges::any_of(shownTasksOf(category), [](const Task& task) { return task.state == RewardClaimable; });
}

void PlayerTasks::replaceClaimedTask(int taskId, const Json& followingTasks) {
    // The old record is erased before the new ones are added, so a following task with the same id
    // would be kept.
    std::erase_if(progress_, [taskId](const TaskProgress& progress) { return progress.id == taskId; });
    addRecords(followingTasks);
}
