#include "game/Boss/BossResults.h"

#include "data/Texts.h"
#include "ui/RewardView.h"

void setCenteredRewards(RewardView& view, const List<ItemStack>& items) {
    constexpr float each = 104;
    const float spare = view.size().width - each * float(items.size());
    if (spare > 0) view.setX(view.position().x + spare / 2);
    view.setVisible(!items.empty());
    view.setRewards(items);
}

BossAttackResultPopup::BossAttackResultPopup(const Options& options)
    : Popup({.layout = "boss/blow", .closesOnTapOutside = false}), leaveBattle_(options.leaveBattle) {
    ui.setText("hurt_lbl", std::to_string(options.damage));
    setCenteredRewards(ui.get<RewardView>("rewards"), options.gains);
    ui.setText("outcomeLabel", options.bossStateText);
    ui.setVisible("triesRow", !options.remainingTries.isNull());
    ui.setText("leftTime", options.remainingTries.toString());
    onTap("confirmBtn", [this] { goBack(); });
}

BossFightEndPopup::BossFightEndPopup(const Options& options)
    : Popup({.layout = "boss/end", .closesOnTapOutside = false}), leaveScreen_(options.leaveScreen) {
    ui.setText("state_lbl", options.killerName.empty() ? tr(options.survivedTextKey)
                                                       : options.killerName + tr(options.killerSuffixTextKey));
    ui.setText("attack_lbl", std::to_string(options.ownDamage));
    ui.setText("rank_lbl", options.ownPosition > 0 ? tr("@DI") + std::to_string(options.ownPosition) + tr("@ming")
                                                   : tr("@NotHave"));
    setCenteredRewards(ui.get<RewardView>("rewards"), options.gains);
    onTap("confirmBtn", [this] { goBack(); });
}
