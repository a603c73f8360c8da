#include "ui/Celebration.h"

#include "engine/Clock.h"
#include "engine/Effect.h"
#include "engine/Sound.h"
#include "ui/Cover.h"
#include "ui/ThingCard.h"

namespace {
constexpr double longestWait = 3, flight = 0.2;
constexpr double grace = 0.5;  // the finger that has pressed the button may still be there
}  // namespace

void celebrate(Widget& screen, Node& on, const std::string& effect, const std::string& heard, Scope::Handler landed) {
    struct Wait {
        Hold covered = cover(longestWait);
        Scope::Handler landed;
    };
    const auto wait = std::make_shared<Wait>();
    wait->landed = std::move(landed);
    const auto land = [wait] {
        if (const auto what = std::exchange(wait->landed, nullptr)) what();
    };
    const auto end = [wait, land] {
        land();
        wait->covered.reset();
    };
    sound().play(heard);
    showEffect(screen, on, effect, {.z = above::popup, .done = end, .events = {{"atkEff", land}}});
    screen.after(longestWait, end, {.whileCovered = true});
}

void flyInto(Widget& screen, const List<Ref<Node>>& foods, Node& into, Scope::Handler landed) {
    const Point target = screen.local(into.middle());
    for (const Ref<Node>& food : foods) {
        if (!food) continue;
        Effect& light = screen.make<Effect>("u_gongfaqianghua1");
        light.place({.at = screen.local(food->middle()), .anchor = Point{0.5f, 0.5f}, .z = above::popup});
        screen.run(light, sequence(moveTo(flight, target), removeSelf()));
    }
    const auto land = [&screen, on = Ref<Node>(into), landed = std::move(landed)] {
        if (on) showEffect(screen, *on, "u_gongfaqianghua2_dingceng", {.z = 1});
        landed();
    };
    celebrate(screen, into, "u_gongfaqianghua2_diceng", "u_qianghua", land);
}

Risen::Risen(Options options)
    : Popup({.layout = "growth/risen", .shade = {0, 0, 0, 236}, .grows = false}), openedAt_(theClock().real()) {
    auto& card = ui.get<ThingCard>("card");
    card.show(options.thing, options.note);
    card.setScale(1.9f);
    run(card, scaleTo(0.3, 1, Ease::In),
        [this] { showEffect(*this, ui["glowNode"], "xiakejinjie_xunhuan", {.scale = 1.6f, .loop = true}); });
    showEffect(*this, ui["titleNode"], "xiakejinjie_zitiliuguang", {.loop = true});
    ui.get<ChangeView>("changes").compare(std::move(options.changes));
    ui.get<RichText>("newsLabel").setWords(std::move(options.news));
}

void Risen::touchEnded(const Touch&) {
    if (theClock().real() - openedAt_ > grace) close();
}
