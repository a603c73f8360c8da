/*
 * Runs the inn page, where a rest restores stamina once the servers permit it. `showState` turns
 * their answer into the button, the hint and the greeting. `rest` sends the request; when it
 * succeeds, the player's stamina is updated and `playFallingAsleep` starts a chain of timed steps
 * that ends in `playWakingUp`. When it fails, the state is fetched again, so the button matches
 * what the servers allow.
 */
#include "data/MealHours.h"
#include "data/Player.h"
#include "data/ServerClock.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "game/Activity/HubPages.h"
#include "net/requests/Welfare.h"
#include "ui/Toast.h"

namespace {

// This much stamina is restored by one rest.
constexpr int staminaPerRest = 50;
// These are the lengths of the parts of the animation, in seconds.
constexpr double fadeOutSeconds = 0.5, sleepEffectDelaySeconds = 3, wakeDelaySeconds = 5.25, returnDelaySeconds = 2,
                 fadeInSeconds = 0.8;
// The page checks this often, in seconds, whether a meal hour has begun or ended.
constexpr double clockCheckSeconds = 5;

// At the inn, the player can rest during the meal hours at noon and in the evening to restore stamina.
class InnPage : public Page {
public:
    explicit InnPage(Size size) : Page(size, "activity/inn") {
        ui.setPicture("backSprite", fmt::format("activity/inn_room?w={}&h={}", size.width, size.height));
        // No rest can be requested before the first reply, because only `showState` reveals the
        // button.
        ui.setVisible("restBtn", false);
        setCurtainsVisible(false);
        onTap("restBtn", [this] { rest(); }, {.firesOnPress = true});
        refetch();
        runEvery(clockCheckSeconds, [this] {
            if (std::exchange(mealHour_, mealStartHourOrZero(serverClock().timeInPhoneZone())) != mealHour_) refetch();
        });
    }
    // The greeting is played by the shared audio player, so it is stopped here to keep it from
    // outlasting the page.
    ~InnPage() override { audio().stop(voice_); }

    void refetch() override {
        fetchUntilSuccessful(*this, request::innState, {},
                             [this](const Json& reply) { showState(reply["1"].toInt() > 0); });
    }

private:
    void showState(bool mayRest) {
        ui.setVisible("restBtn", mayRest);
        // If the player may not rest, `mealHour_` selects the reason: any hour but 0 gives
        // `@InnAgain`, and 0 gives `@InnClosed`.
        ui.setText("hintLabel", tr(mayRest ? "@InnOpen" : mealHour_ ? "@InnAgain" : "@InnClosed"));
        // The greeting is meant for the first permission only; once `voice_` is set, later replies
        // leave it alone.
        if (mayRest && !voice_) voice_ = audio().play("sound/person/hotelMM.mp3", AudioPlayer::Kind::Voice);
    }

    void setCurtainsVisible(bool isVisible) {
        for (const char* curtain : {"leftLian", "rightLian"}) ui.setVisible(curtain, isVisible);
    }

    void rest() {
        // The reply holds the resulting stamina, which replaces the old value. Nothing is added
        // here, so `staminaPerRest` affects only the message.
        const auto updateModels = [](const Json& reply) { player().updateStats({.stamina = reply["1"]}); };
        send(request::restAtInn, {},
             {.updateModels = updateModels,
              .then = [this](const Json&) { playFallingAsleep(); },
              .onFailure = [this](const RequestError&) { refetch(); }});
    }

    void playFallingAsleep() {
        // The button goes away at once, so no second rest can be started during the animation.
        ui.setVisible("restBtn", false);
        ui.setText("hintLabel", "");
        setCurtainsVisible(true);
        runAction(ui["girlSprite"], sequence(fadeTo(fadeOutSeconds, 0), hide()),
                  [this] { runAction(ui["room"], ui.animation("sleepAnim")); });
        runAfter(sleepEffectDelaySeconds, [this] {
            ui["particleNode"].makeChild<Effect>("sleep").place({.parentAnchor = Point{0.5f, 0.5f}});
        });
        // This delay runs from the start of falling asleep and not from the sleep effect, which
        // therefore stays for 5.25 - 3 = 2.25 seconds before `playWakingUp` removes it.
        runAfter(wakeDelaySeconds, [this] { playWakingUp(); });
    }

    void playWakingUp() {
        showToast(tr("@CongratsStrGet", staminaPerRest));
        ui["particleNode"].destroyChildren();
        runAction(ui["room"], ui.animation("getupAnim"));
        // The wait gives the animation of getting up a lead of 2 seconds. The girl must be shown
        // before the fade, since she was hidden at the end of her exit. The curtains and the hint
        // change only when she is fully visible.
        runAction(ui["girlSprite"], sequence(wait(returnDelaySeconds), ::show(), fadeTo(fadeInSeconds, 255)), [this] {
            setCurtainsVisible(false);
            ui.setText("hintLabel", tr("@InnAgain"));
        });
    }

    // 0 means that no greeting has been started yet.
    int voice_ = 0;
    int mealHour_ = mealStartHourOrZero(serverClock().timeInPhoneZone());
};

const HubPageRegistrar inn{HubPageId::Inn, {.build = pageBuilder<InnPage>()}};

}  // namespace
