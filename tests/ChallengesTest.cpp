/*
 * Taps each picture of the challenges screen and compares the resulting game state with the
 * expected one, then logs in as an ordinary player and as a reviewer to compare what the list
 * offers. The boss's seconds come from a canned reply that must be set before the screen opens.
 */
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "tests/TestGame.h"

using enum GAME_STATE;

TEST(Challenges, LeadWhereTheirPicturesSay) {
    const struct {
        const char* name;
        GAME_STATE screen;
        const char* boss;  // seconds until he comes
    } cases[] = {{"天下第一", STATE_BIWU, "0"},
                 {"世界BOSS", STATE_WORLD_BOSS, "0"},
                 {"世界BOSS", STATE_WORLD_BOSS_NORMAL, "60"},
                 {"跨服战", STATE_HUODONG, "0"}};  // not open yet
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        TestGame game({.width = 640, .height = 1600});
        // With 0 seconds left the tap leads to STATE_WORLD_BOSS, with 60 to
        // STATE_WORLD_BOSS_NORMAL.
        game.answer("bossbattle", "history", fmt::format(R"({{"0": "", "1": {}}})", c.boss)).open(STATE_HUODONG);
        game.tap(c.name).seconds(1);
        for (int i = 0; i < 30 && navigator().currentState() != c.screen; ++i) game.seconds(1);
        EXPECT_EQ(navigator().currentState(), c.screen);
    }
}

TEST(Challenges, ReviewersSeeNothingOfOtherServers) {
    TestGame game({.width = 640, .height = 1600});
    for (const bool review : {false, true}) {
        player().login(Value::parse(
            fmt::format(R"({{"1": {{"id": 1, "level": 50}}, "open": {{"appstore": {}}}}})", int(!review))));
        navigator().setState(STATE_HUODONG);
        // The drag brings the lower pictures into view. The escort picture is expected for both
        // accounts, which proves that the list was scrolled far enough before the other one is
        // found missing.
        game.seconds(0.5).drag({320, 700}, {320, 200}).seconds(1);
        EXPECT_TRUE(game.sees("粮草押运"));
        EXPECT_EQ(game.sees("跨服战"), !review);
    }
}
