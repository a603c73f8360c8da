/*
 * Adds the gains of new levels to the player's energy and gold, shows them in a popup and passes
 * the opened features on when it closes. `showNewLevel` does this for both entry points.
 * `addLevelUpGainsAndCelebrate` announces the features right after the popup, whereas
 * `BattleLevelUp` stores them in `addGainsAndCelebrate` and announces them in
 * `announceFeaturesThen`, so the two have to be called in that order.
 */
#include "game/Player/LevelUpPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/PendingCalls.h"
#include "game/Core/Platform.h"
#include "game/Player/NewFeaturePopup.h"

namespace {

struct Milestone {
    int level, eventId;
};
// If the player gains several levels at once, only the first milestone is reported.
constexpr Milestone milestones[] = {{6, 4}, {10, 7}};

void reportLevelUp(int levelBefore, int level) {
    platform().reportPlayerEvent(Platform::PlayerEvent::LevelUp);
    // Both bounds matter: a rise from 9 to 10 gives event 7, while one from 10 to 11 gives none,
    // since 10 is no longer below the milestone.
    const auto reachedMilestone = std::ranges::find_if(milestones, [=](const Milestone& milestone) {
        return levelBefore < milestone.level && level >= milestone.level;
    });
    if (reachedMilestone != std::end(milestones)) platform().reportStatisticsEvent(reachedMilestone->eventId);
}

}  // namespace

LevelUpPopup::LevelUpPopup(const Options& options) : Popup({.layout = "shengji/level_up", .hasGlow = true}) {
    const auto& [levelBefore, level, energyBefore, gains] = options;
    ui.setText("beforeLabel", levelText(levelBefore));
    ui.setText("levelLabel", levelText(level));
    ui.setText("energyBeforeLabel", std::to_string(energyBefore));
    ui.setText("energyLabel", std::to_string(energyBefore + gains.energy));
    ui.setText("energyGainLabel", fmt::format("+{}", gains.energy));
    // This is a total and not an increase, so it has no plus sign.
    ui.setText("placesLabel", std::to_string(gains.totalLineUpSlots));
    ui.setText("goldGainLabel", fmt::format("+{}", gains.gold));
    ui.setVisible("energyRow", gains.energy > 0);
    ui.setVisible("goldRow", gains.gold > 0);

    onTap("confirmBtn", [this] { close(); });
    nameForGuide("juqingzhandoujieshu_btn_quedinganniu", "confirmBtn");
    playEffectOnce(*this, *this, "shengji", {.parentAnchor = Point{0.5f, 0.62f}, .zOrder = 2, .scale = 1.3f});
    audio().play("u_shengji");
}

namespace {

// Celebrates the new level and passes the features that it opens to `next`.
void showNewLevel(std::function<void(List<Feature>)> next) {
    const int levelBefore = player().announcedLevel(), level = player().level(), energy = player().energy().current;
    // Two ranges are needed, because the player's figures may already include gains of levels that
    // haven't been celebrated. The popup tells `gains`, while `addedGains` is what still has to be
    // added.
    const LevelUpGains gains = levelUpGains(levelBefore, level),
                       addedGains = levelUpGains(player().gainsIncludedUpToLevel(), level);
    player().markLevelAnnouncedAndGainsIncluded();
    if (level <= levelBefore) return next({});
    player().updateStats({.energy = energy + addedGains.energy});
    player().updateMoney({.gold = player().gold() + addedGains.gold});
    reportLevelUp(levelBefore, level);
    // The player's own figure is one of the heroes.
    player().heroes().markOutdated();
    player().lineUpFreshness().markOutdated();

    // With 25 energy, gains of 10 and 4 of them still to add, the popup gets 25 + 4 - 10 = 19 and
    // shows a rise to 29. The lower bound keeps energy that was spent meanwhile from giving a
    // negative number.
    openPopup<LevelUpPopup>({levelBefore, level, std::max(energy + addedGains.energy - gains.energy, 0), gains})
        .setCloseHandler(
            [next = std::move(next), opened = newFeaturesToAnnounce(levelBefore, level)] { next(opened); });
}

}  // namespace

void addLevelUpGainsAndCelebrate(Scope& owner, Scope::Handler then) {
    // An empty `then` stays empty, so that `announceFeatures` can still test for it.
    if (then) then = owner.onlyWhileAlive([&owner, then] { callAfterCurrentHandler(owner, then); });
    showNewLevel([then = std::move(then)](List<Feature> opened) { announceFeatures(std::move(opened), then); });
}

void BattleLevelUp::addGainsAndCelebrate() {
    showNewLevel(battleResult_.onlyWhileAlive([this](List<Feature> opened) { openedFeatures_ = std::move(opened); }));
}

void BattleLevelUp::announceFeaturesThen(const Scope::Handler& then,
                                         const BeforeFeatureAnnouncements& beforeFeatureAnnouncements) {
    // Levels gained since the result was shown are celebrated first, and the stored features
    // follow. If none are stored, `beforeFeatureAnnouncements` is skipped.
    addLevelUpGainsAndCelebrate(battleResult_, [=, this] {
        const Scope::Handler announce = battleResult_.onlyWhileAlive(
            [=, this] { announceFeatures(std::exchange(openedFeatures_, {}), battleResult_.onlyWhileAlive(then)); });
        beforeFeatureAnnouncements && !openedFeatures_.empty() ? beforeFeatureAnnouncements(announce) : announce();
    });
}
