#pragma once
#include "game/Gift/GiftClaimSeries.h"
#include "game/Task/PlayerTasks.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

class Navigator;

// Shows the daily tasks with the chests for their points, and the tasks of the road of growth.
class TasksPopup : public Popup {
public:
    TasksPopup();

protected:
    void onEnterActiveScene() override;

private:
    void showCategory(int category);
    void refetch() override;
    void refresh();
    void showChests();
    void openChestPopup(int chestId);
    void goToTask(const PlayerTasks::Task& task);
    void claimTaskReward(const PlayerTasks::Task& task);
    void signInAtFeastAndOpenGuild();

    // The player has left the popup to do a task.
    bool hasLeftForTask_ = false;
    RowList<PlayerTasks::Task> dailyList_, roadList_;
    GiftClaimSeries roadClaimSeries_;
};

void registerTasks(Navigator& navigator);
