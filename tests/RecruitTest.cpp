/*
 * Plays through the shop's recruiting tab and checks its prices, countdowns, payments, badge and
 * need for bag space. The tests set up a TestGame by editing the account or by fixing the reply to
 * a request, then tap buttons and let time pass. Results are read from three places: the screen,
 * the player's values and the number of requests sent. The "shop" "stat" reply brings the waits
 * until free draws, and "shop" "wine" is the draw itself, so a fixed reply has to be in place
 * before the tap that asks for it.
 */
#include "data/Player.h"
#include "game/Core/BaseScene.h"
#include "game/Core/Broadcast.h"
#include "game/Core/Heartbeat.h"
#include "tests/PlainGame.h"

using enum ScreenId;

namespace {

// Doubled braces come out as single ones, so state("[9, 9]") yields "2": [9, 9] and "3": 3. The
// waits are pasted in as raw JSON and must therefore be a complete array.
std::string state(const std::string& waits, int until = 3) {
    return fmt::format(R"({{"0": "", "1": {{"n": 2, "count": 0}}, "2": {}, "3": {}, "4": [1, 1, 1]}})", waits, until);
}

}  // namespace

TEST(Recruiting, RecruitingIsDisabledUntilItsPricesAreKnown) {
    TestGame game;
    game.answer("shop", "stat", "#cut").open(ShopScreen).seconds(1);
    // A tap on something that cannot be tapped throws, which is how a disabled button is told from
    // an enabled one.
    EXPECT_THROW(game.tap("nbHeroBtn"), Pilot::Failure) << "the button is disabled";
    EXPECT_FALSE(game.sees("免费"));
    game.answer("shop", "stat", state("[0, 0]")).seconds(8);
    EXPECT_TRUE(game.sees("免费")) << "the prices are requested again automatically";
}

TEST(Recruiting, RefusedRecruitingPricesAreRequestedAgainOnReturn) {
    TestGame game;
    // All three ways share one game, so each round first goes back to the home screen and has the
    // prices refused anew; otherwise the prices from the round before could enable the button.
    for (const char* way : {"商城", "tab1", "a screen over it"}) {
        game.open(HomeScreen).answer("shop", "stat", "#refuse 5").open(ShopScreen).seconds(1);
        EXPECT_THROW(game.tap("nbHeroBtn"), Pilot::Failure);
        game.answer("shop", "stat", state("[9, 9]"));
        // The third entry is a description and not a label to tap: a blank scene is pushed over
        // the shop and left again with back().
        if (std::string_view(way).starts_with("a ")) {
            scenes().push(*scenes().topScene(), std::make_unique<BaseScene>(BaseScene::FrameOptions()));
            game.seconds(0.5).back();
        } else {
            game.tap(way);
        }
        game.seconds(1);
        EXPECT_NO_THROW(game.tap("nbHeroBtn")) << way;
    }
}

TEST(Recruiting, RefusedShopTabsLeaveTheRecruitingTabOpen) {
    TestGame game;
    game.answer("shop", "list", "#refuse 5").answer("iap", "vipLvGiftList", "#refuse 5").open(ShopScreen).seconds(0.5);
    for (const char* tab : {"tab2", "tab3"}) {
        game.tap(tab).seconds(0.5);
        EXPECT_TRUE(game.sees("nbHeroBtn")) << tab;
    }
}

TEST(Recruiting, RecruitingBringsLuckOnlyWhileTheHeroPoolIsOpen) {
    // Day 24 shifts the start by 24 * 86400 = 2073600 seconds, which is enough to reach a day with
    // an open hero pool, while day 0 has none.
    for (const auto& [day, lucky] : {std::pair{0, false}, {24, true}}) {
        TestGame game({.startUnixSecondsOverride = TestGame::date + day * 86400});
        game.open(ShopScreen).seconds(0.5).tap("nbHeroBtn").seconds(0.5).tap("showNode").seconds(0.3);
        EXPECT_EQ(game.sees("幸运值+20"), lucky);
    }
}

TEST(Recruiting, RecruitingIsFreeOnceItsCountdownEnds) {
    TestGame game;
    // The first wait belongs to the b label and the second to the a label. 172801 seconds are one
    // more than 48 hours, so the a label still reads 48:00:00 shortly after opening, and the 2
    // seconds of the b label run out during the later wait of 3.
    game.answer("shop", "stat", state("[2, 172801]")).open(ShopScreen).seconds(0.5);
    EXPECT_TRUE(game.sees("服务器倒计时有误"));
    EXPECT_TRUE(game.reads("aCardDelayTimeLabel", "48:00:00后免费"));
    EXPECT_TRUE(game.sees("bCardDelayTimeLabel"));
    EXPECT_EQ(player().badgeCount(Badge::Recruiting), 0);
    game.seconds(3);
    EXPECT_FALSE(game.sees("bCardDelayTimeLabel"));
    EXPECT_EQ(player().badgeCount(Badge::Recruiting), 1);
}

TEST(Recruiting, FreeRecruitingReturnsWhileTheLastHeroIsShown) {
    TestGame game;
    // The first wait is 0, so the opening draw is free as well. The gold of 700 equals the "3" in
    // the draw's reply, which lets the last check prove that neither draw was paid for.
    game.account("gold", 700).answer("shop", "stat", state("[0, 9999]")).open(ShopScreen).seconds(0.5);
    game.answer("shop", "wine", R"({"0": "", "1": [{"id": 147, "objId": "new"}], "2": 9, "3": 700, "4": 3, "5": 9})");
    game.tapAndWait("nbHeroBtn").tap("showNode").seconds(1);
    // The price shows one second after the draw and is gone nine seconds later, without the result
    // being closed in between.
    EXPECT_TRUE(game.sees("oneCoin"));
    game.seconds(9);
    EXPECT_FALSE(game.sees("oneCoin"));
    game.tapAndWait("再招一位");
    EXPECT_FALSE(game.sees("确定")) << "a free draw asks for no gold";
    EXPECT_EQ(game.timesSent("shop", "wine"), 2);
    EXPECT_EQ(player().gold(), 700);
}

TEST(Recruiting, TheRecruitingBadgeAlsoUpdatesOnOtherScreens) {
    TestGame game;
    // One free draw is due after 60 seconds and the other at 3e9, far beyond the test, so the
    // badge can rise by one at most.
    game.account("recruitFree2", TestGame::date + 60).account("recruitFree3", 3e9).open(HeroesScreen).answered();
    EXPECT_EQ(player().badgeCount(Badge::Recruiting), 0);
    // The heartbeat is started by hand here, and the 310 seconds that follow reach well past the
    // 60 second mark.
    heartbeat().startAndFetchNews();
    game.seconds(310).answered();
    EXPECT_EQ(player().badgeCount(Badge::Recruiting), 1);
}

TEST(Recruiting, RecruitingIsRequestedOnlyIfItCanBePaid) {
    // A row holds what the player owns, the one or two buttons to tap and whether a draw request
    // must follow. An empty second button means that the first tap is the whole action. The rows
    // come in pairs around a price: 1499 gold is refused where 1500 is enough, and 13887 where
    // 13888 is.
    const struct {
        int gold, tokens, greatTokens;
        const char *first, *then;
        bool sent;
    } cases[] = {
        {499, 2, 0, "nbHeroBtn", "", false},
        {500, 2, 0, "nbHeroBtn", "", false},  // This is more gold than a day brings, so the player is asked first.
        {500, 2, 0, "nbHeroBtn", "确定", true},
        {1499, 2, 0, "superNBHeroBtn", "oneBtn", false},
        {1500, 2, 0, "superNBHeroBtn", "oneBtn", true},
        {13887, 2, 0, "superNBHeroBtn", "tenBtn", false},
        {13888, 2, 0, "superNBHeroBtn", "tenBtn", true},
        {0, 2, 1, "superNBHeroBtn", "tenBtn", true},
        {13888, 2, 1, "superNBHeroBtn", "tenBtn",
         false},  // The servers may take gold instead of the token, so the player is asked.
        {0, 0, 0, "commonHeroBtn", "", false},
        {0, 1, 0, "commonHeroBtn", "", true},
    };
    for (const auto& [gold, tokens, greatTokens, first, then, sent] : cases) {
        TestGame game;
        // Both free draws are moved far into the future, since a free one would be sent whatever
        // the player owns.
        game.account("gold", gold).account("recruitFree2", 3e9).account("recruitFree3", 3e9);
        // The count given is a change and not a total. For item 4001 it is offset by the 12 the
        // account starts with, so a row with 2 tokens gives -10; item 4015 starts at none and gets
        // the row's count directly.
        for (const int token : {4001, 4015})
            game.give(Json::object({{"t", 7}, {"id", token}, {"n", token == 4001 ? tokens - 12 : greatTokens}}));
        game.open(ShopScreen).seconds(0.5).tap(first).seconds(0.5);
        if (*then) game.tap(then).seconds(0.5);
        EXPECT_EQ(game.timesSent("shop", "wine"), int(sent)) << first << ' ' << then << " with " << gold;
        // Gold must drop exactly when a request was sent. Rows without gold have nothing that
        // could drop, so both sides are made true for them.
        EXPECT_EQ(game.account("gold").toInt() < gold || gold == 0, sent || gold == 0);
    }
}

TEST(Recruiting, RecruitedHeroesAreAddedAndPaidFor) {
    TestGame game;
    // Drawn heroes are appended to the bag, so the old size is also the index of the first new
    // one.
    const int before = int(game.account("bag8").listSize());
    game.account("gold", 20000).account("recruitFree3", 0).open(ShopScreen).seconds(0.5);
    const int free = 2;
    // The badge is set by hand to 2, so that one free draw must lower it to 1 and a second
    // decrease would be noticed.
    player().setBadgeCount(Badge::Recruiting, free);
    const int asked = game.timesSent("usr", "playerInfo");
    game.tap("superNBHeroBtn").tap("oneBtn").seconds(0.5).tap("showNode").seconds(0.5);
    EXPECT_EQ(game.timesSent("usr", "playerInfo"), asked + 1)
        << "the player's values are fetched, because new heroes may raise the power";
    EXPECT_EQ(player().badgeCount(Badge::Recruiting), free - 1);
    // Unlike the tenBtn reached through superNBHeroBtn, the one beside the drawn heroes asks for
    // confirmation before it spends gold.
    game.tap("tenBtn").seconds(0.3).tap("确定").seconds(0.5).tap("showNode").seconds(0.5);
    EXPECT_EQ(player().badgeCount(Badge::Recruiting), free - 1) << "paid draws do not change the badge for free ones";
    const Json heroes = game.account("bag8");
    ASSERT_EQ(int(heroes.listSize()), before + 11);
    EXPECT_GE(heroes[before]["star"].toInt(), 5) << "the first great recruit has at least five stars";
    // One free draw and ten paid ones add 11 heroes, but only the ten cost gold: 20000 - 13888 =
    // 6112.
    EXPECT_EQ(player().gold(), 20000 - 13888);
    game.tap("exitBtn").open(HeroesScreen).seconds(0.5);
    EXPECT_EQ(int(player().heroes().all().size()), before + 11);
}

TEST(Recruiting, GreatTokensAreDeductedOnlyIfTheServersTookThem) {
    TestGame game;
    game.account("gold", 20000).give(Json::parse(R"({"t": 7, "id": 4015, "n": 2})")).open(ShopScreen).seconds(0.5);
    // The reply leaves 6112 gold, which is 20000 - 13888, so the servers took gold and both tokens
    // must still be there.
    game.answer("shop", "wine", R"({"0": "", "1": [{"id": 1, "objId": "a"}], "2": 0, "3": 6112, "4": 3})");
    game.tap("superNBHeroBtn").tap("tenBtn").seconds(0.5).tapAndWait("确定");
    game.tap("showNode").seconds(0.5);
    EXPECT_TRUE(game.sees("拥有：2")) << game.pilot.screenDescription();
}

TEST(Recruiting, RecruitingNeedsRoomForEveryHero) {
    TestGame game;
    const int held = int(game.account("bag8").listSize());
    // With held + 9 places, nine are free, one too few for ten heroes. The request must not even
    // be sent.
    game.account("gold", 20000).account("room8", Json::object({{"places", held + 9}, {"cost", 50}, {"more", 10}}));
    game.open(ShopScreen).seconds(0.5).tap("superNBHeroBtn").tap("tenBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("武将背包位置不足十个"));
    EXPECT_EQ(game.timesSent("shop", "wine"), 0);
    game.account("room8", Json::object({{"places", held + 10}, {"cost", 50}, {"more", 10}}));
    // The account was changed behind the game's back, so the hero list is marked outdated to have
    // the new number of places noticed.
    player().markItemsOutdated(ItemKind::Hero);
    game.tap("superNBHeroBtn").tap("tenBtn").seconds(0.5);
    EXPECT_EQ(game.timesSent("shop", "wine"), 1) << "exactly ten free places are enough";
    game.seconds(2).tap("showNode").seconds(0.5).tap("exitBtn").seconds(0.5).tap("commonHeroBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("武将背包已满"));
    game.tapAndWait("扩展空间").tapAndWait("确定");
    // One of the three requests is the tenfold draw, which leaves two for the common draw that was
    // interrupted by the full bag.
    EXPECT_EQ(game.timesSent("shop", "wine"), 3) << "the draw continues once room was bought";
}

TEST(Recruiting, TenGreatRecruitsIncludeOneOfAtLeastFiveStars) {
    TestGame game;
    // The gold has to last for seven tenfold draws, one before the loop and one at the end of each
    // round: 7 * 13888 = 97216.
    game.account("gold", 200000).account("room8", Json::object({{"places", 999}, {"cost", 50}, {"more", 10}}));
    int before = int(game.account("bag8").listSize());
    game.open(ShopScreen).seconds(0.5).tap("superNBHeroBtn").tap("tenBtn");
    for (int round = 0; round < 6; ++round) {
        game.seconds(0.5).tap("showNode").seconds(0.5);
        const Json heroes = game.account("bag8");
        int best = 0;
        // The index keeps its value between rounds, so the best star count covers just the heroes
        // added since the last check.
        for (; before < int(heroes.listSize()); ++before) best = std::max(best, heroes[before]["star"].toInt());
        EXPECT_GE(best, 5);
        game.tap("tenBtn").seconds(0.3).tap("确定");
    }
}
