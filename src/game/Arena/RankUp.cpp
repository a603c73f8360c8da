/*
 * Fills the popup about a better place in the arena and plays its effect and sound.
 */
#include "game/Arena/RankUp.h"

#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Sound.h"

RankUp::RankUp(const Options& options) : Popup({.layout = "arena/rank_up", .shines = true}) {
    ui.text("tupo_up01", tr("@Ranking", options.rank));
    ui.text("tupo_up02", tr("@RankRisen", options.risen));
    // Either the gold or the best place is visible: 50 shows "+50", 0 shows the best place.
    ui.show("rank_gold", options.gold > 0);
    ui.text("tupo_gold", fmt::format("+{}", options.gold));
    ui.show("rank_max", options.gold <= 0);
    ui.text("rank_max_ttf", tr("@Ranking", options.best));
    showEffect(*this, *this, "shengji", {.from = Point{0.5f, 0.6f}, .z = 2, .scale = 1.3f});
    sound().play("u_shengji");
}
