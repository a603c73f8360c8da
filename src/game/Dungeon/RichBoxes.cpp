#include "game/Dungeon/RichBoxes.h"

#include "data/Reward.h"
#include "data/Tables.h"
#include "engine/Sound.h"
#include "game/Core/Navigator.h"

namespace {

constexpr int robTheRich = 1;

const Table& steps() {
    return table("data_jiefujipin_jiefujipin");
}

}  // namespace

long long silverFor(long long damage) {
    Value reached;  // the highest step
    for (const Value& step : steps().rows())
        if (step["damage"].toLong() <= damage) reached = step;
    const double rate = (reached.isNull() ? steps().one() : reached)["per"].toDouble() / 1000;
    return (long long)(std::ceil(reached["sumsilver"].toDouble() + double(damage - reached["damage"].toLong()) * rate));
}

RichRules::RichRules(Options) : Popup({.layout = "dungeon/rich_rules"}) {
    const auto bind = [](Ui& row, const Value& step) {
        row.text("damageLabel", step["damage"].toString());
        row.text("silverLabel", step["silver"].toString());
    };
    const auto all = [] { return List<Value>(steps().rows().begin(), steps().rows().end()); };
    list_.open(ui["listView"], {.rows = all, .layout = "dungeon/rich_step", .bind = bind, .columns = 2, .gap = 6});
    onTap("confirmBtn", [] { navigator().changeState(GAME_STATE::STATE_HUODONG_BATTLE, Value(robTheRich)); });
}

RichResult::RichResult(const Options& options)
    : Popup({.layout = "dungeon/rich_result", .closesOnShade = false}), leave_(options.leave) {
    ui.text("damageLabel", fmt::format("{}", fmt::group_digits(options.damage)));
    ui.text("silverLabel", fmt::format("{}", fmt::group_digits(options.silver)));
    sound().play("u_shengli");
    onTap("confirmBtn", [this] { back(); }, {.onPress = true});
}
