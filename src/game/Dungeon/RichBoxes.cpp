/*
 * Turns damage into silver by the steps of a table, lists these steps before the fight and shows
 * the outcome after it.
 */
#include "game/Dungeon/RichBoxes.h"

#include "data/ItemStack.h"
#include "data/Tables.h"
#include "engine/AudioPlayer.h"
#include "game/Core/Navigator.h"

namespace {

constexpr int robTheRich = 1;

const Table& steps() {
    return table("data_jiefujipin_jiefujipin");
}

}  // namespace

long long robberySilver(long long damage) {
    Json reached;
    // Keeps the last row that fits, so the rows must be sorted by rising damage.
    for (const Json& step : steps().rows())
        if (step["damage"].toLong() <= damage) reached = step;
    const double rate = (reached.isNull() ? steps().onlyRow() : reached)["per"].toDouble() / 1000;
    // Adds the damage beyond the step at the step's rate and rounds up. For a step with damage
    // 1000, `sumsilver` 500 and `per` 20, a damage of 1525 gives 500 + 525 * 0.02 = 510.5, so 511.
    return (long long)(std::ceil(reached["sumsilver"].toDouble() + double(damage - reached["damage"].toLong()) * rate));
}

RobberyRulesPopup::RobberyRulesPopup(Options) : Popup({.layout = "dungeon/rich_rules"}) {
    const auto bind = [](Ui& row, const Json& step) {
        row.setText("damageLabel", step["damage"].toString());
        row.setText("silverLabel", step["silver"].toString());
    };
    const auto all = [] { return List<Json>(steps().rows().begin(), steps().rows().end()); };
    list_.attachTo(ui["listView"],
                   {.records = all, .layout = "dungeon/rich_step", .fillRow = bind, .columnCount = 2, .gap = 6});
    onTap("confirmBtn", [] { navigator().goToScreen(ScreenId::ActivityDungeonBattleScreen, Json(robTheRich)); });
}

RobberyResultPopup::RobberyResultPopup(const Options& options)
    : Popup({.layout = "dungeon/rich_result", .closesOnTapBeside = false}), onLeave_(options.onLeave) {
    ui.setText("damageLabel", fmt::format("{}", fmt::group_digits(options.damage)));
    ui.setText("silverLabel", fmt::format("{}", fmt::group_digits(options.silver)));
    audio().play("u_shengli");
    // The button takes the same way out as `goBack`, which does nothing but call `onLeave_`, so
    // closing the popup is up to that handler.
    onTap("confirmBtn", [this] { goBack(); }, {.firesOnPress = true});
}
