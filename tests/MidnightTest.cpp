/*
 * Moves the clock on by a day while popups and screens are open and checks what is reloaded, what
 * is closed and what must stay. Small drags stand for an active player, while typed text has to
 * survive even long pauses. Reloads are recognised by counting the requests that a popup sends.
 */
#include "engine/Clock.h"
#include "engine/TextField.h"
#include "game/Core/Navigator.h"
#include "game/Dungeon/ActivityDungeonPopup.h"
#include "game/Owned/StaminaOrEnergyPillPopup.h"
#include "tests/TestGame.h"
#include "ui/UiController.h"

using enum ScreenId;

TEST(Midnight, OpenPopupsAreReloadedAtMidnightUnlessThePlayerTypes) {
    TestGame game;
    game.rich().open(HomeScreen);
    // Wraps the id in a function, so that popups opened by id and by type fit the same table.
    const auto popup = [](PopupId what) { return [what] { navigator().open(what); }; };
    const struct {
        std::function<void()> open;
        const char *module, *list;
    } cases[] = {{popup(PopupId::DailyTasks), "mission", "list"},
                 {popup(PopupId::RechargeMilestoneShop), "mall", "info"},
                 {popup(PopupId::RewardCentre), "gift", "cList"},
                 {popup(PopupId::DailySignIn), "gift", "signCheck"},
                 {[] { openPopup<StaminaOrEnergyPillPopup>(); }, "shop", "oList"},
                 {[] { openPopup<ActivityDungeonPopup>({.dungeonId = 2}); }, "actbattle", "actPveState"}};
    for (const auto& [open, module, list] : cases) {
        open();
        game.answered().seconds(1);
        // Counted after the popup has loaded, so its first request is included and exactly one
        // more is expected.
        const int asked = game.timesSent(module, list);
        // Each round adds another day, so every popup passes a midnight of its own.
        theClock().addElapsedTime(0, 24 * 3600);
        // Drags of five units keep the player active without pressing anything.
        for (int i = 0; i < 4; ++i) game.drag({320, 400}, {320, 405}).seconds(10);
        EXPECT_EQ(game.timesSent(module, list), asked + 1) << module;
        game.back().answered().seconds(1);
    }
    navigator().open(PopupId::Chat);
    game.answered().seconds(0.5).tap("chatBox").type("666");
    theClock().addElapsedTime(0, 24 * 3600);
    game.seconds(90);
    EXPECT_EQ(game.node<TextField>("chatBox").text(), "666");
    game.tap("listView");
    theClock().addElapsedTime(0, 24 * 3600);
    game.seconds(90);
    EXPECT_EQ(game.node<TextField>("chatBox").text(), "666")
        << "The text must stay although the field has lost the focus.";
}

TEST(Midnight, ASearchTextSurvivesMidnight) {
    TestGame game;
    game.rich().account("guild", 0).open(HomeScreen).open(GuildListScreen).answered();
    // The tap on the list takes the focus from the field, so the focus cannot be what protects the
    // text.
    game.tap("nameField").type("青云").tap("listView");
    theClock().addElapsedTime(0, 24 * 3600);
    game.seconds(90).answered();
    EXPECT_EQ(game.node<TextField>("nameField").text(), "青云");
}

TEST(Midnight, YesterdaysOfferClosesAtMidnightWhileThePlayerIsActive) {
    const auto triesUsed = [](int used) { return Json::object({{"day", 99999}, {"used", used}, {"bought", 0}}); };
    TestGame game;
    game.account("eliteTries", triesUsed(3)).open(DungeonsScreen).tap("plusBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("购买1次"));
    // The server has fresh tries, but its reply is held back for longer than the three seconds
    // until the first check.
    game.account("eliteTries", triesUsed(0)).answer("usr", "playerInfo", "#delay 40");
    theClock().addElapsedTime(0, 24 * 3600);
    game.drag({320, 400}, {320, 405}).seconds(3);
    EXPECT_FALSE(game.sees("购买1次")) << "The offer must close although a request is pending.";
    // Fifty seconds outlast the delayed reply, and then the label must show the new tries.
    for (int i = 0; i < 5; ++i) game.drag({320, 400}, {320, 405}).seconds(10);
    EXPECT_TRUE(game.reads("triesLabel", "今日剩余次数：3"));
}
