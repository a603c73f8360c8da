#pragma once
#include <set>
#include <string>

#include "data/ItemStack.h"
#include "engine/Context.h"
#include "engine/List.h"

// What the player is asked to do, and how far he is: every day, on the road of his growth, and in activities. The list
// is the server's; what a task is called, asks for and brings stands in a table.
class PlayerTasks {
public:
    enum Category { Daily = 1, Road, Collection, Activity };
    enum TaskState { Open = 1, Done, Taken };  // done: what it brings can be taken

    struct Task {
        int id = 0, category = Daily;
        TaskState state = Open;
        long long progress = 0, goal = 0, finishedAt = 0;  // when it was finished
        int sortOrder = 0, points = 0, quality = 0;
        int destination = 0;        // where it is done: a GAME_STATE, or a code of its own; 0: nowhere
        Json destinationPage = {};  // there
        std::string name, description, icon;
        List<ItemStack> rewards;
        long long beginsAtMs = 0, endsAtMs = 0;  // of an activity, in milliseconds
    };
    // A chest for the points of a day.
    struct Chest {
        enum State { Locked, Waiting, Taken } state = Locked;
        int id = 0, neededPoints = 0;
        List<ItemStack> rewards;
    };

    void load(const Json& reply);            // of mission/list, as a whole
    List<Task> tasksOf(int category) const;  // done ones first, then open ones; taken ones last, or not at all
    List<Task> activities() const;

    int todaysPoints() const { return todaysPoints_; }  // today's
    int maxTodaysPoints() const;                        // that today's tasks can bring
    List<Chest> chests() const;
    bool hasClaimable(int category) const;  // there is something to take

    // After a request, as the server would tell them from now on.
    void markChestClaimed(int id) { claimedChests_.insert(id); }
    void markClaimed(int taskId, const Json& followingTasks);  // those that follow it

private:
    struct TaskProgress {
        int id, category, state;
        long long progress, finishedAt;
    };
    void addRecords(const Json& records);
    Task taskFrom(const TaskProgress& progress) const;

    List<TaskProgress> progress_;
    List<Task> activities_;        // as the server defines them
    std::set<int> claimedChests_;  // chests
    int todaysPoints_ = 0;
};

inline PlayerTasks& playerTasks() {
    return context().model<PlayerTasks>();
}
