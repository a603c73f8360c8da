/*
 * Lets the player rest on the inn page and plays the girl's exit, the sleep and the waking. The
 * servers' answer decides through `welcome` whether the button appears. A tap on it sends the
 * request, and only its success stores the new stamina and starts the animation, which runs on
 * timers from `fallAsleep` to `wake`.
 */
#include "data/GameTime.h"
#include "data/MealHours.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "game/Activity/HubPages.h"
#include "net/requests/Welfare.h"
#include "ui/Toast.h"

namespace {

// This much stamina is restored by one rest.
constexpr int gained = 50;
// These are the lengths of the parts of the animation, in seconds.
constexpr double leaves = 0.5, dreams = 3, wakes = 5.25, comes = 2, greets = 0.8;
// The page checks this often, in seconds, whether a meal hour has begun or ended.
constexpr double aMoment = 5;

// At the inn, the player can rest during the meal hours at noon and in the evening to restore stamina.
class Inn : public Page {
public:
    explicit Inn(Size size) : Page(size, "activity/inn") {
        ui.setPicture("backSprite", fmt::format("activity/inn_room?w={}&h={}", size.width, size.height));
        // The button stays hidden until the first reply allows a rest.
        ui.setVisible("restBtn", false);
        for (const char* curtain : {"leftLian", "rightLian"}) ui.setVisible(curtain, false);
        onTap("restBtn", [this] { rest(); }, {.firesOnPress = true});
        refetch();
        runEvery(aMoment, [this] {
            if (std::exchange(hour_, mealHour(gameTime().localTime())) != hour_) refetch();
        });
    }
    ~Inn() override { audio().stop(voice_); }

    void refetch() override {
        fetchWithRetries(*this, request::innState, {}, [this](const Json& reply) { welcome(reply["1"].toInt() > 0); });
    }

private:
    void welcome(bool mayRest) {
        ui.setVisible("restBtn", mayRest);
        // Without permission, the hint depends on the time: during a meal hour it is `@InnAgain`,
        // and with an hour of 0 it is `@InnClosed`.
        ui.setText("hintLabel", tr(mayRest ? "@InnOpen" : hour_ ? "@InnAgain" : "@InnClosed"));
        // Each refetch comes through here, and a `voice_` other than 0 keeps the greeting from
        // starting again.
        if (mayRest && !voice_) voice_ = audio().play("sound/person/hotelMM.mp3", AudioPlayer::Kind::Voice);
    }

    void rest() {
        // The new stamina is taken from the reply and not computed; `gained` is used only for the
        // toast.
        const auto keep = [](const Json& reply) { player().setStats({.stamina = reply["1"]}); };
        send(request::restAtInn, {},
             {.updateModels = keep,
              .then = [this](const Json&) { fallAsleep(); },
              .onFailure = [this](const RequestError&) { refetch(); }});
    }

    void fallAsleep() {
        ui.setVisible("restBtn", false);
        ui.setText("hintLabel", "");
        for (const char* curtain : {"leftLian", "rightLian"}) ui.setVisible(curtain);
        runAction(ui["girlSprite"], sequence(fadeTo(leaves, 0), hide()),
                  [this] { runAction(ui["room"], ui.animation("sleepAnim")); });
        // Both timers count from the start of `fallAsleep`: the girl has faded after 0.5 seconds,
        // the effect appears after 3 and the waking begins after 5.25.
        runAfter(dreams, [this] {
            ui["particleNode"].makeChild<Effect>("sleep").place({.parentShare = Point{0.5f, 0.5f}});
        });
        runAfter(wakes, [this] { wake(); });
    }

    void wake() {
        showToast(tr("@CongratsStrGet", gained));
        ui["particleNode"].destroyChildren();
        runAction(ui["room"], ui.animation("getupAnim"));
        // The girl was faded to 0 and hidden, so she must be shown again before fading in. The
        // curtains vanish after that, about 5.25 + 2 + 0.8 = 8.05 seconds after falling asleep.
        runAction(ui["girlSprite"], sequence(wait(comes), ::show(), fadeTo(greets, 255)), [this] {
            for (const char* curtain : {"leftLian", "rightLian"}) ui.setVisible(curtain, false);
            ui.setText("hintLabel", tr("@InnAgain"));
        });
    }

    int voice_ = 0;
    // This is set before the body of the constructor runs, so the first reply already finds the
    // hour for its hint.
    int hour_ = mealHour(gameTime().localTime());
};

const HubPageRegistration inn{HubPageId::Inn, {.build = pageBuilder<Inn>()}};

}  // namespace
