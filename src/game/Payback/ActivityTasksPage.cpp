#include "game/Payback/ActivityTasksPage.h"

#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Task/TaskModel.h"
#include "net/requests/Welfare.h"

namespace {

std::string plainLines(std::string text) {
    std::erase(text, '\r');
    return text;
}
const ActivityPage activityTasks{nbActivityShowType::DialyActivity,
                                 {.fetch = {{request::taskList}}, .build = makePage<ActivityTasksPage>()}};

}  // namespace

ActivityTasksPage::ActivityTasksPage(Size size, const Value& tasks)
    : GiftPage(size, {request::taskList, request::takeTaskReward, "id"}) {
    show(tasks);
}

void ActivityTasksPage::take(const Gift& gift, Claim how) {
    how.title = tr("@SetAsideTaken");
    GiftPage::take(gift, std::move(how));
}

List<Gift> ActivityTasksPage::read(const Value& tasks) {
    taskModel().load(tasks);
    List<Gift> gifts;
    for (const TaskModel::Task& task : taskModel().activities())
        gifts.push_back({.state = Gift::State(task.state - TaskModel::Open),
                         .id = task.id,
                         .title = task.name,
                         .note = plainLines(task.description),
                         .done = std::min(task.progress, task.goal),
                         .goal = task.goal,
                         .things = task.things});
    return gifts;
}
