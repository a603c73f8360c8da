/*
 * Drives the screens for what a guild does together: the boss that is summoned for the guild's
 * funds, and the dungeon with its fights, damage list and chests. A test opens a screen, changes
 * the game's own data with ownGuild().applyUpdate() or the server's reply with answer(), and
 * checks the texts and the current screen. The two GuildStagePopup tests at the end pass their
 * data in directly. Waits matter between the steps, as popups, messages and repeated requests need
 * this time.
 */
#include "data/NoticeNames.h"
#include "game/Core/Navigator.h"
#include "game/Guild/GuildBossHallPopup.h"
#include "game/Guild/GuildStagePopup.h"
#include "game/Player/Guild.h"
#include "tests/UiStand.h"

using enum ScreenId;

namespace {

// Tests what guilds do together, with the guild of the stand-in servers.
struct GuildEvents : testing::Test {
    // The member game is built before this body runs, although it is declared below, so the guild
    // screen opens in a finished game.
    GuildEvents() { game.open(GuildScreen); }
    TestGame game;
};

}  // namespace

TEST_F(GuildEvents, GuildLeadersSummonTheBossForGuildFunds) {
    const long long funds = ownGuild().funds();
    openGuildBossFightOrHall(*scenes().topScene());
    game.seconds(1);
    // An update changes only the fields it names. The last one below relies on this: it restores
    // the funds and leaves the player the leader, who alone sees open_btn.
    ownGuild().applyUpdate({.post = GuildPost::Member});
    game.frames(1);
    EXPECT_FALSE(game.sees("open_btn"));
    EXPECT_TRUE(game.sees("等待帮主开启"));
    ownGuild().applyUpdate({.post = GuildPost::Leader, .funds = 10});
    game.tap("open_btn").frames(2);
    EXPECT_TRUE(game.sees("帮派资金不足"));
    ownGuild().applyUpdate({.funds = funds});
    game.tap("open_btn").seconds(0.3).tap("确定").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), GuildBossScreen);
    EXPECT_LT(ownGuild().funds(), funds);

    game.tap("attackBtn").seconds(1).tap("skipBtn").seconds(3).tap("确定").seconds(1);
    EXPECT_TRUE(game.sees("您已攻击1次"));
    game.tap("排行").seconds(1);
    EXPECT_TRUE(game.sees("云中客"));
    game.tap("closeBtn").seconds(1).back().seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), GuildScreen);

    // While the boss is awake, the same call leads to the fight instead of the hall.
    openGuildBossFightOrHall(*scenes().topScene());
    game.seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), GuildBossScreen) << "The boss must still be there.";
}

TEST_F(GuildEvents, ASummonsWithALostReplyStillLeadsToTheGuildBoss) {
    openGuildBossFightOrHall(*scenes().topScene());
    game.seconds(1).answer("union", "bossCreate", "#lost").tap("open_btn").seconds(0.3).tap("确定").seconds(2);
    EXPECT_EQ(navigator().currentScreenId(), GuildBossScreen);
    // A repeated summons could be paid twice, so the game must find the woken boss without sending
    // the request again.
    EXPECT_EQ(game.timesSent("union", "bossCreate"), 1);
}

TEST_F(GuildEvents, TheWaitingHallShowsThatTheGuildBossHasWoken) {
    openGuildBossFightOrHall(*scenes().topScene());
    game.seconds(1);
    ownGuild().applyUpdate({.post = GuildPost::Member});
    game.frames(1);
    EXPECT_FALSE(game.sees("前往讨伐"));
    // State 2 is a woken boss. The hall is already open, so it must ask again within the 6 seconds
    // to offer the way to the fight.
    game.answer(
        "union", "bossHistory",
        R"({"err": "", "rtnObj": {"state": 2, "templeLevel": 5, "dragonLevel": 25, "curUnionMoney": 100, "jobType": 0}})");
    game.seconds(6).tap("前往讨伐").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), GuildBossScreen);
}

TEST_F(GuildEvents, ReloadingTheBossHallDoesNotStartTheFight) {
    openGuildBossFightOrHall(*scenes().topScene());
    game.seconds(1).answer(
        "union", "bossHistory",
        R"({"err": "", "rtnObj": {"state": 2, "templeLevel": 5, "dragonLevel": 25, "curUnionMoney": 100, "jobType": 3}})");
    // The notice makes the hall reload. Opening the hall of a woken boss leads straight to the
    // fight, but a reload may only change what the hall offers.
    postNotice(NoticeKey::offersChanged);
    game.answered().seconds(0.5);
    EXPECT_EQ(navigator().currentScreenId(), GuildScreen);
    EXPECT_TRUE(game.sees("前往讨伐")) << "The hall must show that the boss is awake.";
}

TEST_F(GuildEvents, TheShortcutToASleepingGuildBossOpensItsHall) {
    game.open(HomeScreen).seconds(1).tap("tag_guildboss").seconds(2);
    EXPECT_EQ(navigator().currentScreenId(), GuildScreen);
    EXPECT_TRUE(game.sees("今日挑战情况"));
    game.tap("open_btn").seconds(0.3).tap("确定").seconds(1).back().seconds(1);
    game.open(HomeScreen).seconds(6).tap("tag_guildboss").seconds(2);
    EXPECT_EQ(navigator().currentScreenId(), GuildBossScreen);
}

TEST_F(GuildEvents, TheGuildDungeonIsReloadedAfterALostFightReply) {
    game.open(GuildDungeonScreen).tap("二").seconds(1).tap("飞熊军").seconds(1).tap("enterBtn").seconds(1);
    game.answer("union", "unionFBfight", "#lost").tap("startBtn").seconds(2);
    EXPECT_TRUE(game.sees("云中客造成了"));
    game.tap("closeBtn").seconds(1);
    EXPECT_TRUE(game.reads("today_left_num", "2"));
    // The new window size must not throw the player back to the first chapter; 飞熊军 is found in the
    // second one.
    game.pilot.resizeWindow(640, 1386);
    game.seconds(1);
    EXPECT_TRUE(game.sees("飞熊军")) << "The resized screen must show the same chapter.";
}

TEST_F(GuildEvents, ChosenHeroesHurtAGuildDungeonBossAndRestThen) {
    game.open(GuildDungeonScreen).tap("泰山巨盗").seconds(1);
    EXPECT_TRUE(game.sees("dead_icon"));
    EXPECT_FALSE(game.sees("enterBtn"));
    game.tap("returnBtn").seconds(1).tap("二").seconds(1).tap("李傕").frames(2);
    EXPECT_TRUE(game.sees("请先击败前面的首领"));
    game.seconds(3).tap("飞熊军").seconds(1).tap("enterBtn").seconds(1).tap("赵云").tap("startBtn").seconds(1);
    game.pilot.waitUntilVisible("确定", 90);
    game.tap("确定").seconds(1);
    EXPECT_TRUE(game.sees("云中客造成了"));
    game.tap("enterBtn").seconds(1);
    EXPECT_TRUE(game.sees("已上阵")) << "This hero has already fought today.";
}

TEST_F(GuildEvents, TheMainHeroCanFightAGuildDungeonBossUntilItsDefeat) {
    game.open(GuildDungeonScreen).tap("二").seconds(1).tap("飞熊军").seconds(1);
    for (int fight = 1; fight <= 2; ++fight) {
        // No hero is tapped here, so the main hero fights. Unlike chosen heroes, who rest after a
        // fight, the main hero may go again.
        game.tap("enterBtn").seconds(1).tap("startBtn").seconds(1);
        game.pilot.waitUntilVisible("确定", 90);
        game.tap("确定").seconds(1);
    }
    EXPECT_TRUE(game.reads("attack_lbl", "2"));
    game.tap("enterBtn").seconds(1);
    game.answer("union", "unionFBfight", R"({"0": 2})")
        .answer("union", "querySingleCopy", R"({"err": "", "isDead": 0, "totalHp": 5, "leftCount": 1})")
        .tapAndWait("startBtn");
    EXPECT_TRUE(game.sees("首领已被击败"));
}

TEST_F(GuildEvents, GuildDungeonPositionsFollowDamageThenFewerAttacks) {
    // Listed in the opposite of the expected order. 丙 leads with 7 damage despite 9 attacks; 乙 and
    // 甲 tie at 5, and 乙 needed 1 attack instead of 2.
    game.answer("union", "showHurtList", R"({"err": "", "hurtList": [
        {"acc": "a", "name": "甲", "attackHp": 5, "attackNum": 2, "roleLevel": 9, "createTime": 1},
        {"acc": "b", "name": "乙", "attackHp": 5, "attackNum": 1, "roleLevel": 9, "createTime": 1},
        {"acc": "c", "name": "丙", "attackHp": 7, "attackNum": 9, "roleLevel": 1, "createTime": 1}]})");
    game.open(GuildDungeonScreen).tap("排行").seconds(1);
    const std::string screen = game.pilot.screenDescription();
    EXPECT_LT(screen.find("“丙”"), screen.find("“乙”"));
    EXPECT_LT(screen.find("“乙”"), screen.find("“甲”"));
    // A missing 甲 would make find() return npos, the greatest value, and the comparison above
    // would still hold.
    EXPECT_NE(screen.find("“甲”"), screen.npos);
}

TEST_F(GuildEvents, GuildDungeonChestsStayClosedWhileBagsAreFull) {
    // The chests differ in rewardState: one can be claimed, one belongs to a boss that the player
    // did not fight, and one has been claimed.
    game.answer("union", "enterUnionCopy", R"({"err": "", "type": 1, "fbList": [
        {"id": 1001, "state": 2, "rewardState": 0, "leftHp": 0}, {"id": 1002, "state": 2, "rewardState": 2, "leftHp": 0},
        {"id": 1003, "state": 2, "rewardState": 1, "leftHp": 0}]})");
    game.answer("union", "receiveRewards",
                R"({"err": "", "packet": [{"type": 1, "curCnt": 9, "cost": 10, "size": 5}]})");
    game.open(GuildDungeonScreen).tap("reward_box", "山贼头目").seconds(1).tap("领取").seconds(1);
    EXPECT_TRUE(game.sees("rewardBtn"));
    game.back().back().seconds(1).tap("reward_box", "竹林恶僧").seconds(1);
    EXPECT_THROW(game.tap("领取"), Pilot::Failure) << "Only players who fought there may open this chest.";
    game.back().seconds(1).tap("reward_box", "泰山巨盗").seconds(1);
    EXPECT_TRUE(game.sees("tag_hasGet"));

    game.answer("union", "receiveRewards", "#lost").back().seconds(1).tap("reward_box", "山贼头目").seconds(1);
    const int asked = game.timesSent("union", "enterUnionCopy");
    game.tap("领取").seconds(2);
    EXPECT_FALSE(game.sees("rewardBtn"));
    EXPECT_EQ(game.timesSent("union", "enterUnionCopy"), asked + 1)
        << "After the lost reply the state of the chest must be requested.";
}

TEST(GuildStagePopup, PlaceholdersInAPlayerNameAreShownAsTyped) {
    TestGame game;
    // If the name were inserted before the damage and the text searched again, 777 could land in
    // the %s of the name.
    const Json reply = Json::parse(R"({"isDead": 1, "ufbdlist": [{"name": "%s", "damage": 777}]})");
    game.show<Stand>().open<GuildStagePopup>({.stageId = 1001, .reply = reply});
    game.seconds(0.5);
    EXPECT_TRUE(game.reads("line", "%s造成了777伤害"));
}

TEST(GuildStagePopup, TheStrongestHeroesAreOfferedFirstAndEqualOnesTogether) {
    const TestGame game;
    const auto hero = [](int id, int card, int level) {
        return Candidate(Json::object({{"cardId", id}, {"resId", card}, {"cls", 0}, {"level", level}}));
    };
    std::string order;
    // Heroes 5 and 7 share card and level and must become neighbours, though 6 stands between them
    // here. Hero 8 comes first despite level 1, so the level alone does not decide.
    for (const Candidate& one : inPickerOrder({hero(5, 104, 10), hero(6, 107, 10), hero(7, 104, 10), hero(8, 1, 1)}))
        order += one.instanceId;
    EXPECT_EQ(order[0], '8');
    EXPECT_TRUE(order.find("57") != order.npos) << order;
}
