#include "game/Task/TasksPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/ContestsScene.h"
#include "game/Core/Navigator.h"
#include "game/Gift/ClaimGift.h"
#include "net/requests/Guild.h"
#include "net/requests/Welfare.h"
#include "ui/Badges.h"
#include "ui/PointsChestPopup.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;

// These destinations are no screen numbers.
constexpr int toChat = 2, toBoss = 33, toFeast = 42;
constexpr int noFeast = 1200006;

constexpr long long wan = 10'000;

std::string amount(long long number) {
    return number < wan ? std::to_string(number) : fmt::format("{}{}", number / wan, tr("@Wan"));
}

void bindTask(Ui& row, const PlayerTasks::Task& task) {
    const std::string frame = task.quality ? fmt::format("?tint={}", task.quality) : "";
    row.setPicture("iconSprite", fmt::format("items/icon/{}.png{}", task.icon, frame));
    row.setText("nameLabel", task.name);
    row.setText("descriptionLabel", task.description);
    row.setText("progressLabel", amount(task.progress),
                paletteColor(task.category == PlayerTasks::Road && task.progress >= task.goal ? "good" : "gold"));
    row.setText("goalLabel", "/" + amount(task.goal));
}

void bindDaily(Ui& row, const PlayerTasks::Task& task) {
    bindTask(row, task);
    row.setText("pointsLabel", std::to_string(task.points));
    row.setVisible("goBtn", task.state == PlayerTasks::Open && task.destination);
    row.setVisible("doneSprite", task.state == PlayerTasks::Taken);
}

void bindRoad(Ui& row, const PlayerTasks::Task& task) {
    bindTask(row, task);
    row.get<RewardView>("rewards").setRewards(task.rewards);
    row.setVisible("takeBtn", task.state == PlayerTasks::Done);
}

}  // namespace

TasksPopup::TasksPopup(Options)
    : Popup({.layout = "task/tasks", .panelSize = tallPopupSize(), .closeButtonNames = {"tag_close"}}) {
    dailyList_.attachTo(ui["dailyList"],
                        {.records = [] { return playerTasks().tasksOf(PlayerTasks::Daily); },
                         .layout = "task/daily_row",
                         .fillRow = bindDaily,
                         .onPartTap = {{"goBtn", [this](const PlayerTasks::Task& task) { openTask(task); }}},
                         .emptyText = tr("@NoTasks")});
    roadList_.attachTo(ui["roadList"],
                       {.records = [] { return playerTasks().tasksOf(PlayerTasks::Road); },
                        .layout = "task/road_row",
                        .fillRow = bindRoad,
                        .onPartTap = {{"takeBtn", [this](const PlayerTasks::Task& task) { claimTask(task); }}},
                        .emptyText = tr("@NoTasks")});
    const auto waiting = [] {
        List<int> ids;
        for (const PlayerTasks::Task& task : playerTasks().tasksOf(PlayerTasks::Road))
            if (task.state == PlayerTasks::Done) ids.push_back(task.id);
        return ids;
    };
    const auto claim = [this](int id) {
        const List<PlayerTasks::Task> tasks = playerTasks().tasksOf(PlayerTasks::Road);
        claimTask(*std::ranges::find(tasks, id, &PlayerTasks::Task::id));
    };
    roadRewards_.configure(ui["roadList"], {.claimableIds = waiting, .claimGift = claim});
    for (const PlayerTasks::Chest& chest : playerTasks().chests())
        onTap(fmt::format("chest{}", chest.id), [this, id = chest.id] { showChest(id); });
    tabs({"tab1", "tab2"}, [this](int tab) { showCategory(tab == 0 ? PlayerTasks::Daily : PlayerTasks::Road); });
    showCategory(PlayerTasks::Daily);
    refresh();
}

// The player may have completed a task on another screen.
void TasksPopup::onEnter() {
    Popup::onEnter();
    if (std::exchange(isLeaving_, false)) refetch();
}

void TasksPopup::showCategory(int category) {
    shownCategory_ = category;
    ui.setVisible("dailyPage", category == PlayerTasks::Daily);
    ui.setVisible("roadPage", category == PlayerTasks::Road);
}

void TasksPopup::refetch() {
    const auto keep = [](const Json& reply) { playerTasks().load(reply); };
    fetchWithRetries(
        *this,
        {request::taskList, {{"missionType", 1}}, {.updateModels = keep, .then = [this](const Json&) { refresh(); }}});
}

void TasksPopup::refresh() {
    const bool daily = playerTasks().hasClaimable(PlayerTasks::Daily),
               road = playerTasks().hasClaimable(PlayerTasks::Road);
    setBadge(ui["tab1"], daily);
    setBadge(ui["tab2"], road);
    player().setBadgeCount(Badge::GrowthRoad, int(daily || road));
    dailyList_.refresh();
    roadList_.refresh();
    showChests();
}

void TasksPopup::showChests() {
    ui.setText("pointsLabel", std::to_string(playerTasks().todaysPoints()));
    ui.setText("allPointsLabel", fmt::format("/{}", playerTasks().maxTodaysPoints()));
    const List<PlayerTasks::Chest> chests = playerTasks().chests();
    ui.setShare("pointsBar",
                std::min(1.f, float(playerTasks().todaysPoints()) / float(std::max(chests.back().neededPoints, 1))));
    for (const PlayerTasks::Chest& chest : chests) {
        const std::string name = fmt::format("chest{}", chest.id);
        ui.setPicture(name, chest.state == PlayerTasks::Chest::Taken ? "chest/open" : "chest");
        ui.setText(fmt::format("chestLabel{}", chest.id), tr("@XXScore", chest.neededPoints));
        ui[name].setGreyscale(chest.state == PlayerTasks::Chest::Locked);
        attractAttention(ui[name], chest.state == PlayerTasks::Chest::Waiting);
    }
}

void TasksPopup::showChest(int chestId) {
    const List<PlayerTasks::Chest> chests = playerTasks().chests();
    const auto chest = std::ranges::find(chests, chestId, &PlayerTasks::Chest::id);
    const auto take = [this, things = chest->rewards, chestId] {
        claimGift(*this, request::takeDailyTaskGift, {{"id", chestId}},
                  {.items = things,
                   .onTaken = [chestId](const Json&) { playerTasks().markChestClaimed(chestId); },
                   .onBeforeRewards = [this](const Json&) { refresh(); },
                   .refetch = [this] { refetch(); }});
    };
    open<PointsChestPopup>({.title = tr("@GrowUpScore"),
                            .neededPoints = chest->neededPoints,
                            .ownedPoints = playerTasks().todaysPoints(),
                            .isTaken = chest->state == PlayerTasks::Chest::Taken,
                            .items = chest->rewards,
                            .onTake = take});
}

void TasksPopup::claimTask(const PlayerTasks::Task& task) {
    ClaimOptions how{
        .items = task.rewards,
        .onTaken = [id = task.id](const Json& reply) { playerTasks().markClaimed(id, reply["acceptMissions"]); },
        .onBeforeRewards = [this](const Json&) { refresh(); },
        .refetch = [this] { refetch(); }};
    roadRewards_.addClaim(how, task.id);
    claimGift(*this, request::takeTaskReward, {{"id", task.id}}, std::move(how));
}

void TasksPopup::openTask(const PlayerTasks::Task& task) {
    isLeaving_ = true;
    switch (task.destination) {
        case toChat:
            close();
            return navigator().open(PopupId::Chat);
        case toBoss:
            return navigator().goToScreen(WorldBossWaitingScreen);
        case toFeast:
            return visitFeast();
        default:
            return navigator().goToScreen(ScreenId(task.destination), task.destinationPage);
    }
}

void TasksPopup::visitFeast() {
    const auto then = [](const Json&) { navigator().goToScreen(GuildScreen); };
    const auto failed = [](const RequestError& refusal) {
        const bool closed = refusal.kind == RequestError::Rejected && refusal.errorCode == 0;
        showToast(closed ? errorText(noFeast) : refusal.message);
    };
    send(request::signInAtGuild, {}, {.then = then, .onFailure = failed, .showsOwnErrors = true});
}

void registerTasks(Navigator& navigator) {
    navigator.add(PopupId::DailyTasks, {.build = [](const Json&, const List<Json>& replies) {
                      playerTasks().load(replies[0]);
                      return std::make_unique<TasksPopup>(TasksPopup::Options());
                  }});
}
