/*
 * Checks the tower from two sides: the TEST cases play through the screens with a TestGame, while
 * the TEST_F cases send requests straight to the servers with ask. The screen tests set tower
 * fields in the account, open the tower so that it loads them, and compare what tower() holds,
 * what the screen shows and what the account contains. Where the account changes while the tower
 * is open, the test leaves the screen and opens it again.
 */
#include "data/Player.h"
#include "game/Player/OwnLineUp.h"
#include "game/Tower/Tower.h"
#include "standin/Tokens.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using enum ScreenId;
using TowerServers = ServerTest;

namespace {

// Fights this guardian with the usual line-up.
void climb(TestGame& game, const std::string& guardian) {
    game.tap(guardian).seconds(1).tap("enterBtn").seconds(1).tap("startBtn").seconds(1);
}

}  // namespace

TEST(TowerTest, TowerFloorsOpenInOrderOnceTheirChestsAreClaimed) {
    TestGame game;
    game.open(TowerScreen).seconds(0.5);
    ASSERT_EQ(tower().guardians.size(), std::size_t(Tower::floorCount));
    EXPECT_FALSE(tower().hasStartedClimb);
    game.drag({320, 700}, {320, 200}).seconds(1);
    EXPECT_TRUE(game.sees(tower().guardians[0].name)) << "the view stays near the current floor";
    climb(game, tower().guardians[0].name);
    EXPECT_EQ(game.account("towerFloor").toInt(), 1);
    const Squad sent = squadFromText(game.sent("swordfight", "fight")["fmt"].toString());
    // Equal sizes, together with a match for the id and cell of each hero, mean that nobody is
    // missing, added or moved.
    EXPECT_EQ(sent.size(), ownLineUp().heroes().size());
    for (const LineUpHero& hero : ownLineUp().heroes())
        EXPECT_TRUE(std::ranges::count(sent, SquadMember{hero.instanceId.text(), hero.cell})) << hero.name();

    game.open(ChallengesScreen).open(TowerScreen).seconds(4);
    game.tap(tower().guardians[1].name).seconds(0.5);
    // The text tells the player to claim the chest first: floor 1 is won, but its unclaimed chest
    // still bars the second guardian.
    EXPECT_TRUE(game.sees("请先领取下方宝箱"));
    const long long silver = game.account("silver").toLong();
    game.tap("chest", "pinzhikuangliuguang_lan").seconds(1);
    // The gain is 20,955 silver in all, and the player's own copy of the amount must agree with
    // the account afterwards.
    EXPECT_EQ(game.account("silver").toLong(), silver + 10000 + 160 * 38 + 4875);
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
}

TEST(TowerTest, WoundsLastUntilTheTowerIsRestarted) {
    TestGame game;
    game.open(TowerScreen).seconds(0.5);
    // All three chests count as taken, so this restart leaves none behind, unlike the one in the
    // next test.
    game.account("towerFloor", 3).account("towerTaken", Json::array({1, 2, 3}));
    const std::string hero = tower().candidates[0].instanceId;
    game.account("towerLives", Json::object({{hero, 0}}));
    game.open(ChallengesScreen).open(TowerScreen).seconds(0.5);
    EXPECT_TRUE(tower().candidates[0].isDead());
    game.tap("resetBtn").seconds(0.5).tap("确定").seconds(1);
    EXPECT_FALSE(tower().candidates[0].isDead());
    EXPECT_FALSE(tower().hasStartedClimb);
    EXPECT_EQ(tower().highestWonFloorThisClimb, 0);
    EXPECT_EQ(tower().remainingFreeRestarts, 0);
}

TEST(TowerTest, ForgottenTowerChestsMoveToTheRewardCentre) {
    TestGame game;
    // Floor 3 is won but its chest is not among those taken, so the restart must set aside a
    // reward marked with floor 3.
    game.account("towerFloor", 3).account("towerTaken", Json::array({1, 2})).open(TowerScreen).seconds(4);
    game.tap("resetBtn").seconds(0.5).tap("确定").answered();
    const Json aside = game.account("setAside")[0];
    EXPECT_EQ(aside["otherData"][0].toInt(), 3);
    EXPECT_GT(aside["item"].listSize(), 0u);
}

TEST(TowerTest, TowerChestsAreClaimedEvenIfTheReplyIsLost) {
    TestGame game;
    game.account("towerFloor", 1).open(TowerScreen).seconds(4);
    game.answer("swordfight", "award", "#lost").tapAndWait("chest", "pinzhikuangliuguang_lan");
    EXPECT_TRUE(tower().floorsWithClaimedChest.contains(1));
}

TEST(TowerTest, TheTowerShopOpensAndLeadsBack) {
    TestGame game;
    game.open(TowerScreen).seconds(0.5).tapAndWait("shop_btn");
    EXPECT_TRUE(game.sees("buyBtn"));
    game.back().seconds(1);
    EXPECT_TRUE(game.sees("resetBtn"));
}

TEST_F(TowerServers, RestartingTheTowerCostsMoreAfterAHighClimb) {
    player["gold"] = 100'000;
    const auto price = [&] { return ask("swordfight.enterSword")["resetGold"].toLong(); };
    const long long first = price();
    player["towerFloor"] = player["towerBest"] = 15;
    EXPECT_GT(price(), first + 500);
    for (const Json& prize : designTable("data_lunjian_lunjian").find(15)["itemid"]) EXPECT_NE(prize.toInt(), 4015);
}

TEST_F(TowerServers, ExtraTowerRestartsLastUntilTheyAreUsed) {
    const auto climbs = [&] { return ask("swordfight.enterSword")["resetTimes"].toInt(); };
    const int usual = climbs();
    addTowerRestarts(player, 1);
    later(86'400);
    EXPECT_EQ(climbs(), usual + 1);
    // There are usual + 1 restarts by now. If usual is 1, the first reply counts 1 left and the
    // second 0.
    for (int left = usual; left >= 0; --left) {
        player["towerFloor"] = 1;
        EXPECT_EQ(ask("swordfight.reset")["resetTimes"].toInt(), left);
    }
}

TEST_F(TowerServers, TowerOpponentsHaveSixHeroes) {
    player["towerEnemies"] = Json();
    const Json enemies = ask("swordfight.enterSword")["enemies"];
    // The loop below would pass on an empty list, so the number of opponents is asserted first.
    ASSERT_EQ(enemies.listSize(), 15u);
    for (const Json& enemy : enemies) EXPECT_EQ(enemy["cards"].listSize(), 6u) << enemy["name"];
}
