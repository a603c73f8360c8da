/*
 * Shows activity tasks as gifts on a page of the activity hub. The reply with the tasks goes into
 * the shared playerTasks(), and the gifts are then built from the tasks that it selects for the
 * hub.
 */
#include "game/Payback/ActivityTasksPage.h"

#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Task/PlayerTasks.h"
#include "net/requests/Welfare.h"

namespace {

std::string withoutCarriageReturns(std::string text) {
    std::erase(text, '\r');
    return text;
}

const HubPageRegistrar activityTasks{HubPageId::ActivityTasks,
                                     {.requests = {{request::taskList}}, .build = pageBuilder<ActivityTasksPage>()}};

}  // namespace

ActivityTasksPage::ActivityTasksPage(Size size, const Json& tasks)
    : GiftPage(size, {request::taskList, request::claimTaskReward, "id"}) {
    // The hub has already requested the task list, so the page can be filled without a request of
    // its own.
    loadAndShow(tasks);
}

void ActivityTasksPage::claim(const Gift& gift, ClaimOptions claimOptions) {
    claimOptions.rewardsTitle = tr("@SetAsideTaken");
    GiftPage::claim(gift, std::move(claimOptions));
}

List<Gift> ActivityTasksPage::loadGifts(const Json& tasks) {
    playerTasks().load(tasks);
    List<Gift> gifts;
    // Subtracting Open turns a task state into a gift state, so both enums must keep the same
    // order from there on. Progress is capped at the goal: 7 of 5 is shown as 5.
    for (const PlayerTasks::Task& task : playerTasks().shownTasksOf(PlayerTasks::HubActivity))
        gifts.push_back({.state = Gift::State(task.state - PlayerTasks::Open),
                         .giftId = task.id,
                         .title = task.name,
                         .note = withoutCarriageReturns(task.description),
                         .progress = std::min(task.progress, task.goal),
                         .goal = task.goal,
                         .items = task.rewards});
    return gifts;
}
