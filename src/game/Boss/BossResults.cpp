#include "game/Boss/BossResults.h"

#include "data/Texts.h"
#include "ui/RewardView.h"

void showInMiddle(RewardView& view, const List<Reward>& things) {
    constexpr float each = 104;
    const float spare = view.size().width - each * float(things.size());
    if (spare > 0) view.setX(view.position().x + spare / 2);
    view.setVisible(!things.empty());
    view.set(things);
}

BlowBox::BlowBox(const Options& options)
    : Popup({.layout = "boss/blow", .closesOnShade = false}), leave_(options.leave) {
    ui.text("hurt_lbl", std::to_string(options.damage));
    showInMiddle(ui.get<RewardView>("rewards"), options.gains);
    ui.text("outcomeLabel", options.outcome);
    ui.show("triesRow", !options.triesLeft.isNull());
    ui.text("leftTime", options.triesLeft.toString());
    onTap("confirmBtn", [this] { back(); });
}

BossEndBox::BossEndBox(const Options& options)
    : Popup({.layout = "boss/end", .closesOnShade = false}), leave_(options.leave) {
    ui.text("state_lbl", options.killer.empty() ? tr(options.escaped) : options.killer + tr(options.killed));
    ui.text("attack_lbl", std::to_string(options.damage));
    ui.text("rank_lbl", options.rank > 0 ? tr("@DI") + std::to_string(options.rank) + tr("@ming") : tr("@NotHave"));
    showInMiddle(ui.get<RewardView>("rewards"), options.gains);
    onTap("confirmBtn", [this] { back(); });
}
