/*
 * Tests dungeons from two sides. The tests with a TestGame tap through the screens by their
 * visible texts, while account() changes what the server knows and answer() replaces single
 * replies. Those on DungeonServers skip the screens, ask the server directly and read its raw
 * replies. There a battle is asked for wave by wave: the reply holds the record under "2", the
 * rewards under "3" and the outcome under "5". Tries are limited per day, so these tests move the
 * time on where they need many fights.
 */
#include <map>
#include <set>

#include "data/Levels.h"
#include "data/Player.h"
#include "engine/Clock.h"
#include "game/Dungeon/Dungeons.h"
#include "game/Dungeon/RobberyPopups.h"
#include "standin/LineUp.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"
#include "ui/UiController.h"

using enum ScreenId;
using DungeonServers = ServerTest;

namespace {

constexpr int activities = int(DungeonKind::ActivityDungeon), trueBodies = int(DungeonKind::TrueBodyDungeon);

// Plays a battle wave by wave up to its result.
void fightOut(TestGame& game) {
    // Looks every half second and gives up after 200 rounds, about 100 seconds of game time, so a
    // battle without an end fails the test instead of hanging it.
    for (int i = 0; i < 200 && !game.sees("confirmBtn"); ++i) {
        if (game.sees("skipBtn")) game.tap("skipBtn");
        game.seconds(0.5);
    }
    game.seconds(1);
}

// In the elite tests three tries are free each day and bought ones are added: 3 used leave none,
// and 8 used with 5 bought leave none either.
Json triesUsed(int used, int bought = 0) {
    return Json::object({{"day", 99999}, {"used", used}, {"bought", bought}});
}

}  // namespace

TEST(Dungeons, TheSilverOfARobberyGrowsWithTheDamage) {
    const TestGame game;
    // The reward jumps at some amounts, from 15 at 4999 to 15000 at 5000, and creeps in between,
    // from 32500 at 10000 to 32508 at 15000. It no longer grows between the last two rows.
    const std::pair<long long, long long> cases[] = {
        {0, 0},         {1, 1},         {4999, 15},          {5000, 15000},
        {10000, 32500}, {15000, 32508}, {1'000'000, 342500}, {9'000'000, 342500}};
    for (const auto& [damage, silver] : cases) EXPECT_EQ(robberySilver(damage), silver) << damage;
}

TEST(Dungeons, AWonEliteDungeonOpensTheNextAndTakesATry) {
    TestGame game;
    game.open(DungeonsScreen).tap("温酒之约").seconds(0.5);
    EXPECT_FALSE(game.sees("fightBtn")) << "The dungeon before it is not won yet.";
    // Remembered before the fight, because the same 9000 must show up in the result, in the
    // server's account and in the client's own balance.
    const long long silver = game.account("silver").toLong();
    game.tap("许都禁宫").tap("fightBtn");
    fightOut(game);
    EXPECT_TRUE(game.reads("coinLabel1", "银币 +9000"));
    EXPECT_EQ(game.account("silver").toLong(), silver + 9000);
    game.tap("confirmBtn").pilot.waitUntilVisible("今日剩余次数：2", 5);
    EXPECT_TRUE(game.sees("神射北海"));
    EXPECT_EQ(player().badgeCount(Badge::EliteDungeon), 2);
    EXPECT_EQ(player().silver(), silver + 9000);

    // The win before took a try, from three to two. With so little attack the second fight leaves
    // two, so a fight that is not won costs none.
    game.account("attack", 100).tap("温酒之约").tap("fightBtn");
    fightOut(game);
    game.tap("confirmBtn").pilot.waitUntilVisible("今日剩余次数：2", 5);
    EXPECT_EQ(game.account("eliteCleared").toInt(), 5);
}

TEST(Dungeons, TheGuideFindsTheNextDungeonInASmallWindow) {
    TestGame game;
    game.pilot.resizeWindow(640, 853);
    game.open(DungeonsScreen);
    EXPECT_TRUE(guideTargets().findVisible("jingying_fuben_chuchumaolu"));
}

TEST(Dungeons, DungeonTriesCanBeBoughtWhenNoneAreLeft) {
    TestGame game;
    game.open(DungeonsScreen).tap("plusBtn");
    EXPECT_TRUE(game.sees("您当前挑战次数未用完"));
    // The detour over the home screen makes the dungeon screen open anew, so that it shows the
    // changed account.
    game.account("eliteTries", triesUsed(3)).open(HomeScreen).open(DungeonsScreen).tap("许都禁宫");
    EXPECT_TRUE(game.sees("今日挑战次数已用完"));

    game.tap("plusBtn").answered();
    // Changes the client's balance only. One purchase costs 50, so 49 must be turned down on the
    // spot.
    player().updateMoney({.gold = 49});
    game.tap("确定");
    EXPECT_TRUE(game.sees("元宝不足"));
    player().updateMoney({.gold = 50});
    game.answer("actbattle", "buyElite", "#refuse 800004").tap("确定").frames(20);
    EXPECT_TRUE(game.sees("购买1次")) << "A refusal must leave the popup open.";
    game.answer("actbattle", "buyElite", "").tap("确定").gone("购买1次").seconds(0.5);
    EXPECT_TRUE(game.reads("triesLabel", "今日剩余次数：1"));
    // This is the server's balance after the purchase. It replaces the 50 that were set only in
    // the client.
    EXPECT_EQ(player().gold(), 5230);

    game.account("eliteTries", triesUsed(8, 5)).open(HomeScreen).open(DungeonsScreen);
    game.tap("plusBtn").tap("确定");
    EXPECT_TRUE(game.sees("今日购买次数已用完"));
    // Only the refused and the accepted purchase were sent. The attempts with 49 gold and with all
    // five purchases used up ended in the client.
    EXPECT_EQ(game.timesSent("actbattle", "buyElite"), 2);
}

TEST(Dungeons, DungeonTriesAreRenewedAtMidnightOnAnOpenScreen) {
    TestGame game;
    // The popup has to be open before midnight, or its closing further down would prove nothing.
    game.account("eliteTries", triesUsed(3)).open(DungeonsScreen).tap("plusBtn").pilot.expectVisible("购买1次");
    game.account("eliteTries", triesUsed(0));
    // The server's tries were renewed just before, so after this day has passed the open screen
    // must fetch them by itself.
    theClock().addElapsedTime(0, 24 * 3600);
    game.pilot.waitUntilVisible("今日剩余次数：3", 60);
    EXPECT_FALSE(game.sees("购买1次")) << "The offer must close, since there are new tries.";
}

TEST(Dungeons, ActivityDungeonsAreFoughtAtUnlockedLevels) {
    TestGame game;
    game.account("allDungeons", 1).open(DungeonsScreen, activities).tap("兵甲迷城").seconds(0.5);
    EXPECT_TRUE(game.reads("levelLabel", "43级开放", "普通"));

    // Reports a bag with 80 things in 10 places, which must stop the player before the battle.
    game.answer("actbattle", "check", R"([{"type": 7, "size": 10, "cost": 50, "curCnt": 80}])");
    game.tap("挑战", "简单").frames(20);
    EXPECT_TRUE(game.sees("背包已满"));
    // From here the battle request itself is cut, so the attempts in the loop get past the bag
    // check but never lead to a battle.
    game.tap("closeBtn").answer("actbattle", "actPve", "#cut");
    // Five ways to say that no bag is full. Each must let the player go on, and none of the five
    // cut battles may use up a try.
    for (const char* none : {"[]", "{}", "null", R"({"0": ""})", R"({"err": "", "errCode": 0, "rtnObj": []})"})
        game.answer("actbattle", "check", none).tap("挑战", "简单").seconds(1).tap("离开").seconds(1);
    EXPECT_TRUE(game.reads("triesLabel", "今日剩余次数：2")) << "No battle took place.";
    game.answer("actbattle", "actPve", "").tap("挑战", "简单");
    fightOut(game);
    game.tap("confirmBtn").seconds(1);
    EXPECT_TRUE(game.reads("triesLabel", "今日剩余次数：1"));
    EXPECT_EQ(game.sent("actbattle", "actPve")["npcLv"].toInt(), 1);
    EXPECT_EQ(player().badgeCount(Badge::ActivityDungeon), 11);
}

TEST(Dungeons, LockedActivityDungeonsAreNotCountedInTheBadge) {
    TestGame game;
    // Level 26 is below the level of one of the dungeons, although allDungeons is set. The badge
    // is checked as counted on this screen and again after the home screen has heard from the
    // servers.
    game.account("allDungeons", 1).account("level", 26).open(DungeonsScreen, activities).seconds(0.5);
    EXPECT_EQ(player().badgeCount(Badge::ActivityDungeon), 10) << "The armoury opens at level 28.";
    game.open(HomeScreen).seconds(3).answered();
    EXPECT_EQ(player().badgeCount(Badge::ActivityDungeon), 10) << "The servers must count the same.";
}

TEST(Dungeons, LockedDungeonsSayWhenTheyOpen) {
    TestGame game;
    game.open(DungeonsScreen);
    EXPECT_FALSE(game.sees("真身副本")) << "This tab must be hidden at the player's level.";
    // One level short of the 25 that the message names.
    player().updateStats({.level = 24});
    game.tap("活动副本");
    EXPECT_TRUE(game.sees("25级开启活动副本"));
    EXPECT_TRUE(game.sees("许都禁宫")) << "The previous page must stay open.";
    // Takes the level from the unlock table, so the test still holds if that table changes.
    game.account("grow", unlockLevelIfSlotExists(Feature::TrueBodyDungeons, 0)).open(HomeScreen).seconds(0.5);
    game.open(DungeonsScreen, trueBodies);
    EXPECT_TRUE(game.sees("真身副本")) << "The tab must appear at its level.";
    game.tap("刘备");
    EXPECT_TRUE(game.sees("提升至50级"));
    // Two used tries exhaust this kind of dungeon, unlike the three of the elite dungeons.
    game.account("bodyTries", triesUsed(2)).open(HomeScreen).open(DungeonsScreen, trueBodies).tap("赵云");
    EXPECT_TRUE(game.sees("今日真身副本次数已用完"));
}

TEST(Dungeons, ADungeonMissingInTheTablesIsLeftOutAndReported) {
    TestGame game;
    // Dungeon 2 is in the tables and 99 is not, so one of the two must remain while the other is
    // reported.
    game.answer("actbattle", "actPveState", R"({"1": {"2": {"openCnt": 1}, "99": {"openCnt": 1}}})");
    game.open(DungeonsScreen, activities);
    EXPECT_TRUE(game.sees("表里没有此id: 99"));
    EXPECT_EQ(dungeons().activityDungeons().size(), 1u);
}

TEST(Dungeons, TheMostGiftedHeroesAreOfferedFirst) {
    TestGame game;
    const auto hero = [](const char* id, int card, int cls, int level) {
        return fmt::format(R"({{"cardId": "{}", "resId": {}, "cls": {}, "level": {}, "pos": 0}})", id, card, cls,
                           level);
    };
    // The heroes arrive almost in the expected order, but the second 107 comes after 104 and has
    // to move ahead of it.
    game.answer("actbattle", "actDetail",
                fmt::format(R"({{"cards": [{}, {}, {}, {}, {}], "attrack": 1, "level": 38}})", hero("a", 147, 0, 40),
                            hero("b", 107, 0, 9), hero("c", 104, 0, 9), hero("d", 107, 0, 9), hero("e", 1, 0, 1)));
    game.open(DungeonsScreen, activities).tap("兵甲迷城").seconds(0.5).tap("lineUpBtn").seconds(0.5);
    const std::string screen = game.pilot.screenDescription();
    std::size_t last = 0;
    for (const char* name : {"云中客", "赵云", "赵云", "关羽", "王二虎"}) {
        // Each search starts just behind the previous match. This checks the order and also makes
        // the second 赵云 a different entry from the first.
        const std::size_t next = screen.find(name, last);
        ASSERT_NE(next, screen.npos) << name << " in " << screen;
        last = next + 1;
    }
}

TEST_F(DungeonServers, EliteDungeonsDropEverythingThatTheyShow) {
    std::set<int> shown, won;
    for (const Json& id : designTable("data_jingyingfuben_jingyingfuben").find(1)["arr_icon"]) shown.insert(id.toInt());
    // Five days with three tries of three waves give 45 replies to collect rewards from. The step
    // to the next day renews the tries.
    for (int day = 0; day < 5; ++day, later(86400))
        for (int tries = 0; tries < 3; ++tries)
            for (int wave = 1; wave <= 3; ++wave)
                for (const Json& thing : ask("actbattle.elitePve", {{"id", 1}, {"npc", wave}})["3"])
                    won.insert(thing["id"].toInt());
    // Equal sets rule out both a shown item that never dropped and a dropped one that was not
    // shown.
    EXPECT_EQ(won, shown);
}

TEST_F(DungeonServers, ActivityDungeonsAreMostlyWonAtTheirRecommendedPower) {
    player["allDungeons"] = 1;
    player["level"] = 80;
    int won = 0, fought = 0;
    std::string squad;
    // Builds the line-up as pairs of hero id and cell. A pos of 0 means that the hero is not
    // placed and is left out; without a cell of its own, the hero stands at its pos.
    for (const Json& hero : player.itemsIn(BagKind::Hero))
        if (const int place = hero["pos"].toInt())
            squad +=
                fmt::format("{}[{},{}]", squad.empty() ? "" : ",", hero["_id"].toString(), hero["cell"].toInt(place));
    for (const Json& row : designTable("data_huodongfuben_huodongfuben").rows())
        for (int grade = 1; row["id"].toInt() > 1 && grade <= 4; ++grade, ++fought) {
            // The recommended powers are stored from index 0, while grades count from 1.
            scaleLineUpToPower(player, row["arr_fight"][grade - 1].toLong());
            later(86400);
            Json told;
            // A further wave is asked for only if the last one was won, so told ends up as the
            // reply of the final or the lost wave.
            for (int wave = 1; wave <= 3 && (wave == 1 || told["5"][0].toInt() > 0); ++wave)
                told = ask("actbattle.actPve",
                           {{"aid", row["id"]}, {"npcLv", grade}, {"npc", wave}, {"fmt", "[" + squad + "]"}});
            // Rewards in the last reply mark a battle as won.
            won += told["3"].listSize() > 0;
        }
    // Demands three wins in four fights without dividing: of 20 fights, at least 15.
    EXPECT_GE(won * 4, fought * 3) << won << " of " << fought;
}

TEST_F(DungeonServers, ActivityDungeonsShareNoOpponents) {
    player["allDungeons"] = 1;
    std::map<int, int> homes;
    for (int dungeon = 2; dungeon <= 6; ++dungeon) {
        const std::vector<Json::Entry> first = {{"aid", dungeon}, {"npcLv", 1}, {"npc", 1}, {"fmt", "[[hero1,2]]"}};
        for (const Json& one : ask("actbattle.actPve", first)["2"][0]["d"][0]["f2"])
            EXPECT_EQ(homes.try_emplace(one["id"].toInt(), dungeon).first->second, dungeon) << one["id"];
    }
    // Empty replies would pass the loop unnoticed, so enough different opponents must have been
    // seen.
    EXPECT_GT(homes.size(), 10u);
}

TEST_F(DungeonServers, FallenHeroesAreMissingInTheNextWave) {
    player["eliteCleared"] = 5;
    int fallen = 0;
    // Whether a hero falls depends on the fight, so it is repeated until one does, at most 20
    // times.
    for (int fights = 0; fights < 20 && fallen == 0; ++fights) {
        std::set<int> left;
        // The reply names the wave to follow as one less than its number: after a 1, wave 2 is
        // fought. A value of 0 ends the battle, and next starts at 1 only to enter the loop.
        for (int wave = 1, next = 1; next > 0; wave = next + 1) {
            const Json reply = ask("actbattle.elitePve", {{"id", 6}, {"npc", wave}}), record = reply["2"][0];
            std::set<int> come;
            for (const Json& hero : record["d"][0]["f1"]) come.insert(hero["pos"].toInt());
            // The heroes who come must be exactly those who survived the wave before. The first
            // wave has nothing to compare with.
            EXPECT_TRUE(wave == 1 || come == left) << "wave " << wave;
            left.clear();
            for (const auto& [place, life] : record["f1"].entries())
                if (life.toLong() > 0) left.insert(place.toInt());
            next = reply["5"][2].toInt();
            // The fallen count only if another wave follows, because only then is their absence
            // checked.
            if (next > 0) fallen += int(come.size() - left.size());
        }
    }
    EXPECT_GT(fallen, 0) << "No hero fell in any fight, so nothing was tested.";
}
