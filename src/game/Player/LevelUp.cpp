/*
 * Hands over what a rise in level brings, celebrates it in a popup and passes on the features that
 * it opens. `showNewLevel` does the shared work and gives its list to a continuation once the
 * popup closes. `celebrateLevel` announces that list directly, while `Rise` keeps it from `show`
 * until `leave`.
 */
#include "game/Player/LevelUp.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Soon.h"
#include "engine/Sound.h"
#include "game/Core/Platform.h"
#include "game/Player/NewFeature.h"

namespace {

struct Milestone {
    int level, event;
};
constexpr Milestone milestones[] = {{6, 4}, {10, 7}};  // of one rise only the first counts

void reportRise(int before, int now) {
    platform().report(Platform::Role::LevelUp);
    // A rise from 5 to 12 passes both levels, and the search stops at the first, so event 4 is
    // reported. A rise from 6 to 10 gives event 7.
    const auto passed = std::ranges::find_if(
        milestones, [=](const Milestone& milestone) { return before < milestone.level && now >= milestone.level; });
    if (passed != std::end(milestones)) platform().reached(passed->event);
}

}  // namespace

LevelUp::LevelUp(const Options& options) : Popup({.layout = "shengji/level_up", .shines = true}) {
    const auto& [before, now, energy, gain] = options;
    ui.text("beforeLabel", levelText(before));
    ui.text("levelLabel", levelText(now));
    ui.text("energyBeforeLabel", std::to_string(energy));
    ui.text("energyLabel", std::to_string(energy + gain.energy));
    ui.text("energyGainLabel", fmt::format("+{}", gain.energy));
    ui.text("placesLabel", std::to_string(gain.heroes));
    ui.text("goldGainLabel", fmt::format("+{}", gain.gold));
    ui.show("energyRow", gain.energy > 0);
    ui.show("goldRow", gain.gold > 0);

    onTap("confirmBtn", [this] { close(); });
    guide("juqingzhandoujieshu_btn_quedinganniu", "confirmBtn");
    showEffect(*this, *this, "shengji", {.from = Point{0.5f, 0.62f}, .z = 2, .scale = 1.3f});
    sound().play("u_shengji");
}

namespace {

// `next` learns what it opens.
void showNewLevel(std::function<void(List<OPENCHECK_TYPE>)> next) {
    const int before = player().celebratedLevel(), now = player().level(), energy = player().energy().now;
    const LevelGain gain = gainedBetween(before, now), added = gainedBetween(player().giftedLevel(), now);
    player().celebrate();
    // `next` runs without a rise as well, so whatever waits for it goes on.
    if (now <= before) return next({});
    player().set({.energy = energy + added.energy});
    player().setMoney({.gold = player().gold() + added.gold});
    reportRise(before, now);
    player().heroes().outdate();  // he is one of them
    player().lineUp().outdate();

    // The popup adds the gain itself, so it gets the energy as if none of the gain were in it yet.
    // With 30 energy, a gain of 10 and nothing left to add, it shows 20 before and 30 after.
    openPopup<LevelUp>({before, now, std::max(energy + added.energy - gain.energy, 0), gain})
        .onClosed([next = std::move(next), opened = openedBetween(before, now)] { next(opened); });
}

}  // namespace

void celebrateLevel(Scope& asking, Scope::Handler done) {
    if (done) done = asking.guard([&asking, done] { soon(asking, done); });
    showNewLevel([done = std::move(done)](List<OPENCHECK_TYPE> opened) { announce(std::move(opened), done); });
}

void Rise::show() {
    showNewLevel(result_.guard([this](List<OPENCHECK_TYPE> opened) { opened_ = std::move(opened); }));
}

void Rise::leave(const Scope::Handler& done, const BeforeNews& before) {
    celebrateLevel(result_, [=, this] {
        // `std::exchange` empties the list, so that these features are told once.
        const Scope::Handler tell =
            result_.guard([=, this] { announce(std::exchange(opened_, {}), result_.guard(done)); });
        before && !opened_.empty() ? before(tell) : tell();
    });
}
