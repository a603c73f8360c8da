#include "data/Player.h"
#include "game/Player/OwnLineUp.h"
#include "game/Tower/Tower.h"
#include "tests/TestGame.h"

using enum GAME_STATE;

namespace {

// Who climbs fights with his usual line-up, and comes back.
void climb(TestGame& game, const std::string& guardian) {
    game.tap(guardian).seconds(1).tap("enterBtn").seconds(1).tap("startBtn").seconds(1);
}

}  // namespace

TEST(TowerTest, FloorsAreWonInOrderAndTheirChestsTakenOnTheWay) {
    TestGame game;
    game.open(STATE_HUASHAN).seconds(0.5);
    ASSERT_EQ(tower().guardians.size(), std::size_t(Tower::floors));
    EXPECT_LT(tower().floor, 0);
    game.drag({320, 700}, {320, 200}).seconds(1);
    EXPECT_TRUE(game.sees(tower().guardians[0].name)) << "nobody looks far above himself";
    climb(game, tower().guardians[0].name);
    EXPECT_EQ(game.account("towerFloor").toInt(), 1);
    const Squad sent = squadFrom(game.sent("swordfight", "fight")["fmt"].toString());
    EXPECT_EQ(sent.size(), ownLineUp().fighters().size());
    for (const LineUpHero& hero : ownLineUp().fighters())
        EXPECT_TRUE(std::ranges::count(sent, Chosen{hero.object.text(), hero.cell})) << hero.name();

    game.open(STATE_HUODONG).open(STATE_HUASHAN).seconds(4);
    game.tap(tower().guardians[1].name).seconds(0.5);
    EXPECT_TRUE(game.sees("请先领取下方宝箱"));
    const long long silver = game.account("silver").toLong();
    game.tap("chest", "pinzhikuangliuguang_lan").seconds(1);
    EXPECT_EQ(game.account("silver").toLong(), silver + 10000 + 160 * 38 + 4875);
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
}

TEST(TowerTest, WoundsLastUntilTheClimbBeginsAnew) {
    TestGame game;
    game.open(STATE_HUASHAN).seconds(0.5);
    game.account("towerFloor", 3).account("towerTaken", Value::array({1, 2, 3}));
    const std::string hero = tower().heroes[0].object;
    game.account("towerLives", Value::object({{hero, 0}}));
    game.open(STATE_HUODONG).open(STATE_HUASHAN).seconds(0.5);
    EXPECT_TRUE(tower().heroes[0].dead());
    game.tap("resetBtn").seconds(0.5).tap("确定").seconds(1);
    EXPECT_FALSE(tower().heroes[0].dead());
    EXPECT_LT(tower().floor, 0);
    EXPECT_EQ(tower().freeBeginnings, 0);
}

TEST(TowerTest, AChestThatWasLeftBehindWaitsAmongTheRewards) {
    TestGame game;
    game.account("towerFloor", 3).account("towerTaken", Value::array({1, 2})).open(STATE_HUASHAN).seconds(4);
    game.tap("resetBtn").seconds(0.5).tap("确定").answered();
    const Value aside = game.account("setAside")[0];
    EXPECT_EQ(aside["otherData"][0].toInt(), 3);
    EXPECT_GT(aside["item"].size(), 0u);
}

TEST(TowerTest, AChestWhoseAnswerGotLostIsOpen) {
    TestGame game;
    game.account("towerFloor", 1).open(STATE_HUASHAN).seconds(4);
    game.answer("swordfight", "award", "#lost").tap("chest", "pinzhikuangliuguang_lan").answered().seconds(1);
    EXPECT_TRUE(tower().taken.contains(1));
}

TEST(TowerTest, StonesAreExchangedInItsShop) {
    TestGame game;
    game.open(STATE_HUASHAN).seconds(0.5).tap("shop_btn").answered().seconds(1);
    EXPECT_TRUE(game.sees("buyBtn"));
    game.back().seconds(1);
    EXPECT_TRUE(game.sees("resetBtn"));
}
