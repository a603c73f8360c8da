/*
 * Works out the silver for "robbing the rich" and holds the popups before and after that fight.
 * Both the calculation and the list of steps read the same table.
 */
#include "game/Dungeon/RobberyPopups.h"

#include "data/ItemStack.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "game/Core/Navigator.h"
#include "game/Dungeon/Dungeons.h"

namespace {

const Table& robberySteps() {
    return table("data_jiefujipin_jiefujipin");
}

}  // namespace

long long robberySilver(long long damage) {
    Json reachedStep;
    // There is no early exit, so the last matching row wins and the rows must be sorted by rising
    // damage.
    for (const Json& step : robberySteps().rows())
        if (step["damage"].toLong() <= damage) reachedStep = step;
    // Below the first step no row has been reached, and the rate of the first row is used. `per`
    // is silver for 1000 points of damage, so 20 means 0.02 for each point.
    const double rate = (reachedStep.isNull() ? robberySteps().rows()[0] : reachedStep)["per"].toDouble() / 1000;
    return (long long)(std::ceil(reachedStep["sumsilver"].toDouble() +
                                 double(damage - reachedStep["damage"].toLong()) * rate));
}

RobberyDungeonPopup::RobberyDungeonPopup() : Popup({.layout = "dungeon/rich_rules"}) {
    const auto fillRow = [](Ui& row, const Json& step) {
        row.setText("damageLabel", step["damage"].toString());
        row.setText("silverLabel", step["silver"].toString());
    };
    const auto all = [] { return List<Json>(robberySteps().rows().begin(), robberySteps().rows().end()); };
    list_.attachTo(ui["listView"],
                   {.records = all, .layout = "dungeon/rich_step", .fillRow = fillRow, .columnCount = 2, .gap = 6});
    onTap("confirmBtn",
          [] { navigator().goToScreen(ScreenId::ActivityDungeonBattleScreen, Json(robTheRichDungeonId)); });
}

RobberyResultPopup::RobberyResultPopup(const Options& options)
    : Popup({.layout = "dungeon/rich_result", .closesOnTapOutside = false}), leaveBattle_(options.leaveBattle) {
    ui.setText("damageLabel", groupedDigits(options.damage));
    ui.setText("silverLabel", groupedDigits(options.silver));
    audio().play("u_shengli");
    // Leaves through `goBack`, which is overridden to call `leaveBattle_` and nothing else. That
    // handler therefore has to take the player off this screen.
    onTap("confirmBtn", [this] { goBack(); }, {.firesOnPress = true});
}
