#include "data/GameTime.h"
#include "data/Player.h"
#include "data/RestHours.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Sound.h"
#include "game/Activity/ActivityPages.h"
#include "net/requests/Welfare.h"
#include "ui/Toast.h"

namespace {

constexpr int gained = 50;                                                         // stamina
constexpr double leaves = 0.5, dreams = 3, wakes = 5.25, comes = 2, greets = 0.8;  // seconds
constexpr double aMoment = 5;                                                      // between two looks at the clock

// Whoever rests at the inn, at noon or in the evening, has new strength.
class Inn : public Page {
public:
    explicit Inn(Size size) : Page(size, "activity/inn") {
        ui.picture("backSprite", fmt::format("activity/inn_room?w={}&h={}", size.width, size.height));
        ui.show("restBtn", false);
        for (const char* curtain : {"leftLian", "rightLian"}) ui.show(curtain, false);
        onTap("restBtn", [this] { rest(); }, {.onPress = true});
        renew();
        every(aMoment, [this] {
            if (std::exchange(hour_, restHour(gameTime().local())) != hour_) renew();
        });
    }
    ~Inn() override { sound().stop(voice_); }

    void renew() override {
        fetch(*this, request::sleepState, {}, [this](const Value& reply) { welcome(reply["1"].toInt() > 0); });
    }

private:
    void welcome(bool mayRest) {
        ui.show("restBtn", mayRest);
        ui.text("hintLabel", tr(mayRest ? "@InnOpen" : hour_ ? "@InnAgain" : "@InnClosed"));
        if (mayRest && !voice_) voice_ = sound().play("sound/person/hotelMM.mp3", Sound::Kind::Voice);
    }

    void rest() {
        const auto keep = [](const Value& reply) { player().set({.stamina = reply["1"]}); };
        send(request::sleep, {},
             {.keep = keep,
              .then = [this](const Value&) { fallAsleep(); },
              .failed = [this](const Refusal&) { renew(); }});
    }

    void fallAsleep() {
        ui.show("restBtn", false);
        ui.text("hintLabel", "");
        for (const char* curtain : {"leftLian", "rightLian"}) ui.show(curtain);
        run(ui["girlSprite"], sequence(fadeTo(leaves, 0), hide()), [this] { run(ui["room"], ui.motion("sleepAnim")); });
        after(dreams, [this] { ui["particleNode"].make<Effect>("sleep").place({.from = Point{0.5f, 0.5f}}); });
        after(wakes, [this] { wake(); });
    }

    void wake() {
        toast(tr("@CongratsStrGet", gained));
        ui["particleNode"].removeChildren();
        run(ui["room"], ui.motion("getupAnim"));
        run(ui["girlSprite"], sequence(wait(comes), ::show(), fadeTo(greets, 255)), [this] {
            for (const char* curtain : {"leftLian", "rightLian"}) ui.show(curtain, false);
            ui.text("hintLabel", tr("@InnAgain"));
        });
    }

    int voice_ = 0;
    int hour_ = restHour(gameTime().local());
};

const ActivityPage inn{nbActivityShowType::KeZhan, {.build = makePage<Inn>()}};

}  // namespace
