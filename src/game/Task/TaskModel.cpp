/*
 * Joins what the server reports about the player's tasks with what a table says of them. load()
 * replaces the stored state with a full reply, and add() filters the missions. list() builds new
 * Task records through told() on each call, so nothing read from the table is kept. Activities
 * work the other way round: load() stores their definitions, and activities() adds the state and
 * progress of the mission with the same id. take() and takeChest() patch the stored state after a
 * claim, and the next load() overwrites it.
 */
#include "game/Task/TaskModel.h"

#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

const SomeRows someTasks{"data_missiondefine_missiondefine",
                         {"deed", "rewardIds", "rewardTypes", "rewardNums", "navigation", "level", "page", "quality"}};

constexpr RewardColumns columns{"rewardTypes", "rewardIds", "rewardNums"};
constexpr int eachOfTwo = 1008;  // a kind of activity whose goal is its second number

Value rowOf(int task) {
    return table("data_missiondefine_missiondefine").find(task);
}

// The last number of "[3,20]".
long long goalOf(const std::string& numbers) {
    // For "[3,20]" the last separator is at 2 and the bracket at 5, so two characters from 3 on
    // give "20"; "[5]" gives "5". Without separator or bracket, npos + 1 wraps to 0 and the whole
    // text is converted.
    const std::size_t from = numbers.find_last_of("[,");
    return Value(numbers.substr(from + 1, numbers.find(']') - from - 1)).toLong();
}

}  // namespace

void TaskModel::load(const Value& reply) {
    missions_.clear();
    add(reply["missions"]);
    points_ = reply["dailyMission"]["jifen"].toInt();
    taken_.clear();
    for (const Value& chest : reply["dailyMission"]["reawrds"]) taken_.insert(chest.toInt());

    activities_.clear();
    for (const Value& activity : reply["extendMissionDefines"]) {
        const Value numbers = activity["prams"];
        const bool second = activity["property"].toInt() == eachOfTwo;
        // No state or progress is set here. The activity keeps the defaults until activities()
        // finds its mission.
        activities_.push_back({.id = activity["id"].toInt(),
                               .category = Activity,
                               .goal = numbers[second ? 1 : std::ptrdiff_t(numbers.size()) - 1].toLong(),
                               .order = activity["renWuPaiXu"].toInt(),
                               .name = activity["name"].toString() + (second ? "，" : ""),
                               .description = activity["description"].toString(),
                               .things = rewardsOf(activity, columns),
                               .begins = activity["startTime"].toLong(),
                               .ends = activity["endTime"].toLong()});
    }
}

// Appends without clearing, as take() adds to missions that must stay; load() clears beforehand.
// Missions with a status outside Open to Taken are dropped here, which makes the cast to State in
// told() and activities() valid.
void TaskModel::add(const Value& missions) {
    for (const Value& mission : missions)
        if (const int state = mission["status"].toInt(); state >= Open && state <= Taken)
            missions_.push_back({.id = mission["missionDefineId"].toInt(),
                                 .category = mission["missionCategory"].toInt(),
                                 .state = state,
                                 .progress = mission["missionDetail"].toLong(),
                                 .finished = mission["finishTime"].toLong()});
}

// Progress and state come from the mission, the goal and the texts from its table row. list()
// calls this only for missions that have a row.
TaskModel::Task TaskModel::told(const Mission& mission) const {
    const Value row = rowOf(mission.id);
    return {.id = mission.id,
            .category = mission.category,
            .state = State(mission.state),
            .progress = mission.progress,
            .goal = goalOf(row["prams"].toString()),
            .finished = mission.finished,
            .order = row["renwupaixu"].toInt(),
            .points = row["jifen"].toInt(),
            .quality = row["quality"].toInt(),
            .leadsTo = row["navigation"].toInt(),
            .page = row["page"],
            .name = row["name"].toString(tr("@NoName")),
            .description = row["description"].toString(tr("@NoDescription")),
            .icon = row["icon"].toString("jinridenglu"),
            .things = rewardsOf(row, columns)};
}

List<TaskModel::Task> TaskModel::list(int category) const {
    List<Task> all;
    for (const State state : {Done, Open, Taken}) {
        if (state == Taken && category == Road) break;
        // Marks where this state's group begins, so that the sort below leaves the groups before
        // it alone. It is an index because the list still grows before it is used.
        const auto first = std::ptrdiff_t(all.size());
        for (const Mission& mission : missions_)
            if (mission.category == category && mission.state == state && !rowOf(mission.id).isNull())
                all.push_back(told(mission));
        // Open tasks follow the order of the table, the others the time they were finished,
        // earliest first. Ties keep the order in which the missions were added.
        std::stable_sort(all.begin() + first, all.end(), [state](const Task& a, const Task& b) {
            return state == Open ? a.order < b.order : a.finished < b.finished;
        });
    }
    return all;
}

List<TaskModel::Task> TaskModel::activities() const {
    List<Task> all;
    // The loop variable is a copy, so filling and moving it leaves the stored definition intact
    // for the next call. An activity without a mission is left out.
    for (Task activity : activities_)
        if (const auto mission = std::ranges::find(missions_, activity.id, &Mission::id); mission != missions_.end()) {
            activity.state = State(mission->state);
            activity.progress = mission->progress;
            all.push_back(std::move(activity));
        }
    std::ranges::stable_sort(all, {}, &Task::order);
    return all;
}

int TaskModel::allPoints() const {
    int sum = 0;
    // Taken tasks count too, since list() leaves them out only for Road. The sum therefore does
    // not shrink when a daily task passes from Open to Taken.
    for (const Task& task : list(Daily)) sum += task.points;
    return sum;
}

List<TaskModel::Chest> TaskModel::chests() const {
    List<Chest> all;
    for (const Value& row : table("data_jifenjiangli_jifenjiangli").rows()) {
        const int id = row["id"].toInt(), points = row["jifen"].toInt();
        // Reaching the number exactly is enough: with 60 points a chest for 60 is open and one for
        // 61 is locked. A locked chest stays Locked even if its id is in taken_.
        const bool open = points <= points_;
        all.push_back({.state = !open                 ? Chest::Locked
                                : taken_.contains(id) ? Chest::Taken
                                                      : Chest::Waiting,
                       .id = id,
                       .points = points,
                       .things = rewardsOf(row, columns)});
    }
    return all;
}

bool TaskModel::calls(int category) const {
    const auto isDone = [](const Task& task) { return task.state == Done; };
    switch (category) {
        case Daily:
            // For the daily tasks only the chests matter; a task that is Done does not call by
            // itself.
            return std::ranges::any_of(chests(), [](const Chest& chest) { return chest.state == Chest::Waiting; });
        case Road:
            return std::ranges::any_of(list(Road), isDone);
        case Activity:
            return std::ranges::any_of(activities(), isDone);
        default:
            return false;
    }
}

void TaskModel::take(int task, const Value& next) {
    // Erasing comes before adding, so that a mission in the reply with the same id survives.
    std::erase_if(missions_, [task](const Mission& mission) { return mission.id == task; });
    add(next);
}
