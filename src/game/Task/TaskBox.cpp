/*
 * Shows daily tasks and the road of growth on two tabs, claims their rewards, opens the chests for
 * points and leads to the places where tasks are done. What is shown comes from `taskModel()`: a
 * claim changes the model first, and `refresh` then redraws lists, badges and chests from it. If
 * the outcome of a claim is doubtful, `renew` fetches the list again instead. `go` notes in
 * `left_` that the player went away, and `onEnter` uses that to fetch fresh progress on the
 * return.
 */
#include "game/Task/TaskBox.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/ChallengesScene.h"
#include "game/Core/Navigator.h"
#include "game/Gift/Claim.h"
#include "net/requests/Guild.h"
#include "net/requests/Welfare.h"
#include "ui/Badges.h"
#include "ui/PointsBox.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {

using enum GAME_STATE;

// Tasks that lead elsewhere than to the screen of that number.
constexpr int toChat = 2, toBoss = 33, toFeast = 42;
constexpr int noFeast = 1200006;

constexpr long long wan = 10'000;

// Numbers below 10,000 are written in full. Above that, the division drops the rest, so 12,345 and
// 19,999 both become 1 with the unit behind it.
std::string amount(long long number) {
    return number < wan ? std::to_string(number) : fmt::format("{}{}", number / wan, tr("@Wan"));
}

void bindTask(Ui& row, const TaskModel::Task& task) {
    // A quality of 0 means no tint. A quality of 3 adds "?tint=3" to the name of the icon.
    const std::string frame = task.quality ? fmt::format("?tint={}", task.quality) : "";
    row.picture("iconSprite", fmt::format("items/icon/{}.png{}", task.icon, frame));
    row.text("nameLabel", task.name);
    row.text("descriptionLabel", task.description);
    row.text("progressLabel", amount(task.progress),
             palette(task.category == TaskModel::Road && task.progress >= task.goal ? "good" : "gold"));
    row.text("goalLabel", "/" + amount(task.goal));
}

void bindDaily(Ui& row, const TaskModel::Task& task) {
    bindTask(row, task);
    row.text("pointsLabel", std::to_string(task.points));
    // The button needs an open task and a destination, as 0 stands for a task that leads nowhere.
    row.show("goBtn", task.state == TaskModel::Open && task.leadsTo);
    row.show("doneSprite", task.state == TaskModel::Taken);
}

void bindRoad(Ui& row, const TaskModel::Task& task) {
    bindTask(row, task);
    row.get<RewardView>("rewards").set(task.things);
    row.show("takeBtn", task.state == TaskModel::Done);
}

}  // namespace

TaskBox::TaskBox(Options) : Popup({.layout = "task/tasks", .size = tallPopup(), .closers = {"tag_close"}}) {
    // The rows are passed as a function, not as a list, so that `refresh` can read the current
    // state of the model.
    daily_.open(ui["dailyList"], {.rows = [] { return taskModel().list(TaskModel::Daily); },
                                  .layout = "task/daily_row",
                                  .bind = bindDaily,
                                  .touch = {{"goBtn", [this](const TaskModel::Task& task) { go(task); }}},
                                  .empty = tr("@NoTasks")});
    road_.open(ui["roadList"], {.rows = [] { return taskModel().list(TaskModel::Road); },
                                .layout = "task/road_row",
                                .bind = bindRoad,
                                .touch = {{"takeBtn", [this](const TaskModel::Task& task) { take(task); }}},
                                .empty = tr("@NoTasks")});
    const auto waiting = [] {
        List<int> ids;
        for (const TaskModel::Task& task : taskModel().list(TaskModel::Road))
            if (task.state == TaskModel::Done) ids.push_back(task.id);
        return ids;
    };
    // Only the id is passed around, and the task is looked up when it is claimed. `tasks` has to
    // be a named local, because `take` receives a reference into it.
    const auto claim = [this](int id) {
        const List<TaskModel::Task> tasks = taskModel().list(TaskModel::Road);
        take(*std::ranges::find(tasks, id, &TaskModel::Task::id));
    };
    rewards_.open(ui["roadList"], {.waiting = waiting, .claim = claim});
    for (const TaskModel::Chest& chest : taskModel().chests())
        onTap(fmt::format("chest{}", chest.id), [this, id = chest.id] { openChest(id); });
    tabs({"tab1", "tab2"}, [this](int tab) { showCategory(tab == 0 ? TaskModel::Daily : TaskModel::Road); });
    showCategory(TaskModel::Daily);
    refresh();
}

// Whoever went to do a task finds it ticked when he is back.
void TaskBox::onEnter() {
    Popup::onEnter();
    // The flag is cleared as it is read, so one departure causes one reload. On first entry it is
    // not set, and the model was already loaded when the box was built.
    if (std::exchange(left_, false)) renew();
}

void TaskBox::showCategory(int category) {
    category_ = category;
    ui.show("dailyPage", category == TaskModel::Daily);
    ui.show("roadPage", category == TaskModel::Road);
}

void TaskBox::renew() {
    // `keep` touches only the model and captures nothing of this box, while `then` redraws the box
    // and needs it.
    const auto keep = [](const Value& reply) { taskModel().load(reply); };
    fetch(*this,
          {request::taskList, {{"missionType", 1}}, {.keep = keep, .then = [this](const Value&) { refresh(); }}});
}

void TaskBox::refresh() {
    const bool daily = taskModel().calls(TaskModel::Daily), road = taskModel().calls(TaskModel::Road);
    setBadge(ui["tab1"], daily);
    setBadge(ui["tab2"], road);
    // The player's badge covers both tabs, so it goes out when neither has a reward left to claim.
    player().setBadge(Badge::GrowthRoad, int(daily || road));
    daily_.refresh();
    road_.refresh();
    showChests();
}

void TaskBox::showChests() {
    ui.text("pointsLabel", std::to_string(taskModel().points()));
    ui.text("allPointsLabel", fmt::format("/{}", taskModel().allPoints()));
    const List<TaskModel::Chest> chests = taskModel().chests();
    // The last chest sets the length of the bar: if it needs 120, then 60 points fill half, and
    // 150 are cut off at the full length. This expects the table to end with the highest chest.
    // The lower limit of 1 prevents a division by zero.
    ui.share("pointsBar", std::min(1.f, float(taskModel().points()) / float(std::max(chests.back().points, 1))));
    for (const TaskModel::Chest& chest : chests) {
        const std::string name = fmt::format("chest{}", chest.id);
        ui.picture(name, chest.state == TaskModel::Chest::Taken ? "chest/open" : "chest");
        ui.text(fmt::format("chestLabel{}", chest.id), tr("@XXScore", chest.points));
        ui[name].setGrey(chest.state == TaskModel::Chest::Locked);
        beckon(ui[name], chest.state == TaskModel::Chest::Waiting);
    }
}

void TaskBox::openChest(int id) {
    const List<TaskModel::Chest> chests = taskModel().chests();
    const auto chest = std::ranges::find(chests, id, &TaskModel::Chest::id);
    // The rewards and the id are copied into the handler, because the player claims later, when
    // the local `chests` is gone.
    const auto take = [this, things = chest->things, id] {
        claim(*this, request::takeDailyTaskGift, {{"id", id}},
              {.things = things,
               .taken = [id](const Value&) { taskModel().takeChest(id); },
               .show = [this](const Value&) { refresh(); },
               .doubtful = [this] { renew(); }});
    };
    open<PointsBox>({.title = tr("@GrowUpScore"),
                     .needed = chest->points,
                     .points = taskModel().points(),
                     .taken = chest->state == TaskModel::Chest::Taken,
                     .things = chest->things,
                     .take = take});
}

void TaskBox::take(const TaskModel::Task& task) {
    // The handlers hold the id by value, as `task` may refer to a list that no longer exists when
    // the reply comes. The reply also brings the tasks that take the place of the claimed one.
    Claim how{.things = task.things,
              .taken = [id = task.id](const Value& reply) { taskModel().take(id, reply["acceptMissions"]); },
              .show = [this](const Value&) { refresh(); },
              .doubtful = [this] { renew(); }};
    // `join` has to come first, since the next line moves `how` away.
    rewards_.join(how, task.id);
    claim(*this, request::takeTaskReward, {{"id", task.id}}, std::move(how));
}

void TaskBox::go(const TaskModel::Task& task) {
    // This is set before navigating, so that it is in place when the box is entered again.
    left_ = true;
    switch (task.leadsTo) {
        case toChat:
            close();
            return navigator().open(RewardLayerMgrType::chat);
        case toBoss:
            return navigator().changeState(STATE_WORLD_BOSS_NORMAL);
        case toFeast:
            return visitFeast();
        default:
            // Other codes are used directly as the number of a state, with the task's page as its
            // argument.
            return navigator().changeState(GAME_STATE(task.leadsTo), task.page);
    }
}

// The guild is opened only after the sign-in has succeeded. A refusal with code 0 is shown with
// the text for `noFeast`, and other failures with the text they bring.
void TaskBox::visitFeast() {
    const auto then = [](const Value&) { navigator().changeState(STATE_GUILD); };
    const auto failed = [](const Refusal& refusal) {
        const bool closed = refusal.why == Refusal::Refused && refusal.code == 0;
        toast(closed ? errorText(noFeast) : refusal.text);
    };
    send(request::guildSignIn, {}, {.then = then, .failed = failed, .ownWords = true});
}

// The first reply is loaded before the box is created, because its constructor already reads tasks
// and chests from the model.
void addTasks(Navigator& navigator) {
    navigator.add(RewardLayerMgrType::dailyTask, {.build = [](const Value&, const List<Value>& replies) {
                      taskModel().load(replies[0]);
                      return std::make_unique<TaskBox>(TaskBox::Options());
                  }});
}
