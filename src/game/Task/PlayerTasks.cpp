#include "game/Task/PlayerTasks.h"

#include "data/OptionalColumns.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

const OptionalColumns someTasks{
    "data_missiondefine_missiondefine",
    {"deed", "rewardIds", "rewardTypes", "rewardNums", "navigation", "level", "page", "quality"}};

constexpr ItemStackColumns columns{"rewardTypes", "rewardIds", "rewardNums"};
// Activities of this type have their goal in the second parameter.
constexpr int eachOfTwo = 1008;

Json rowOf(int task) {
    return table("data_missiondefine_missiondefine").find(task);
}

// Returns the last number of a list such as "[3,20]".
long long goalOf(const std::string& numbers) {
    const std::size_t from = numbers.find_last_of("[,");
    return Json(numbers.substr(from + 1, numbers.find(']') - from - 1)).toLong();
}

}  // namespace

void PlayerTasks::load(const Json& reply) {
    progress_.clear();
    addRecords(reply["missions"]);
    todaysPoints_ = reply["dailyMission"]["jifen"].toInt();
    claimedChests_.clear();
    for (const Json& chest : reply["dailyMission"]["reawrds"]) claimedChests_.insert(chest.toInt());

    activities_.clear();
    for (const Json& activity : reply["extendMissionDefines"]) {
        const Json numbers = activity["prams"];
        const bool second = activity["property"].toInt() == eachOfTwo;
        activities_.push_back({.id = activity["id"].toInt(),
                               .category = Activity,
                               .goal = numbers[second ? 1 : std::ptrdiff_t(numbers.size()) - 1].toLong(),
                               .sortOrder = activity["renWuPaiXu"].toInt(),
                               .name = activity["name"].toString() + (second ? "，" : ""),
                               .description = activity["description"].toString(),
                               .rewards = itemStacksInRow(activity, columns),
                               .beginsAtMs = activity["startTime"].toLong(),
                               .endsAtMs = activity["endTime"].toLong()});
    }
}

void PlayerTasks::addRecords(const Json& records) {
    for (const Json& mission : records)
        if (const int state = mission["status"].toInt(); state >= Open && state <= Taken)
            progress_.push_back({.id = mission["missionDefineId"].toInt(),
                                 .category = mission["missionCategory"].toInt(),
                                 .state = state,
                                 .progress = mission["missionDetail"].toLong(),
                                 .finishedAt = mission["finishTime"].toLong()});
}

PlayerTasks::Task PlayerTasks::taskFrom(const TaskProgress& progress) const {
    const Json row = rowOf(progress.id);
    return {.id = progress.id,
            .category = progress.category,
            .state = TaskState(progress.state),
            .progress = progress.progress,
            .goal = goalOf(row["prams"].toString()),
            .finishedAt = progress.finishedAt,
            .sortOrder = row["renwupaixu"].toInt(),
            .points = row["jifen"].toInt(),
            .quality = row["quality"].toInt(),
            .destination = row["navigation"].toInt(),
            .destinationPage = row["page"],
            .name = row["name"].toString(tr("@NoName")),
            .description = row["description"].toString(tr("@NoDescription")),
            .icon = row["icon"].toString("jinridenglu"),
            .rewards = itemStacksInRow(row, columns)};
}

List<PlayerTasks::Task> PlayerTasks::tasksOf(int category) const {
    List<Task> all;
    for (const TaskState state : {Done, Open, Taken}) {
        if (state == Taken && category == Road) break;
        const auto first = std::ptrdiff_t(all.size());
        for (const TaskProgress& mission : progress_)
            if (mission.category == category && mission.state == state && !rowOf(mission.id).isNull())
                all.push_back(taskFrom(mission));
        std::stable_sort(all.begin() + first, all.end(), [state](const Task& a, const Task& b) {
            return state == Open ? a.sortOrder < b.sortOrder : a.finishedAt < b.finishedAt;
        });
    }
    return all;
}

List<PlayerTasks::Task> PlayerTasks::activities() const {
    List<Task> all;
    for (Task activity : activities_)
        if (const auto mission = std::ranges::find(progress_, activity.id, &TaskProgress::id);
            mission != progress_.end()) {
            activity.state = TaskState(mission->state);
            activity.progress = mission->progress;
            all.push_back(std::move(activity));
        }
    std::ranges::stable_sort(all, {}, &Task::sortOrder);
    return all;
}

int PlayerTasks::maxTodaysPoints() const {
    int sum = 0;
    for (const Task& task : tasksOf(Daily)) sum += task.points;
    return sum;
}

List<PlayerTasks::Chest> PlayerTasks::chests() const {
    List<Chest> all;
    for (const Json& row : table("data_jifenjiangli_jifenjiangli").rows()) {
        const int id = row["id"].toInt(), points = row["jifen"].toInt();
        const bool open = points <= todaysPoints_;
        all.push_back({.state = !open                         ? Chest::Locked
                                : claimedChests_.contains(id) ? Chest::Taken
                                                              : Chest::Waiting,
                       .id = id,
                       .neededPoints = points,
                       .rewards = itemStacksInRow(row, columns)});
    }
    return all;
}

bool PlayerTasks::hasClaimable(int category) const {
    const auto isDone = [](const Task& task) { return task.state == Done; };
    switch (category) {
        case Daily:
            return std::ranges::any_of(chests(), [](const Chest& chest) { return chest.state == Chest::Waiting; });
        case Road:
            return std::ranges::any_of(tasksOf(Road), isDone);
        case Activity:
            return std::ranges::any_of(activities(), isDone);
        default:
            return false;
    }
}

void PlayerTasks::markClaimed(int taskId, const Json& followingTasks) {
    std::erase_if(progress_, [taskId](const TaskProgress& mission) { return mission.id == taskId; });
    addRecords(followingTasks);
}
