/*
 * Fills the two popups that follow a boss fight, one for a single attack and one for the end of
 * the whole fight. In both, the confirm button calls goBack, which hands over to the handler given
 * by the opener, so leaving is the opener's decision.
 */
#include "game/Boss/BossResults.h"

#include "data/Texts.h"
#include "ui/RewardsView.h"

namespace {

void showGains(Ui& ui, const List<ItemStack>& gains) {
    ui.setVisible("rewards", !gains.empty());
    ui.get<RewardsView>("rewards").setRewards(gains);
}

}  // namespace

BossAttackResultPopup::BossAttackResultPopup(const Options& options)
    : Popup({.layout = "boss/blow", .closesOnTapOutside = false}), leaveBattle_(options.leaveBattle) {
    ui.setText("hurt_lbl", std::to_string(options.damage));
    showGains(ui, options.gains);
    ui.setText("outcomeLabel", options.bossStateText);
    // A remaining 0 is still shown; only null hides the row.
    ui.setVisible("triesRow", !options.remainingTries.isNull());
    ui.setText("leftTime", options.remainingTries.toString());
    onTap("confirmBtn", [this] { goBack(); });
}

BossFightEndPopup::BossFightEndPopup(const Options& options)
    : Popup({.layout = "boss/end", .closesOnTapOutside = false}), leaveScreen_(options.leaveScreen) {
    // An empty killer name selects the survival text, so the suffix key matters only when somebody
    // has killed the boss.
    ui.setText("state_lbl", options.killerName.empty() ? tr(options.survivedTextKey)
                                                       : options.killerName + tr(options.killerSuffixTextKey));
    ui.setText("attack_lbl", std::to_string(options.ownDamage));
    ui.setText("rank_lbl", options.ownPosition > 0 ? tr("@DI") + std::to_string(options.ownPosition) + tr("@ming")
                                                   : tr("@NotHave"));
    showGains(ui, options.gains);
    onTap("confirmBtn", [this] { goBack(); });
}
