#include "game/Player/LevelUpPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/CallSoon.h"
#include "engine/Effect.h"
#include "game/Core/Platform.h"
#include "game/Player/NewFeaturePopup.h"

namespace {

struct Milestone {
    int level, event;
};
// If the player gains several levels at once, only the first milestone is reported.
constexpr Milestone milestones[] = {{6, 4}, {10, 7}};

void reportRise(int before, int now) {
    platform().reportPlayerEvent(Platform::PlayerEvent::LevelUp);
    const auto passed = std::ranges::find_if(
        milestones, [=](const Milestone& milestone) { return before < milestone.level && now >= milestone.level; });
    if (passed != std::end(milestones)) platform().reportStatisticsEvent(passed->event);
}

}  // namespace

LevelUpPopup::LevelUpPopup(const Options& options) : Popup({.layout = "shengji/level_up", .hasGlow = true}) {
    const auto& [before, now, energy, gain] = options;
    ui.setText("beforeLabel", levelText(before));
    ui.setText("levelLabel", levelText(now));
    ui.setText("energyBeforeLabel", std::to_string(energy));
    ui.setText("energyLabel", std::to_string(energy + gain.energy));
    ui.setText("energyGainLabel", fmt::format("+{}", gain.energy));
    ui.setText("placesLabel", std::to_string(gain.lineUpSlots));
    ui.setText("goldGainLabel", fmt::format("+{}", gain.gold));
    ui.setVisible("energyRow", gain.energy > 0);
    ui.setVisible("goldRow", gain.gold > 0);

    onTap("confirmBtn", [this] { close(); });
    nameForGuide("juqingzhandoujieshu_btn_quedinganniu", "confirmBtn");
    showEffect(*this, *this, "shengji", {.parentShare = Point{0.5f, 0.62f}, .zOrder = 2, .scale = 1.3f});
    audio().play("u_shengji");
}

namespace {

// Celebrates the new level and passes the features that it opens to `next`.
void showNewLevel(std::function<void(List<Feature>)> next) {
    const int before = player().announcedLevel(), now = player().level(), energy = player().energy().current;
    const LevelUpGains gain = levelUpGains(before, now), added = levelUpGains(player().rewardedLevel(), now);
    player().markLevelAnnounced();
    if (now <= before) return next({});
    player().setStats({.energy = energy + added.energy});
    player().setMoney({.gold = player().gold() + added.gold});
    reportRise(before, now);
    // The player's own figure is one of the heroes.
    player().heroes().markOutdated();
    player().lineUpFreshness().markOutdated();

    openPopup<LevelUpPopup>({before, now, std::max(energy + added.energy - gain.energy, 0), gain})
        .onClosed([next = std::move(next), opened = featuresOpenedBetween(before, now)] { next(opened); });
}

}  // namespace

void showLevelUp(Scope& owner, Scope::Handler then) {
    if (then) then = owner.onlyWhileAlive([&owner, then] { callSoon(owner, then); });
    showNewLevel([then = std::move(then)](List<Feature> opened) { announceFeatures(std::move(opened), then); });
}

void BattleLevelUp::showLevel() {
    showNewLevel(battleResult_.onlyWhileAlive([this](List<Feature> opened) { openedFeatures_ = std::move(opened); }));
}

void BattleLevelUp::announceFeaturesThen(const Scope::Handler& then, const BeforeNews& before) {
    showLevelUp(battleResult_, [=, this] {
        const Scope::Handler tell = battleResult_.onlyWhileAlive(
            [=, this] { announceFeatures(std::exchange(openedFeatures_, {}), battleResult_.onlyWhileAlive(then)); });
        before && !openedFeatures_.empty() ? before(tell) : tell();
    });
}
