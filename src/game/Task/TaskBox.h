#pragma once
#include "game/Gift/GiftSeries.h"
#include "game/Task/TaskModel.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

class Navigator;

// The day's tasks with the chests for their points, and the road of growth.
class TaskBox : public Popup {
public:
    struct Options {};
    explicit TaskBox(Options);

protected:
    void onEnter() override;

private:
    void showCategory(int category);
    void renew() override;
    void refresh();
    void showChests();
    void openChest(int id);
    void go(const TaskModel::Task& task);
    void take(const TaskModel::Task& task);
    void visitFeast();

    int category_ = TaskModel::Daily;
    bool left_ = false;  // to do one of them
    RowList<TaskModel::Task> daily_, road_;
    GiftSeries rewards_;  // of the road
};

void addTasks(Navigator& navigator);
