#include "game/Payback/ActivityTasksPage.h"

#include "data/Texts.h"
#include "game/Task/TaskModel.h"
#include "net/requests/Welfare.h"

namespace {

std::string plainLines(std::string text) {
    std::erase(text, '\r');
    return text;
}

}  // namespace

ActivityTasksPage::ActivityTasksPage(Size size, const Value& tasks) : Page(size, "payback/tasks") {
    const auto take = [this](const Gift& gift, Claim how) {
        how.title = tr("@SetAsideTaken");
        claim(*this, request::takeTaskReward, {{"id", gift.id}}, std::move(how));
    };
    gifts_.open(ui["listView"], {.take = take, .renew = [this] { renew(); }});
    show(tasks);
}

void ActivityTasksPage::renew() {
    fetch(*this, request::taskList, {}, [this](const Value& reply) { show(reply); });
}

void ActivityTasksPage::show(const Value& reply) {
    taskModel().load(reply);
    std::vector<Gift> gifts;
    for (const TaskModel::Task& task : taskModel().activities())
        gifts.push_back({.state = Gift::State(task.state - TaskModel::Open),
                         .id = task.id,
                         .title = task.name,
                         .note = plainLines(task.description),
                         .done = std::min(task.progress, task.goal),
                         .goal = task.goal,
                         .things = task.things});
    gifts_.set(std::move(gifts));
}
