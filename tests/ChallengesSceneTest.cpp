/*
 * Opens the challenges screen on a tall window, taps its pictures and checks which screen follows,
 * then checks which pictures the app store's reviewers are shown. Canned replies decide what the
 * world boss picture leads to, and the account's "open" entry decides whether the cross-server
 * contest is listed.
 */
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "tests/TestGame.h"

using enum ScreenId;

TEST(ChallengesScene, ChallengePicturesOpenTheirScreens) {
    const struct {
        const char* name;
        ScreenId screen;
        const char* boss;  // The seconds until the boss wakes.
    } cases[] = {{"天下第一", TournamentScreen, "0"},
                 {"世界BOSS", WorldBossScreen, "0"},
                 {"世界BOSS", WorldBossWaitingScreen, "60"},
                 {"跨服战", ChallengesScreen, "0"}};  // This contest is not open yet.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        TestGame game({.windowWidth = 640, .windowHeight = 1600});
        game.answer("bossbattle", "history", fmt::format(R"({{"0": "", "1": {}}})", c.boss)).open(ChallengesScreen);
        game.tap(c.name).seconds(1);
        // The change of screen may take a while, so it is polled once per game second, 30 times at
        // most. The contest that is not open passes at once, as the screen must stay the same.
        for (int i = 0; i < 30 && navigator().currentScreenId() != c.screen; ++i) game.seconds(1);
        EXPECT_EQ(navigator().currentScreenId(), c.screen);
    }
}

TEST(ChallengesScene, ReviewersDoNotSeeCrossServerContests) {
    TestGame game({.windowWidth = 640, .windowHeight = 1600});
    for (const bool review : {false, true}) {
        // A reviewer's account has "appstore" 0 and an ordinary one has 1, so the flag is inverted
        // here.
        player().clearModelsAndLoadRole(
            Json::parse(fmt::format(R"({{"1": {{"id": 1, "level": 50}}, "open": {{"appstore": {}}}}})", int(!review))));
        navigator().openNewScreen(ChallengesScreen);
        game.seconds(0.5).drag({320, 700}, {320, 200}).seconds(1);
        EXPECT_TRUE(game.sees("粮草押运"));
        EXPECT_EQ(game.sees("跨服战"), !review);
    }
}
