/*
 * Builds the popup from the shared model playerTasks() and sends the player's claims to the
 * server. Nothing of the tasks is stored in the popup: the lists and chests read the model again
 * on each refresh(). A claim first changes the model from the reply and then redraws, while a
 * failed one loads the whole list anew through refetch(). Leaving for a task sets a flag, and the
 * return to the popup turns it into one refetch. The model must be loaded before the popup is
 * constructed, which registerTasks() sees to.
 */
#include "game/Task/TasksPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Gift/ClaimGift.h"
#include "net/requests/Guild.h"
#include "net/requests/Welfare.h"
#include "ui/Badges.h"
#include "ui/PointsChestPopup.h"
#include "ui/PopupSize.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;

// These destinations are no screen numbers.
constexpr int chatDestination = 2, worldBossDestination = 33, guildFeastDestination = 42;
// Serves only to look up a text, for a refusal that arrives with the code 0.
constexpr int noFeastError = 1200006;

constexpr long long tenThousand = 10'000;

// Integer division cuts the rest off instead of rounding: 9999 is written in full, while 25999
// becomes 2 followed by the unit.
std::string amountText(long long number) {
    return number < tenThousand ? std::to_string(number) : fmt::format("{}{}", number / tenThousand, tr("@Wan"));
}

void fillCommonParts(Ui& row, const PlayerTasks::Task& task) {
    // Quality 0 means no tint, so the picture is then requested without the parameter.
    const std::string frame = task.quality ? fmt::format("?tint={}", task.quality) : "";
    row.setPicture("iconSprite", fmt::format("items/icon/{}.png{}", task.iconFileStem, frame));
    row.setText("nameLabel", task.name);
    row.setText("descriptionLabel", task.description);
    // Only a road task that has reached its goal turns to the "good" colour. A daily task stays
    // gold even when it is complete.
    row.setText("progressLabel", amountText(task.progress),
                paletteColor(task.category == PlayerTasks::GrowthRoad && task.progress >= task.goal ? "good" : "gold"));
    row.setText("goalLabel", "/" + amountText(task.goal));
}

void fillDailyRow(Ui& row, const PlayerTasks::Task& task) {
    fillCommonParts(row, task);
    row.setText("pointsLabel", std::to_string(task.points));
    // The button needs an open task and a destination other than 0, so goToTask() is not offered
    // for tasks that lead nowhere. A task whose reward is claimable shows neither the button nor
    // the done mark.
    row.setVisible("goBtn", task.state == PlayerTasks::Open && task.destinationCode);
    row.setVisible("doneSprite", task.state == PlayerTasks::Claimed);
}

void fillRoadRow(Ui& row, const PlayerTasks::Task& task) {
    fillCommonParts(row, task);
    row.get<RewardsView>("rewards").setRewards(task.rewards);
    row.setVisible("takeBtn", task.state == PlayerTasks::RewardClaimable);
}

}  // namespace

TasksPopup::TasksPopup()
    : Popup({.layout = "task/tasks", .panelSize = {0, tallPopupHeight()}, .closeButtonNames = {"tag_close"}}) {
    // The records are given as a function and not as a list, so that dailyList_.refresh() picks up
    // whatever the model holds by then. The same goes for the road list.
    dailyList_.attachTo(ui["dailyList"],
                        {.records = [] { return playerTasks().shownTasksOf(PlayerTasks::Daily); },
                         .layout = "task/daily_row",
                         .fillRow = fillDailyRow,
                         .onPartTap = {{"goBtn", [this](const PlayerTasks::Task& task) { goToTask(task); }}},
                         .emptyText = tr("@NoTasks")});
    roadList_.attachTo(ui["roadList"],
                       {.records = [] { return playerTasks().shownTasksOf(PlayerTasks::GrowthRoad); },
                        .layout = "task/road_row",
                        .fillRow = fillRoadRow,
                        .onPartTap = {{"takeBtn", [this](const PlayerTasks::Task& task) { claimTaskReward(task); }}},
                        .emptyText = tr("@NoTasks")});
    // Reads the model at the time of the call, so tasks that arrived with an earlier claim are
    // included as soon as they are claimable.
    const auto idsClaimableWithoutChoice = [] {
        List<int> ids;
        for (const PlayerTasks::Task& task : playerTasks().shownTasksOf(PlayerTasks::GrowthRoad))
            if (task.state == PlayerTasks::RewardClaimable) ids.push_back(task.id);
        return ids;
    };
    // Turns an id back into its task, because claimTaskReward() needs the rewards as well. Claims
    // from the series thus take the same path as a tap on takeBtn.
    const auto claimById = [this](int id) {
        const List<PlayerTasks::Task> tasks = playerTasks().shownTasksOf(PlayerTasks::GrowthRoad);
        claimTaskReward(*std::ranges::find(tasks, id, &PlayerTasks::Task::id));
    };
    roadClaimSeries_.configure(ui["roadList"],
                               {.idsClaimableWithoutChoice = idsClaimableWithoutChoice, .claimGift = claimById});
    // The handler keeps only the id, not the chest, whose state may change while the popup is
    // open. The id also names the widget: chest 3 is tapped at "chest3".
    for (const PlayerTasks::Chest& chest : playerTasks().chests())
        onTap(fmt::format("chest{}", chest.id), [this, id = chest.id] { openChestPopup(id); });
    setUpTabs({"tab1", "tab2"},
              [this](int tab) { showCategory(tab == 0 ? PlayerTasks::Daily : PlayerTasks::GrowthRoad); });
    // This only chooses the visible page; refresh() then fills both pages, the hidden one
    // included.
    showCategory(PlayerTasks::Daily);
    refresh();
}

// The player may have completed a task on another screen.
void TasksPopup::onEnterActiveScene() {
    Popup::onEnterActiveScene();
    // The exchange reads the flag and clears it in one step, so one departure causes one refetch
    // and other entries into the scene cause none.
    if (std::exchange(hasLeftForTask_, false)) refetch();
}

// Switching tabs needs no redraw, since refresh() keeps both lists up to date.
void TasksPopup::showCategory(int category) {
    ui.setVisible("dailyPage", category == PlayerTasks::Daily);
    ui.setVisible("roadPage", category == PlayerTasks::GrowthRoad);
}

void TasksPopup::refetch() {
    // load() replaces missions, points and claimed chests together, so changes made locally after
    // a claim give way to what the server reports.
    const auto updateModels = [](const Json& reply) { playerTasks().load(reply); };
    fetchUntilSuccessful(*this, {request::taskList,
                                 {{"missionType", 1}},
                                 {.updateModels = updateModels, .then = [this](const Json&) { refresh(); }}});
}

void TasksPopup::refresh() {
    const bool isDailyClaimable = playerTasks().hasClaimableReward(PlayerTasks::Daily),
               isRoadClaimable = playerTasks().hasClaimableReward(PlayerTasks::GrowthRoad);
    setBadge(ui["tab1"], isDailyClaimable);
    setBadge(ui["tab2"], isRoadClaimable);
    // The count is 1 whether one tab or both have something to claim, and 0 otherwise. It belongs
    // to the player and not to this popup, so it must be set again after each change of the model.
    player().setBadgeCount(Badge::GrowthRoad, int(isDailyClaimable || isRoadClaimable));
    dailyList_.refresh();
    roadList_.refresh();
    showChests();
}

void TasksPopup::showChests() {
    ui.setText("pointsLabel", std::to_string(playerTasks().todaysPoints()));
    ui.setText("allPointsLabel", fmt::format("/{}", playerTasks().maxTodaysPoints()));
    const List<PlayerTasks::Chest> chests = playerTasks().chests();
    // The bar is full at the points of the last chest, not at the day's maximum: 90 points with a
    // last chest at 120 give 0.75, and 150 points are capped at 1. The inner std::max prevents a
    // division by zero.
    ui.setShare("pointsBar",
                std::min(1.f, float(playerTasks().todaysPoints()) / float(std::max(chests.back().neededPoints, 1))));
    for (const PlayerTasks::Chest& chest : chests) {
        const std::string name = fmt::format("chest{}", chest.id);
        // The three states look different: a locked chest is closed and grey, a claimable one
        // closed and highlighted, a claimed one open.
        ui.setPicture(name, chest.state == PlayerTasks::Chest::State::Claimed ? "chest/open" : "chest");
        ui.setText(fmt::format("chestLabel{}", chest.id), tr("@XXScore", chest.neededPoints));
        ui[name].setGreyscale(chest.state == PlayerTasks::Chest::State::Locked);
        attractAttention(ui[name], chest.state == PlayerTasks::Chest::State::Claimable);
    }
}

// Looks the chest up again at the tap, so the popup shows its present state and the present
// points.
void TasksPopup::openChestPopup(int chestId) {
    const List<PlayerTasks::Chest> chests = playerTasks().chests();
    const auto chest = std::ranges::find(chests, chestId, &PlayerTasks::Chest::id);
    // The rewards are copied into the closure because `chests` is gone by the time the player
    // claims.
    const auto claim = [this, rewards = chest->rewards, chestId] {
        claimGift(*this, request::claimDailyTaskGift, {{"id", chestId}},
                  {.items = rewards,
                   .updateModels = [chestId](const Json&) { playerTasks().markChestClaimed(chestId); },
                   .onBeforeRewards = [this](const Json&) { refresh(); },
                   .refetchAfterFailure = [this] { refetch(); }});
    };
    open<PointsChestPopup>({.title = tr("@GrowUpScore"),
                            .neededPoints = chest->neededPoints,
                            .ownedPoints = playerTasks().todaysPoints(),
                            .isClaimed = chest->state == PlayerTasks::Chest::State::Claimed,
                            .items = chest->rewards,
                            .onClaim = claim});
}

// Shared by the row's button and the claim series. The reply brings the tasks that follow the
// claimed one, and the model swaps them in before refresh() draws the lists.
void TasksPopup::claimTaskReward(const PlayerTasks::Task& task) {
    ClaimOptions claimOptions{
        .items = task.rewards,
        .updateModels =
            [id = task.id](const Json& reply) { playerTasks().replaceClaimedTask(id, reply["acceptMissions"]); },
        .onBeforeRewards = [this](const Json&) { refresh(); },
        .refetchAfterFailure = [this] { refetch(); }};
    // This must come before the next line, which moves the options away. The series gets to adapt
    // them for the claim of this id.
    roadClaimSeries_.prepareClaim(claimOptions, task.id);
    claimGift(*this, request::claimTaskReward, {{"id", task.id}}, std::move(claimOptions));
}

void TasksPopup::goToTask(const PlayerTasks::Task& task) {
    // Set ahead of the switch, so that it holds for each way out of it.
    hasLeftForTask_ = true;
    switch (task.destinationCode) {
        case chatDestination:
            // Nothing after close() uses this popup; the chat is opened through the navigator
            // alone.
            close();
            return navigator().open(PopupId::Chat);
        case worldBossDestination:
            return navigator().goToScreen(WorldBossWaitingScreen);
        case guildFeastDestination:
            return signInAtFeastAndOpenGuild();
        // Other codes are taken as screen numbers, which is why the three special ones have to be
        // caught above.
        default:
            return navigator().goToScreen(ScreenId(task.destinationCode), task.destinationPage);
    }
}

// The guild screen opens only once the server has accepted the sign-in. After a refusal the player
// stays here and sees a message.
void TasksPopup::signInAtFeastAndOpenGuild() {
    const auto then = [](const Json&) { navigator().goToScreen(GuildScreen); };
    const auto onFailure = [](const RequestError& refusal) {
        // A rejection with code 0 is taken to mean that there is no feast, and gets the text of
        // noFeastError. Other failures show their own message.
        const bool isClosed = refusal.kind == RequestError::Rejected && refusal.errorCode == 0;
        showToast(isClosed ? errorText(noFeastError) : refusal.message);
    };
    send(request::signInAtGuild, {}, {.then = then, .onFailure = onFailure, .callerShowsErrors = true});
}

void registerTasks(Navigator& navigator) {
    const auto fetch = [](const Json&) { return List<Request>{{request::taskList, {{"missionType", 1}}}}; };
    const auto build = [](const Json&, const List<Json>& replies) {
        // Loading comes first because the constructor already reads the model, to attach the chest
        // handlers and to draw. replies[0] answers the single request listed in `fetch`.
        playerTasks().load(replies[0]);
        return std::make_unique<TasksPopup>();
    };
    navigator.add(PopupId::DailyTasks, {.requests = fetch, .build = build});
}
