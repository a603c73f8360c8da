/*
 * Plays through the luck-based activities twice: first from the player's side, then straight
 * against the simulated servers. A page test builds a TestGame, sets account values and scripted
 * replies, opens the page and then alternates taps with passing time, checking visible texts, the
 * client's gold and how often a request was sent. Replies are scripted before the step that
 * requests them, since a page asks as soon as it opens or a button is tapped. The LuckServers
 * tests need no page: they move the machine date, send requests with ask() and read the replies.
 * Dates are counted from TestGame::date, because the date decides which activity runs.
 */
#include "data/Activities.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Luck/LimitedHeroes.h"
#include "standin/Calendar.h"
#include "standin/DeadlineRegistration.h"
#include "standin/Draws.h"
#include "tests/PlainGame.h"
#include "tests/ServerTest.h"
#include "ui/NetworkFeedback.h"

using enum ScreenId;

namespace {

constexpr double week = 7 * 86400;  // Pets and the maze follow after the first week.

// Builds the reply with which the wheel page opens. The doubled braces are fmt's escape for
// literal ones. The time left is in milliseconds, so the default is one day (24 * 3600 * 1000),
// and a test can pass 2000 to let the wheel end after two seconds.
std::string wheel(int kind, int tries, int freeTries, long long left = 86'400'000) {
    return fmt::format(R"({{"activeData": {{"type": {}, "price": 50, "sepcialPos": [], "sepcialPosGoods": []}},
        "roleDataState": {{"credit": 5, "surTimes": {}, "freeTimes": {}, "countDown": {}, "startT": 0, "endT": 0}},
        "rouletteState": [{{"id": 2, "itemDisplay": 4008}}, {{"id": 1, "itemDisplay": 4007}}]}})",
                       kind, tries, freeTries, left);
}

// Matches wheel(): position 2 names the entry with id 2, which shows item 4008, the item won. The
// credit rises from 5 to 15, so a test can tell the old points from the new.
constexpr const char* turned = R"({"checkBag": [], "credit": 15, "freeTimes": 0, "surTimes": 1, "position": 2,
    "itemAry": [{"id": 4008, "type": 7, "num": 3}]})";

}  // namespace

// Free turns and other tries add up for ten turns: 6 + 3 is one short, 7 + 3 is just enough. For
// kind 2, 99 gold without tries send nothing. For kind 3 the request goes out even with 49 gold at
// a price of 50, which leaves the refusal to the server.
TEST(PalaceWheelPage, ThePalaceWheelTurnsOnlyWithEnoughTriesOrGold) {
    const struct {
        int kind, tries, freeTries, gold;
        const char* button;
        bool turns;
    } cases[] = {{1, 6, 3, 0, "tenBtn", false},  {1, 7, 3, 0, "tenBtn", true},  {1, 0, 1, 0, "oneBtn", true},
                 {2, 0, 0, 99, "oneBtn", false}, {3, 0, 0, 49, "oneBtn", true}, {3, 0, 1, 0, "oneBtn", true}};
    for (const auto& [kind, tries, freeTries, gold, button, turns] : cases) {
        TestGame game;
        game.account("gold", gold).answer("activity", "rouletteEnter", wheel(kind, tries, freeTries));
        game.answer("activity", "rouletteOp", turned);
        game.openOnlyActivity(HubPageId::PalaceWheel).tap(button).seconds(1);
        EXPECT_EQ(game.timesSent("activity", "rouletteOp"), int(turns)) << kind << ' ' << tries << ' ' << gold;
    }
}

// Ten turns at the price of 50 in wheel() cost 500. With 500 gold the page asks first and names
// the cost. With 499 it skips the question, and the player sees the reason from the scripted
// refusal instead.
TEST(PalaceWheelPage, TenTurnsOfThePalaceWheelAreConfirmedOnlyIfAffordable) {
    for (const int gold : {499, 500}) {
        TestGame game;
        game.account("gold", gold).answer("activity", "rouletteEnter", wheel(3, 0, 0));
        game.answer("activity", "rouletteOp", "#refuse 400004 元宝不足");
        setRequestFeedback(std::make_unique<NetworkFeedback>([] {}));  // This shows the server's reason.
        game.openOnlyActivity(HubPageId::PalaceWheel).tapAndWait("tenBtn");
        EXPECT_EQ(game.sees("花费500元宝"), gold == 500);
        EXPECT_EQ(game.sees("元宝不足"), gold == 499);
    }
}

TEST(PalaceWheelPage, PalaceWheelPrizesAppearOnceTheArrowStops) {
    TestGame game;
    game.answer("activity", "rouletteEnter", wheel(3, 0, 0)).answer("activity", "rouletteOp", turned);
    game.openOnlyActivity(HubPageId::PalaceWheel);
    // Remembers the gold on display before the server's amount changes. After the reply, player()
    // already holds 7777 while the label must still show this older value, or the prize would be
    // given away before the arrow stops.
    const std::string gold = std::to_string(player().gold());
    game.account("gold", 7777).tap("oneBtn").seconds(1);
    EXPECT_EQ(player().gold(), 7777);
    EXPECT_TRUE(game.reads("goldLabel", gold)) << "the gold that was won must not show before the arrow stops";
    EXPECT_FALSE(game.sees("恭喜获得"));
    EXPECT_TRUE(game.reads("scoreLabel", "15")) << "the points are updated at once";
    game.seconds(1.5);
    EXPECT_TRUE(game.sees("恭喜获得"));
    EXPECT_TRUE(game.reads("goldLabel", "7777"));
    // The first turn showed no prize after a full second, so a prize seen 0.6 seconds after this
    // tap can only be due to the key press.
    game.tap("confirmBtn").tap("oneBtn").seconds(0.3);
    scenes().dispatchKey(Key::Enter);
    game.seconds(0.3);
    EXPECT_TRUE(game.sees("恭喜获得")) << "a key press skips the animation";
}

// The badge has to go whether the turn is answered normally or its reply gets lost. The first pass
// scripts no reply, so the simulated server handles the turn itself; the second scripts the loss.
TEST(PalaceWheelPage, ThePalaceWheelBadgeDisappearsAfterTheFreeTurn) {
    for (const char* answer : {"", "#lost"}) {
        TestGame game({.startUnixSecondsOverride = TestGame::date + 2 * 86400});
        if (*answer) game.answer("activity", "rouletteOp", answer);
        game.openOnlyActivity(HubPageId::PalaceWheel);
        // Sets the badge by hand, so that the check after the turn proves a change and not just a
        // badge that was missing from the start.
        player().loadShortcutStatuses(Json::parse(R"({"calls": [14]})"));
        ASSERT_TRUE(player().hasRewardOnHubPage(14));
        game.tapAndWait("oneBtn").answered();
        EXPECT_FALSE(player().hasRewardOnHubPage(14)) << answer;
    }
}

// Resizing in the middle of a turn must not cost the player the sight of the prize. The window
// changes while the arrow moves, the prize still appears, and only after it was confirmed does the
// scene have to reach the new height of 1386.
TEST(PalaceWheelPage, ResizingWaitsUntilTheWheelPrizeWasSeen) {
    TestGame game({.startUnixSecondsOverride = TestGame::date + 2 * 86400});
    game.openOnlyActivity(HubPageId::PalaceWheel).tapAndWait("oneBtn");
    app().resizeWindow(640, 1386);
    game.seconds(3);
    EXPECT_TRUE(game.sees("恭喜获得"));
    game.tap("confirmBtn").seconds(2);
    EXPECT_EQ(scenes().topScene()->size().height, 1386);
}

// The wheel has 2000 ms left when the page opens, and the tap comes after three seconds. The free
// turn would otherwise be enough to send the request, as the last case of the table in the first
// test shows, so only the passed end can hold it back.
TEST(PalaceWheelPage, ThePalaceWheelDoesNotTurnAfterItsEnd) {
    TestGame game;
    game.answer("activity", "rouletteEnter", wheel(3, 0, 1, 2000)).answer("activity", "rouletteOp", turned);
    game.openOnlyActivity(HubPageId::PalaceWheel).seconds(3).tap("oneBtn").seconds(0.5);
    EXPECT_EQ(game.timesSent("activity", "rouletteOp"), 0);
}

// Follows one maze from the free dig through emptying it to the refill. Prizes can contain gold,
// so the amounts are compared with bounds and with the server's account rather than with fixed
// numbers.
TEST(Maze, TheMazeCanBeDugUpAndRefilled) {
    TestGame game({.startUnixSecondsOverride = TestGame::date + 1.4 * week});
    game.account("gold", 1000).account("vip", 1);
    game.openOnlyActivity(HubPageId::Maze).tap("oneBtn").seconds(2).tap("confirmBtn").seconds(0.5);
    EXPECT_GE(player().gold(), 1000) << "the first dig is free";
    game.tap("allBtn").seconds(2).tap("confirmBtn").seconds(0.5);
    EXPECT_LT(player().gold(), 1000);
    EXPECT_EQ(player().gold(), game.account("gold").toLong())
        << "the client's gold equals the server's after costs and prizes";
    // The number of requests so far is kept as a base, and the later checks look at the
    // difference: no request from the empty maze, exactly one after the refill.
    const int dug = game.timesSent("activity", "mazeDig");
    game.tap("oneBtn").seconds(0.5);
    EXPECT_EQ(game.timesSent("activity", "mazeDig"), dug) << "an empty maze sends no request";
    EXPECT_TRUE(game.sees("都已挖空"));
    game.tap("refillBtn").seconds(0.5).tap("oneBtn").seconds(2);
    EXPECT_EQ(game.timesSent("activity", "mazeDig"), dug + 1);
    EXPECT_EQ(game.account("gold").toLong(), player().gold());
}

// The refill's reply arrives before the old treasures are gone. Two frames later the mark of the
// first slot must still be there, and half a second later it must have vanished, which shows that
// the change is animated and not abrupt.
TEST(Maze, NewMazeTreasuresAppearByTurningOver) {
    TestGame game({.startUnixSecondsOverride = TestGame::date + 1.4 * week});
    game.account("gold", 1000).account("vip", 1);
    game.openOnlyActivity(HubPageId::Maze).tap("allBtn").seconds(2).tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("dug1"));
    game.tap("refillBtn").answered().frames(2);
    EXPECT_TRUE(game.sees("dug1")) << "the old treasures are still turning";
    game.seconds(0.5);
    EXPECT_FALSE(game.sees("dug1"));
}

TEST(Maze, MazeTreasuresAreMarkedOnceTheLightHasStopped) {
    TestGame game({.startUnixSecondsOverride = TestGame::date + 1.4 * week});
    game.openOnlyActivity(HubPageId::Maze);
    // Counts the marked slots among all eight, adding one for each mark that is visible. The
    // prize's slot is up to the server, so the test checks how many are marked and not which.
    const auto takenCount = [&] {
        int count = 0;
        for (int slot = 1; slot <= 8; ++slot) count += game.sees(fmt::format("dug{}", slot));
        return count;
    };
    // Waits for the reply only, not for the light. The dig is known to the client at this point,
    // yet no slot may be marked until the light has come to rest.
    game.tap("oneBtn").answered();
    EXPECT_EQ(game.timesSent("activity", "mazeDig"), 1);
    EXPECT_EQ(takenCount(), 0);
    game.seconds(2);
    EXPECT_EQ(takenCount(), 1);
}

TEST(Maze, AnEmptyMazeSaysSoEvenWithAFreeDigLeft) {
    // Only two of the slots that the page shows are described. This text is inserted as an
    // argument of fmt::format, so its braces are single, unlike those in the format strings below.
    constexpr const char* slots =
        R"("treasuryMap": {"1": {"t": 7, "id": 4007, "n": 1}, "2": {"t": 7, "id": 4008, "n": 1}})";
    for (const int freeDigsLeft : {0, 1}) {
        SCOPED_TRACE(freeDigsLeft);
        TestGame game({.startUnixSecondsOverride = TestGame::date + 1.4 * week});
        game.account("vip", 1).answer(
            "activity", "mazeEnter",
            fmt::format(R"({{"nowTime": 90000000, "freeTimes": 1, "surGoldTimes": 8, {}}})", slots));
        game.answer("activity", "mazeDig", fmt::format(R"({{"freeTimes": {}, {}}})", freeDigsLeft, slots));
        game.openOnlyActivity(HubPageId::Maze).tap("allBtn").answered();
        // The message about used-up free digs depends on the count in the reply to the dig, not on
        // the one free dig the page opened with.
        EXPECT_EQ(game.sees("免费次数已用完"), freeDigsLeft == 0);
        game.seconds(1.5).tap("confirmBtn").tap("oneBtn").seconds(0.5);
        EXPECT_TRUE(game.sees("都已挖空")) << "the maze counts as empty although the reply named only two of its slots";
    }
}

// The page opens without a free dig and with 3000 until the next one. It has to ask the server
// again by itself, without a tap, and then offer the free dig.
TEST(Maze, TheNextFreeMazeDigAppearsByItself) {
    constexpr const char* state =
        R"({{"nowTime": 90000000, "freeTimes": {}, "remainFreeDigTime": {}, "treasuryMap": {{}}}})";
    TestGame game({.startUnixSecondsOverride = TestGame::date + 1.4 * week});
    game.answer("activity", "mazeEnter", fmt::format(state, 0, 3000));
    game.openOnlyActivity(HubPageId::Maze);
    const int asked = game.timesSent("activity", "mazeEnter");
    // The new reply is scripted only after the page has loaded, so it serves the page's own second
    // request. Its remaining time of 0 announces no further dig, which is why 20 more seconds must
    // not add a request.
    game.answer("activity", "mazeEnter", fmt::format(state, 1, 0)).seconds(5).answered();
    EXPECT_TRUE(game.reads("onePrice", "免费1次"));
    game.seconds(20);
    EXPECT_EQ(game.timesSent("activity", "mazeEnter"), asked + 1)
        << "no further free dig is expected, so nothing is requested";
}

// A dig can be answered with the news that another day has begun. The page then tells the player,
// and confirming that message requests the maze once more, so the count rises by exactly one.
TEST(Maze, TheMazePageReloadsAfterMidnight) {
    TestGame game({.startUnixSecondsOverride = TestGame::date + 1.4 * week});
    game.openOnlyActivity(HubPageId::Maze);
    const int asked = game.timesSent("activity", "mazeEnter");
    game.answer("activity", "mazeDig", R"({"isOtherDay": 1})").tap("oneBtn").seconds(2);
    EXPECT_TRUE(game.sees("零点刷新"));
    game.tap("确定").seconds(0.5);
    EXPECT_EQ(game.timesSent("activity", "mazeEnter"), asked + 1);
}

TEST(PetDraw, ThePetDrawShowsPetsBeforeOtherPrizes) {
    TestGame game({.startUnixSecondsOverride = TestGame::date + week});
    const std::string prices =
        R"({"lastTimes": 0, "goldCost1": 1000, "goldCost10": 8888, "startTime": 1, "endTime": 2})";
    game.account("gold", 9000)
        .answer("activity", "petchoukatimes", prices);  // The stand-in servers do not guarantee these two prizes.
    // The remaining 112 gold is what 9000 leaves after ten draws for 8888. The list holds a pet
    // first and another item second, so the test can see that the item waits until the pet's scene
    // is left.
    game.answer("activity", "petchouka", R"({"lastMoney": 112, "lastFreeTimes": 0, "list": [
        {"t": 14, "id": 10006, "n": 1}, {"t": 12, "id": 60, "n": 10}]})");
    game.openOnlyActivity(HubPageId::PetDraw);
    // The reply is scripted, so the server's account is set to the same 112 by hand. The client's
    // gold and the server's then agree after the draw.
    game.account("gold", 112).tap("tenBtn").seconds(0.3).tap("确定").seconds(0.5).tap("showNode").seconds(0.3);
    EXPECT_EQ(player().gold(), 112);
    EXPECT_FALSE(game.sees("驯兽丹"));
    game.tap("exitBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("驯兽丹"));
    game.tap("confirmBtn").tap("tenBtn").seconds(0.5);
    EXPECT_EQ(game.timesSent("activity", "petchouka"), 1) << "112 gold are not enough for another ten";
}

// One free draw leaves the 2500 gold untouched, and four paid ones at 500 each bring it down to
// 500. The 99 places keep a full hero bag from stopping the draws.
TEST(LimitedHeroPage, TheLimitedHeroDrawIsFreeOnceADayAndUnlocksChests) {
    TestGame game;
    game.account("gold", 2500).account("room8", Json::object({{"places", 99}, {"cost", 50}, {"more", 10}}));
    game.openOnlyActivity(HubPageId::LimitedHero)
        .pilot.waitUntilVisible("freeBtn", 30);  // The ranking is loaded first.
    game.tap("freeBtn").seconds(0.5).tap("showNode").seconds(0.5);
    EXPECT_EQ(player().gold(), 2500);
    for (int more = 0; more < 4; ++more)
        game.tap("oneBtn").seconds(0.3).tap("确定").seconds(0.5).tap("showNode").seconds(0.5);
    EXPECT_EQ(player().gold(), 500);
    // This second tap on the free button must send nothing: the five draws counted are the free
    // one and the four paid ones.
    game.tap("exitBtn").seconds(0.3).tap("freeBtn").seconds(0.3);
    EXPECT_EQ(game.timesSent("activity", "LimitDraw"), 5);
    game.tap("chest1").seconds(0.3).tap("okBtn").seconds(0.5).tap("confirmBtn");
    EXPECT_EQ(game.timesSent("activity", "LimitChests"), 1);
    game.tap("chest1").seconds(0.5);
    EXPECT_FALSE(game.sees("okBtn")) << "the chest has been claimed";
}

// The next free draw is two hours away when the page opens. The server then makes it free at once,
// and after the notice the page has to replace its running countdown with the text for a free
// draw.
TEST(LimitedHeroPage, TheCountdownEndsWhenTheDrawBecomesFreeEarlier) {
    TestGame game;
    game.account("limitFreeAt", TestGame::date + 7200);
    game.openOnlyActivity(HubPageId::LimitedHero).pilot.waitUntilVisible("freeBtn", 30);
    EXPECT_FALSE(game.reads("freePrice", tr("@DrawCardFree")));
    game.account("limitFreeAt", 0);
    postNotice(NoticeKey::offersChanged);
    game.answered().seconds(3);
    EXPECT_TRUE(game.reads("freePrice", tr("@DrawCardFree")));
}

// Starting from a luck of 99, a single draw fills it to 100 and brings the featured hero with an
// announcement. The label then has to read 0/100, and the next, paid draw must show the ordinary
// luck text again.
TEST(LimitedHeroPage, LimitedHeroLuckRestartsOnceItWasFull) {
    TestGame game;
    game.account("gold", 2500);
    game.openOnlyActivity(HubPageId::LimitedHero).pilot.waitUntilVisible("freeBtn", 30);
    game.account("limitLuck", 99).tap("freeBtn").seconds(0.5).tap("showNode").seconds(0.5);
    // The featured hero's name is read from the loaded data, so the test does not depend on which
    // hero is on offer.
    const std::string great = limitedHeroes().featuredHeroes().front().name();
    EXPECT_TRUE(game.sees(messageText(19) + great));
    game.tap("exitBtn").seconds(0.3);
    EXPECT_TRUE(game.reads("luckLabel", "0/100"));
    game.tap("goldBtn").seconds(0.3).tap("确定").seconds(0.5).tap("showNode").seconds(0.5);
    EXPECT_FALSE(game.sees(messageText(19) + great));
    EXPECT_TRUE(game.sees(tr("@LuckyPlus") + std::to_string(limitedHeroes().luck())));
}

// Full luck alone is no reason for the announcement. The scripted reply reports a luck of 100 but
// a different hero, so the ordinary luck text has to appear.
TEST(LimitedHeroPage, OnlyTheLimitedHeroIsAnnouncedAsWonByFullLuck) {
    TestGame game;
    game.openOnlyActivity(HubPageId::LimitedHero).pilot.waitUntilVisible("freeBtn", 30);
    game.answer("activity", "LimitDraw", R"({"luck_num": 100, "probItem": {"id": 107, "objId": "h"}})");
    game.tap("freeBtn").seconds(0.5).tap("showNode").seconds(0.5);
    EXPECT_FALSE(game.sees(messageText(19)));
    EXPECT_TRUE(game.sees(tr("@LuckyPlus")));
}

TEST(LimitedHeroPage, TheLimitedHeroDrawNeedsRoomForHeroes) {
    TestGame game;
    game.account("gold", 2500).account("room8", Json::object({{"places", 2}, {"cost", 50}, {"more", 10}}));
    game.openOnlyActivity(HubPageId::LimitedHero).pilot.waitUntilVisible("freeBtn", 30);
    // The first request is sent and refused for lack of room, without costing gold. It counts as
    // one of the two draws expected at the end.
    game.tapAndWait("freeBtn");
    EXPECT_TRUE(game.sees("武将背包已满"));
    EXPECT_EQ(game.account("gold").toLong(), 2500);
    game.tapAndWait("扩展空间");
    // Raises the room before the purchase is confirmed, so that the repeated draw finds enough
    // places. One wait is for the purchase and the other for the draw that follows it.
    game.account("room8", Json::object({{"places", 50}, {"cost", 50}, {"more", 10}})).tap("确定").answered().answered();
    EXPECT_EQ(game.timesSent("activity", "LimitDraw"), 2) << "the draw continues once room was bought";
}

// Ten casts at 20 gold cost 200, more than the 150 at hand, so the page must not send them. A
// single cast is affordable, but its scripted refusal means the shared prize has run out, and the
// label has to fall from 4/9 to 0/9.
TEST(Fishing, FishingShowsHowManySharedPrizesAreLeft) {
    constexpr const char* lake = R"({"0": "", "rtnObj": {"drawConsumeGoldNum": {"1": 20}, "activityEndTime": 3000000000,
        "bestItem": [{"id": 4002, "type": 7, "num": 9, "residueNum": 4, "poolId": 3}]}})";
    TestGame game;
    game.account("gold", 150).answer("activity", "fishing", lake).answer("activity", "dofishing", "#refuse 2111");
    game.openOnlyActivity(HubPageId::Fishing).tap("tenBtn").seconds(0.5);
    EXPECT_EQ(game.timesSent("activity", "dofishing"), 0) << "ten casts cost 200 gold";
    EXPECT_TRUE(game.sees("4/9"));
    game.tap("oneBtn").seconds(2);
    EXPECT_TRUE(game.sees("0/9"));
}

namespace {

// Builds the reply for the pool page. The cost argument selects the currency, 1 for points and 2
// for gold, while the prices belong to the two pools: 10 for the common one and 50 for the one
// shown first. The last argument decides where the button for earning points leads, 1 to the shop
// and 2 to the pet draw. The 20 prizes share one item and differ in number, from 2 to 21.
std::string pool(int cost, int points, int about = 1) {
    std::string prizes;
    for (int i = 0; i < 20; ++i)
        prizes += fmt::format(R"({}{{"id": 4007, "type": 7, "num": {}}})", i ? "," : "", i + 2);
    return fmt::format(R"({{"0": "", "rtnObj": {{"activityType": {}, "endTimeMS": 3000000000000, "bonus": [{}],
            "point": {}, "cost": {{"1": 10, "2": 50}}, "costType": {}}}}})",
                       about, prizes, points, cost);
}

constexpr const char* fromPool = R"({"0": "",
    "rtnObj": {"index": 7, "getItem": [{"id": 4008, "type": 7, "num": 3}]}})";

}  // namespace

TEST(LuckyPoolPage, TheLuckyPoolLightStopsOnThePrize) {
    TestGame game;
    game.account("gold", 50).answer("activity", "luckInfo", pool(2, 0)).answer("activity", "luckGetItem", fromPool);
    game.openOnlyActivity(HubPageId::LuckyPool).tap("drawBtn");
    // Steps frame by frame until the light leaves its first place, so the next check meets it on
    // the second. The limit of 5000 frames ends the loop even if the light never moves.
    for (int i = 0; i < 5000 && game.sees("light1"); ++i) game.frames(1);
    EXPECT_TRUE(game.sees("light2")) << "the light keeps moving until the reply has come";
    game.seconds(1);
    EXPECT_FALSE(game.sees("耐力丹"));
    game.seconds(2);
    EXPECT_TRUE(game.sees("耐力丹"));
    game.tap("confirmBtn");
    EXPECT_TRUE(game.sees("light7"));
    EXPECT_FALSE(game.sees("light1"));

    // With too few points, the button leads to where more can be earned.
    game.answer("activity", "luckInfo", pool(1, 49));
    // Leaving for the home screen and coming back makes the page load the newly scripted pool. Its
    // 49 points are one short of the price of 50.
    game.open(HomeScreen);
    game.openOnlyActivity(HubPageId::LuckyPool).tap("去赚积分").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), ShopScreen);
    EXPECT_EQ(game.timesSent("activity", "luckGetItem"), 1);

    game.answer("activity", "luckInfo", pool(1, 49, 2));
    game.open(HomeScreen);
    // Entry 21 stands for the pet draw and 22 for this pool. With the first closed, the tap must
    // leave the player on the page, so the button is still visible.
    game.answer("activity", "status", R"({"5": 1, "21": 0, "22": 1})");
    game.open(HubPageId::LuckyPool);
    game.tapAndWait("去赚积分");
    EXPECT_TRUE(game.sees("去赚积分")) << "the button leads nowhere while the pet draw is closed";
}

// The pet draw is open in both passes, so only the level decides. At 32 a message names the
// required level and nothing is requested; at 33 the pet draw opens and asks for its data.
TEST(LuckyPoolPage, TheLuckyPoolLinksToThePetDrawFromItsLevelOn) {
    for (const int level : {32, 33}) {
        TestGame game;
        game.account("level", level).answer("activity", "luckInfo", pool(1, 49, 2));
        game.answer("activity", "status", R"({"21": 1, "22": 1})");
        game.open(HubPageId::LuckyPool);
        game.tapAndWait("去赚积分");
        EXPECT_EQ(game.sees("33级开启灵宠降世"), level == 32);
        EXPECT_EQ(game.timesSent("activity", "petchoukatimes"), int(level == 33));
    }
}

TEST(LuckyPoolPage, LuckyPoolDatesAreReadableInEveryServerFormat) {
    // The same day comes as milliseconds, as seconds, as milliseconds in a string and as a
    // finished date. 1400000000 seconds is 16:53 on 13 May 2014 in UTC, so the expected 14 May
    // also needs a time zone well ahead of it, such as UTC+8.
    for (const char* const date : {"1400000000000", "1400000000", R"("1400000000000")", R"("2014年05月14日")"}) {
        SCOPED_TRACE(date);
        TestGame game;
        const Json told = Json::parse(pool(1, 0))["rtnObj"];
        const Json when = Json::parse(date);
        game.answer("activity", "luckInfo",
                    Json::object({{"rtnObj", told.with({{"startTime", when}, {"endTime", when}})}}).toJson());
        game.openOnlyActivity(HubPageId::LuckyPool);
        EXPECT_TRUE(game.reads("datesLabel", "活动时间2014年05月14日至2014年05月14日"));
    }
}

TEST(LuckyPoolPage, TheOtherLuckyPoolCanBeViewedDuringADraw) {
    TestGame game;
    game.account("gold", 60).answer("activity", "luckInfo", pool(2, 0));
    // The delay holds the reply back, so the switch to the common pool happens while the draw is
    // still under way. The prize then has to bring back the pool it was drawn from.
    game.answer("activity", "luckGetItem", std::string("#delay 1.5\n") + fromPool);
    game.openOnlyActivity(HubPageId::LuckyPool).tap("drawBtn").tap("btn_common");
    EXPECT_TRUE(game.reads("drawPrice", "10")) << "the common pool costs 10";
    game.answered().seconds(3).tap("confirmBtn");
    EXPECT_TRUE(game.sees("light7"));
    EXPECT_TRUE(game.reads("drawPrice", "50")) << "the page returns to the pool of the prize, which costs 50";
    game.tap("btn_common").seconds(0.3);
    EXPECT_TRUE(game.sees("light1"));
    app().resizeWindow(640, 1386);
    game.seconds(1).answered().seconds(0.5);
    EXPECT_TRUE(game.reads("drawPrice", "10")) << "resizing keeps the common pool";
}

TEST(RockPaperScissorsPage, RockPaperScissorsOffersWineOnlyWhereItHelps) {
    // Each case meets one answer: a round is still left, 19 gold is below the price of 20, the one
    // turn left suffices for the last card, or wine really helps. In the last two cases the list
    // names positions 0 and 2, so two of the three cards are turned already.
    const struct {
        int rounds, flips, gold;
        const char *cards, *says;
    } cases[] = {{1, 0, 99, "", "无需请酒"},
                 {0, 0, 19, "", "请不起酒剑仙"},
                 {0, 1, 20, R"("0": 1, "2": 0)", "已可全部翻开"},
                 {0, 0, 20, R"("0": 1, "2": 0)", "再猜一局"}};
    for (const auto& [rounds, flips, gold, cards, says] : cases) {
        TestGame game;
        game.account("gold", gold)
            .answer(
                "activity", "guessinfo",
                fmt::format(
                    R"({{"guessCount": {}, "chooseCount": {}, "buyGold": 20, "endTime": 99999, "choosePosList": {{{}}},
                "itemList": [{{"t": 7, "id": 4007, "n": 1}}, {{"t": 7, "id": 4008, "n": 1}}]}})",
                    rounds, flips, cards));
        game.openOnlyActivity(HubPageId::RockPaperScissors).tap("jingjiu_btn").seconds(0.5);
        EXPECT_TRUE(game.sees(says)) << says;
    }
}

TEST(RockPaperScissorsPage, AWonRoundOfRockPaperScissorsTurnsOneCard) {
    TestGame game;
    game.answer("activity", "guessing", R"({"win": 1, "guessCount": 2, "chooseCount": 1})");
    game.answer("activity", "guesschoose", R"({"chooseCnt": 0, "item": {"t": 7, "id": 4002, "n": 1}, "index": 1})");
    // No round has been won yet, so tapping a card must not send a request.
    game.openOnlyActivity(HubPageId::RockPaperScissors).tap("card_1").seconds(0.3);
    EXPECT_EQ(game.timesSent("activity", "guesschoose"), 0);
    const int asked = game.timesSent("packet", "list");
    game.tap("hand_btn_3").seconds(3);
    EXPECT_TRUE(game.sees("获得一次翻牌机会"));
    EXPECT_EQ(game.timesSent("packet", "list"), asked) << "a round without a card changes no items";
    // The second card is tapped without waiting for the reply, and the third right after it. Only
    // the first of these taps may count, since one win gives one turn. Positions are sent from
    // zero, so card_2 arrives as 1.
    game.tap("card_2").tapAndWait("card_3").tap("card_2").seconds(0.5);
    EXPECT_EQ(game.sent("activity", "guesschoose")["pos"].toInt(), 1);
    EXPECT_EQ(game.timesSent("activity", "guesschoose"), 1);
    EXPECT_TRUE(game.sees("金宝箱")) << "tapping a turned card shows its prize";
}

// Four won rounds give four turns but there are three cards. After the third, one turn is left and
// new cards must be dealt, or the second tap on card_1 would meet a turned card and send no fourth
// request.
TEST(RockPaperScissorsPage, TurningAllCardsOfRockPaperScissorsDealsNewOnes) {
    TestGame game;
    const auto have = [&](int won) { game.account("today.guessesWon", won); };
    have(4);
    game.openOnlyActivity(HubPageId::RockPaperScissors);
    for (const char* card : {"card_1", "card_2", "card_3"}) game.tapAndWait(card);
    EXPECT_TRUE(game.reads("rest_ttf", "翻牌次数：1"));
    game.answered().seconds(0.5).tapAndWait("card_1");
    EXPECT_TRUE(game.reads("rest_ttf", "翻牌次数：0"));
    EXPECT_EQ(game.timesSent("activity", "guesschoose"), 4);
}

// Gives the server tests a player whom neither gold nor hero places hold back. Tests of this
// fixture change this player directly, and the changes last through all cases of a loop within one
// test.
class LuckServers : public ServerTest {
protected:
    LuckServers() {
        player["gold"] = 1'000'000;
        player["vip"] = 1;
        player["room8"] = Json::object({{"places", 999}});
    }

    // All in seconds. The pet pool begins 10 days after the heroes and the hero pool 14 days after
    // that, on day 24. The tests add further days to reach a moment within or after an activity.
    static constexpr double day = 86400, heroes = TestGame::date, pets = heroes + week, petPool = heroes + 10 * day,
                            heroPool = petPool + 2 * week;
};

TEST_F(LuckServers, TheDrawThatFillsTheLuckBringsTheLimitedHero) {
    setMachineDate(heroes);
    const Json page = ask("activity.limitCard");
    EXPECT_EQ(page["act_start_time"].toString(), "5月12日00:00") << "the date is in the player's time zone";
    Json drawn;
    // Draws exactly as often as the page says is needed. The luck may be full at the last draw
    // only, neither earlier nor later, and that draw has to bring the hero shown on the page.
    for (int left = page["rest_luck_num"].toInt(); left > 0; --left) {
        drawn = ask("activity.LimitDraw", {{"isFree", 0}});
        EXPECT_EQ(drawn["luck_num"].toInt() == drawn["max_luck_num"].toInt(), left == 1);
    }
    EXPECT_EQ(drawn["probItem"]["id"].toInt(), page["lcb"]["card1"].toInt());
    EXPECT_EQ(drawn["rest_luck_num"].toInt(), page["rest_luck_num"].toInt()) << "the luck starts again from zero";
}

TEST_F(LuckServers, TheFirstLimitedHeroDrawOfADayIsFree) {
    setMachineDate(heroes);
    // The next midnight follows from the machine date, so the date is set first. The two moments
    // lie only 20 minutes apart, which proves that the free draw returns with the calendar day and
    // not after 24 hours.
    const double midnight = double(startOfDayMs(currentDay() + 1)) / 1000;
    for (const double time : {midnight - 600, midnight + 600}) {
        setMachineDate(time);
        EXPECT_EQ(ask("activity.limitCard")["free_rest_time"].toInt(), 0);
        ask("activity.LimitDraw", {{"isFree", 1}});
        EXPECT_TRUE(isRefusal(ask("activity.LimitDraw", {{"isFree", 1}})));
    }
}

TEST_F(LuckServers, LuckPagesShowNoBadgeBelowTheirLevel) {
    setMachineDate(heroes + day);  // On this day, the wheel runs as well.
    for (const int level : {19, 20}) {
        player["level"] = level;
        EXPECT_EQ(isSomethingWaiting(player, HubPageId::LimitedHero), level == 20);
        EXPECT_EQ(isSomethingWaiting(player, HubPageId::PalaceWheel), level == 20);
    }
}

TEST_F(LuckServers, LuckRankingPrizesArePaidAfterTheEnd) {
    const struct {
        double from;
        const char* draw;
        std::vector<Json::Entry> values;
        int reason;
    } cases[] = {{heroes, "activity.LimitDraw", {{"isFree", 0}}, 22},
                 {petPool, "activity.luckGetItem", {{"actType", 2}}, 23}};
    for (const auto& [from, draw, values, reason] : cases) {
        setMachineDate(from);
        const auto prizes = [&] {
            settlePassedDeadlines(player);
            return waitingRewards(player, reason);
        };
        // Settles what is already due and empties the set-aside rewards. The second case uses the
        // same player as the first, so earlier prizes would otherwise be counted with the new
        // ones.
        settlePassedDeadlines(player);
        player["setAside"] = Json::array({});
        for (int i = 0; i < 10; ++i) ask(draw, values);
        EXPECT_EQ(prizes().size(), 0u) << "no prizes are paid while the activity runs";
        setMachineDate(from + 5 * day);
        // Settles once more than needed: the checks below settle again, and there must still be a
        // single reward, so a ranking is not paid twice.
        prizes();
        ASSERT_EQ(prizes().size(), 1u) << reason;
        EXPECT_GT(prizes()[0]["item"].listSize(), 0u);
        EXPECT_GT(prizes()[0]["otherData"][0].toInt(), 0);
    }
}

// One recruitment earns just the price of one draw from the common pool. That draw uses up the
// points, so a second is refused, while the ranking still shows the 20 points earned.
TEST_F(LuckServers, RecruitingEarnsPointsForTheHeroPool) {
    const auto pool = [&] { return ask("activity.luckInfo")["rtnObj"]; };
    setMachineDate(heroPool);
    ask("shop.wine", {{"t", 2}, {"n", 1}});
    EXPECT_EQ(pool()["costType"].toInt(), 1);
    EXPECT_EQ(pool()["point"].toInt(), pool()["cost"][0].toInt());
    EXPECT_EQ(ask("activity.luckGetItem", {{"actType", 1}})["rtnObj"]["point"].toInt(), 0);
    EXPECT_TRUE(isRefusal(ask("activity.luckGetItem", {{"actType", 1}})));
    EXPECT_EQ(ask("activity.luckRank")["rtnObj"]["point"].toInt(), 20) << "the ranking counts all points ever earned";
}

TEST_F(LuckServers, RefusedLuckRequestsNameTheReason) {
    const struct {
        double when;
        const char* request;
        std::vector<Json::Entry> values;
        const char* says;
    } cases[] = {{heroes + 3 * day, "activity.rouletteOp", {{"num", 10}}, "今日次数已用完"},
                 {heroes, "activity.guessing", {}, "今日次数已用完"},
                 {heroes, "activity.petchouka", {{"n", 1}}, "活动已经结束"},
                 {heroes, "activity.luckGetItem", {{"actType", 1}}, "活动已经结束"}};
    for (const auto& [when, request, values, says] : cases) {
        setMachineDate(when);
        int code = 0;
        // Repeats the request until an error code appears, since some limits are reached only
        // after several tries. After 100 requests without a refusal the code stays 0 and the
        // comparison of the texts fails.
        for (int i = 0; i < 100 && code == 0; ++i) code = ask(request, values)["errCode"].toInt();
        EXPECT_EQ(errorText(code), says) << request;
    }
    // Returns to the moment of the first case, where turns of ten used up the day's tries. A
    // single turn must still succeed with one prize.
    setMachineDate(heroes + 3 * day);
    EXPECT_EQ(ask("activity.rouletteOp", {{"num", 1}})["itemAry"].listSize(), 1u)
        << "the free turn does not count among the tries";
}
