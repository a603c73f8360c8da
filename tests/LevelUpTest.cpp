/*
 * Raises the player's level and checks what addLevelUpGainsAndCelebrate makes of the difference:
 * gold and energy, the pop-ups, the completion handler and the events sent to the platform.
 * markLevelAnnouncedAndGainsIncluded sets the level that the next call compares with, so the tests
 * call it after the starting level and before the higher one. Gains are there as soon as the call
 * returns, while pop-ups and the handler need frames to run.
 */
#include "data/Player.h"
#include "game/Core/Platform.h"
#include "game/Guide/NewPlayerGuide.h"
#include "game/Player/LevelUpPopup.h"
#include "tests/PlainGame.h"

using enum ScreenId;

TEST(LevelUp, ALevelUpGivesItsRewardsOnceAndAnnouncesNewFeatures) {
    PlainGame game;
    game.open(HomeScreen);
    player().updateStats({.level = 7, .energy = 10});
    player().markLevelAnnouncedAndGainsIncluded();
    player().updateMoney({.gold = 100});
    int done = 0;
    Scope screen;
    // Even with nothing to show, the handler is not called from inside the function but during the
    // next frame, so callers may rely on it running later.
    addLevelUpGainsAndCelebrate(screen, [&] { ++done; });
    EXPECT_EQ(done, 0);
    game.frames(1);
    EXPECT_EQ(done, 1) << "There is no new level to show.";

    player().updateStats({.level = 9});
    addLevelUpGainsAndCelebrate(screen, [&] { ++done; });
    // Two levels bring 2 * 20 energy and 2 * 10 gold, from 10 to 50 and from 100 to 120, before
    // any pop-up is confirmed.
    EXPECT_EQ(player().energy().current, 50);
    EXPECT_EQ(player().gold(), 120);
    game.frames(10).tap("确定");
    for (const char* feature : {"【签到】", "【炼化炉】"}) {
        EXPECT_EQ(done, 1);
        EXPECT_TRUE(game.frames(10).sees(feature));
        EXPECT_FALSE(game.sees("前往"));
        game.tap("确定");
    }
    game.frames(1);
    EXPECT_EQ(done, 2);

    newPlayerGuide().resumeAt(860);
    player().updateStats({.level = 10});
    // The level-up now happens away from the home screen, which is what makes the guide offer a
    // way there.
    game.open(BagScreen);
    addLevelUpGainsAndCelebrate(screen, [&] { ++done; });
    game.frames(10).tap("确定").frames(10);
    EXPECT_TRUE(game.sees("【排行榜】")) << "The guide teaches the other new feature.";
    game.tap("确定").frames(10);
    EXPECT_FALSE(game.sees("确定")) << "The guide must lead to the home screen.";
    game.tap("前往").frames(20);
    EXPECT_EQ(navigator().currentScreenId(), HomeScreen);
    EXPECT_EQ(done, 2) << "The handler must not be called after the player went home.";
    EXPECT_EQ(player().gold(), 130);
}

// The first payment gives thirty levels at once.
TEST(LevelUp, AnnouncementsOfManyNewFeaturesCanBeSkipped) {
    PlainGame game;
    game.open(HomeScreen);
    player().updateStats({.level = 9});
    player().markLevelAnnouncedAndGainsIncluded();
    player().updateStats({.level = 38});
    Scope screen;
    addLevelUpGainsAndCelebrate(screen);
    game.frames(10).tap("确定").frames(10);
    EXPECT_TRUE(game.sees("新功能开启") && game.sees("【法宝争夺】"));
    game.tap("skipBtn").frames(10);
    EXPECT_FALSE(game.sees("新功能开启"));
}

// Pills also give experience, and then the home screen has already requested the new amounts.
TEST(LevelUp, LevelUpRewardsThatTheServerHasCountedAreNotAddedAgain) {
    PlainGame game;
    game.open(HomeScreen);
    player().updateStats({.level = 6});
    player().markLevelAnnouncedAndGainsIncluded();
    // This reply already contains the gold and energy of level 7, so just level 8 may be added:
    // 110 + 10 and 30 + 20. The pop-up still counts from level 6, which was the last one
    // announced.
    player().loadPlayerInfo(Json::parse(R"({"1": {"level": 7, "gold": 110, "resisVal": [30, 60]}})"));
    player().updateStats({.level = 8});
    Scope screen;
    addLevelUpGainsAndCelebrate(screen);
    EXPECT_EQ(player().gold(), 120);
    EXPECT_EQ(player().energy().current, 50);
    EXPECT_TRUE(game.frames(10).reads("beforeLabel", "LV.6"));
}

TEST(LevelUp, LevelMilestonesAreReportedToThePlatform) {
    // Static because a local class cannot use automatic variables of the function around it.
    static std::vector<int> events;
    struct Statistics : Platform {
        void reportStatisticsEvent(int event) override { events.push_back(event); }
    };
    const struct {
        int before, now;
        // Event 4 belongs to reaching level 6 and event 7 to level 12. A milestone that is jumped
        // over still counts: 5 to 11 passes 6 and reports 4.
        std::vector<int> events;
    } cases[] = {{4, 5, {}}, {5, 6, {4}}, {6, 9, {}}, {9, 12, {7}}, {5, 11, {4}}, {10, 11, {}}};
    PlainGame game;
    game.open(HomeScreen);
    setPlatform(std::make_unique<Statistics>());
    for (const auto& c : cases) {
        events.clear();
        player().updateStats({.level = c.before});
        player().markLevelAnnouncedAndGainsIncluded();
        player().updateStats({.level = c.now});
        Scope screen;
        addLevelUpGainsAndCelebrate(screen);
        EXPECT_EQ(events, c.events) << c.before << " to " << c.now;
    }
}
