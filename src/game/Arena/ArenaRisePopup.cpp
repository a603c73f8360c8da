/*
 * Fills the popup for a better arena position from its options and plays an effect and a sound
 * with it.
 */
#include "game/Arena/ArenaRisePopup.h"

#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"

ArenaRisePopup::ArenaRisePopup(const Options& options) : Popup({.layout = "arena/rank_up", .hasGlow = true}) {
    ui.setText("tupo_up01", tr("@Ranking", options.newPosition));
    ui.setText("tupo_up02", tr("@RankRisen", options.positionsGained));
    // The gold and the best position exclude each other: a reward of 50 shows "+50", while 0 shows
    // the best position instead.
    ui.setVisible("rank_gold", options.rewardGoldIfNewBest > 0);
    ui.setText("tupo_gold", fmt::format("+{}", options.rewardGoldIfNewBest));
    ui.setVisible("rank_max", options.rewardGoldIfNewBest <= 0);
    ui.setText("rank_max_ttf", tr("@Ranking", options.bestPositionEver));
    playEffectOnce(*this, *this, "shengji", {.parentAnchor = Point{0.5f, 0.6f}, .zOrder = 2, .scale = 1.3f});
    audio().play("u_shengji");
}
