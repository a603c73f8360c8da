#pragma once
#include <set>
#include <string>

#include "data/ItemStack.h"
#include "engine/Context.h"
#include "engine/List.h"

// The player's tasks with their progress: daily tasks, the road of growth, and tasks of activities. The server sends
// the progress; names, goals and rewards are in a table.
class PlayerTasks {
public:
    enum Category { Daily = 1, GrowthRoad, Collection, HubActivity };
    // The rewards of a task with the state `RewardClaimable` can be claimed.
    enum TaskState { Open = 1, RewardClaimable, Claimed };

    struct Task {
        int id = 0, category = Daily;
        TaskState state = Open;
        long long progress = 0, goal = 0, finishedAtMs = 0;
        int sortOrder = 0, points = 0, quality = 0;
        // This is a `ScreenId` or a code of `TasksPopup`, and 0 for tasks that lead nowhere.
        int destinationCode = 0;
        Json destinationPage = {};
        std::string name, description, iconFileStem;
        List<ItemStack> rewards;
    };
    // A chest for the points that daily tasks bring.
    struct Chest {
        enum class State { Locked, Claimable, Claimed } state = State::Locked;
        int id = 0, neededPoints = 0;
        List<ItemStack> rewards;
    };

    // Takes over the reply to mission/list.
    void load(const Json& reply);
    // Lists tasks with claimable rewards first, then open ones, then claimed ones. Claimed tasks of the road of growth
    // are left out. Tasks of activities keep the order that the server wants.
    List<Task> shownTasksOf(int category) const;

    int todaysPoints() const { return todaysPoints_; }
    // Returns the points that all tasks of the day bring together.
    int maxTodaysPoints() const;
    List<Chest> chests() const;
    bool hasClaimableReward(int category) const;

    // These functions update the tasks after a reward was claimed.
    void markChestClaimed(int chestId) { claimedChestIds_.insert(chestId); }
    void replaceClaimedTask(int taskId, const Json& followingTasks);

private:
    struct TaskProgress {
        int id, category, state;
        long long progress, finishedAtMs;
    };
    void addRecords(const Json& records);
    List<Task> hubActivityTasks() const;
    Task taskFrom(const TaskProgress& progress) const;

    List<TaskProgress> progress_;
    // The progress of these activities is in `progress_`.
    List<Task> activityTaskDefinitions_;
    std::set<int> claimedChestIds_;
    int todaysPoints_ = 0;
};

inline PlayerTasks& playerTasks() {
    return context().model<PlayerTasks>();
}

// Takes a row of the table of missions, which holds the tasks of players and of carnivals.
long long missionGoal(const Json& missionRow);

// Activities of one type have their goal in the second parameter.
inline bool isGoalInSecondParameter(const Json& activity) {
    return activity["property"].toInt() == 1008;
}
