#pragma once
#include <gtest/gtest.h>

#include <memory>
#include <optional>
#include <string>

#include "data/Destination.h"
#include "data/ItemKind.h"
#include "data/Json.h"
#include "engine/App.h"
#include "engine/Context.h"
#include "engine/Pilot.h"
#include "engine/SceneManager.h"
#include "standin/StandinServers.h"
#include "tests/TemporaryFolder.h"

inline void PrintTo(Point p, std::ostream* out) {
    *out << '(' << p.x << ", " << p.y << ')';
}
inline void PrintTo(Size s, std::ostream* out) {
    *out << s.width << " x " << s.height;
}

// One run of the program for one test: no window, no sound, an empty data folder, a fixed date and the same chance each
// time. Time passes only in `frames`, `seconds` and what the pilot does, and waits for the servers. A command that
// cannot be carried out ends the test and tells what was on the screen; a failed test prints what was logged.
class TestGame {
public:
    static constexpr double date = 1'400'000'000;  // 2014-05-13 16:53:20 UTC

    explicit TestGame(LaunchOptions options = {});
    ~TestGame();

    template <class S, class... A>
    S& show(A&&... args) {  // a scene, alone on the stage
        auto scene = std::make_unique<S>(std::forward<A>(args)...);
        S& shown = *scene;
        scenes().replaceAll(std::move(scene), 0);
        frames(1);
        return shown;
    }

    // The stand-in account enters the game, if nobody has, and goes to one of its screens.
    TestGame& open(ScreenId state, const Json& arg = {});

    // The stand-in servers answer from standin/replies, but for what a test says: answer("packet", "sell", R"({"1":
    // 300})").
    TestGame& answer(const std::string& module, const std::string& action, const std::string& reply);
    // What the servers know of the player: account("gold", 5). See standin/Account.h.
    TestGame& account(const std::string& key, const Json& value);
    Json account(const std::string& key);
    TestGame& give(const Json& rewards);                                  // {"t": 7, "id": 4007, "n": 5}, or several
    TestGame& fill(BagKind bag);                                          // it has no place left
    TestGame& rich();                                                     // far enough for every screen
    TestGame& spoil(double share, ReplyDamage how = ReplyDamage::Parts);  // of the answers: see Standin
    Json sent(std::string_view module, std::string_view action) const;    // the last time; empty: never
    int timesSent(std::string_view module, std::string_view action) const;

    // Each name that was asked for and is missing fails the test, but for those that it expects; "": any. So does each
    // mistake, which has to be named.
    TestGame& misses(std::string_view part);

    TestGame& frames(int count);
    TestGame& seconds(double time);
    TestGame& answered();  // until the servers have answered all that was asked

    TestGame& tap(std::string_view what, std::string_view beside = {}) { return pilot.tap(what, beside), *this; }
    TestGame& type(const std::string& text) { return pilot.typeText(text), *this; }
    TestGame& drag(Point from, Point to) { return pilot.drag(from, to), *this; }
    TestGame& gone(std::string_view what) { return pilot.expectGone(what), *this; }
    TestGame& back() { return pilot.pressBack(), *this; }
    TestGame& shot(const std::string& file) { return pilot.settleAndSaveScreenshot(file), *this; }
    // Whether a visible node has this name, or contains this text. Even a node below a popup counts, and "7" is found
    // in "17": check values with `reads`.
    bool sees(std::string_view what) const { return pilot.isVisible(what); }
    // Whether the topmost visible node of this name displays exactly this text.
    testing::AssertionResult reads(std::string_view name, std::string_view text) const;

    std::string shots(const std::string& file) const { return folder_ / "shots/" + file + ".png"; }

private:
    TemporaryFolder folder_;
    std::optional<StandinServers> servers_;
    Context context_;
    std::vector<std::string> missed_;

public:
    Pilot pilot;
};
