/*
 * Plays the effects that follow an upgrade and holds back input while they run.
 * `playBlockingCelebration` shares one small state between the effect and a timer, so that the
 * result is reported once and the input is released even if the effect reports nothing.
 * `playFeedingEffect` adds lights that fly to the target and passes its own impact on to it.
 * `RankUpPopup` shows the result and closes on a touch, after a short time in which touches are
 * ignored.
 */
#include "ui/Celebration.h"

#include "engine/AudioPlayer.h"
#include "engine/Clock.h"
#include "engine/Effect.h"
#include "ui/InputBlocking.h"
#include "ui/ItemCard.h"

namespace {
constexpr double maxWaitSeconds = 3, flightSeconds = 0.2;
// The touch that pressed the button may still be under way when the popup opens.
constexpr double ignoredTouchSeconds = 0.5;
}  // namespace

void playBlockingCelebration(Widget& screen, Node& target, const std::string& effectName, const std::string& soundName,
                             Scope::Handler onImpact) {
    struct ImpactWait {
        InputBlock inputBlock = blockScreenInput(maxWaitSeconds);
        Scope::Handler onImpact;
    };
    // The input is blocked from here on, as the member is initialised with the object.
    const auto wait = std::make_shared<ImpactWait>();
    wait->onImpact = std::move(onImpact);
    const auto reportImpact = [wait] {
        // The handler is taken out before it is called, so that it runs once at most, whichever of
        // event, end and timer comes first.
        if (const auto handler = std::exchange(wait->onImpact, nullptr)) handler();
    };
    const auto finish = [wait, reportImpact] {
        reportImpact();
        wait->inputBlock.reset();
    };
    audio().play(soundName);
    playEffectOnce(
        screen, target, effectName,
        {.zOrder = zLevel::popup, .onFinishedOrStopped = finish, .eventHandlers = {{"atkEff", reportImpact}}});
    // If the event comes after 0.6 seconds and the effect ends after 1.5, `onImpact` runs at 0.6,
    // the input returns at 1.5, and this timer finds no handler left at 3.
    screen.runAfter(maxWaitSeconds, finish, {.runsBelowOtherScenes = true});
}

void playFeedingEffect(Widget& screen, const List<WeakRef<Node>>& lightStartNodes, Node& target,
                       Scope::Handler onImpact) {
    const Point targetPosition = screen.toLocal(target.sceneCenter());
    for (const WeakRef<Node>& startNode : lightStartNodes) {
        // A start node may be gone by now; its light is left out and the rest goes on.
        if (!startNode) continue;
        Effect& light = screen.makeChild<Effect>("u_gongfaqianghua1");
        light.place(
            {.offset = screen.toLocal(startNode->sceneCenter()), .anchor = Point{0.5f, 0.5f}, .zOrder = zLevel::popup});
        screen.runAction(light, sequence(moveTo(flightSeconds, targetPosition), destroySelf()));
    }
    // The target is held weakly: if it disappears before the impact, the upper effect is dropped,
    // but `onImpact` still runs. It is called without a test, so callers have to pass one.
    const auto showImpact = [&screen, on = WeakRef<Node>(target), onImpact = std::move(onImpact)] {
        if (on) playEffectOnce(screen, *on, "u_gongfaqianghua2_dingceng", {.zOrder = 1});
        onImpact();
    };
    playBlockingCelebration(screen, target, "u_gongfaqianghua2_diceng", "u_qianghua", showImpact);
}

RankUpPopup::RankUpPopup(Options options)
    : Popup({.layout = "growth/risen", .shadeColor = {0, 0, 0, 236}, .zoomsIn = false}),
      openedAtRealSeconds_(theClock().realSecondsSinceStart()) {
    auto& card = ui.get<ItemCard>("card");
    card.showItem(options.item, options.nameSuffix);
    card.setScale(1.9f);
    // The card shrinks from 1.9 to its normal size in 0.3 seconds, and the glow starts when it has
    // arrived.
    runAction(card, scaleTo(0.3, 1, Easing::In),
              [this] { loopEffect(*this, ui["glowNode"], "xiakejinjie_xunhuan", {.scale = 1.6f}); });
    loopEffect(*this, ui["titleNode"], "xiakejinjie_zitiliuguang");
    ui.get<ChangeView>("changes").animateCompletedStep(std::move(options.changes));
    ui.get<RichText>("newsLabel").setText(std::move(options.message));
}

void RankUpPopup::touchEnded(const Touch&) {
    // Both times are real seconds of the same clock. A touch that ends 0.3 seconds after opening
    // is ignored, one after 0.6 closes the popup.
    if (theClock().realSecondsSinceStart() - openedAtRealSeconds_ > ignoredTouchSeconds) close();
}
