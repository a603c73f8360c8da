#pragma once
#include <set>
#include <string>

#include "data/Reward.h"
#include "engine/Context.h"
#include "engine/List.h"

// What the player is asked to do, and how far he is: every day, on the road of his growth, and in activities. The list
// is the server's; what a task is called, asks for and brings stands in a table.
class TaskModel {
public:
    enum Category { Daily = 1, Road, Collection, Activity };
    enum State { Open = 1, Done, Taken };  // done: what it brings can be taken

    struct Task {
        int id = 0, category = Daily;
        State state = Open;
        long long progress = 0, goal = 0, finished = 0;  // when it was finished
        int order = 0, points = 0, quality = 0;
        int leadsTo = 0;  // where it is done: a GAME_STATE, or a code of its own; 0: nowhere
        Value page = {};  // there
        std::string name, description, icon;
        List<Reward> things;
        long long begins = 0, ends = 0;  // of an activity, in milliseconds
    };
    // A chest for the points of a day.
    struct Chest {
        enum State { Locked, Waiting, Taken } state = Locked;
        int id = 0, points = 0;
        List<Reward> things;
    };

    void load(const Value& reply);        // of mission/list, as a whole
    List<Task> list(int category) const;  // done ones first, then open ones; taken ones last, or not at all
    List<Task> activities() const;

    int points() const { return points_; }  // today's
    int allPoints() const;                  // that today's tasks can bring
    List<Chest> chests() const;
    bool calls(int category) const;  // there is something to take

    // After a request, as the server would tell them from now on.
    void takeChest(int id) { taken_.insert(id); }
    void take(int task, const Value& next);  // those that follow it

private:
    struct Mission {
        int id, category, state;
        long long progress, finished;
    };
    void add(const Value& missions);
    Task told(const Mission& mission) const;

    List<Mission> missions_;
    List<Task> activities_;  // as the server defines them
    std::set<int> taken_;    // chests
    int points_ = 0;
};

inline TaskModel& taskModel() {
    return context().model<TaskModel>();
}
