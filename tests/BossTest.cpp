/*
 * Checks the world boss from two sides. The BossTest cases drive the screens with canned replies,
 * so they fix exactly what the client is told and count what it asks. The BossServers cases send
 * requests to the server code itself and move its clock with later(), to check waking times,
 * rewards and payments. The canned replies must therefore keep the numbered keys that the client
 * reads, since the real server code does not produce them here.
 */
#include "data/Player.h"
#include "game/Boss/BossRankings.h"
#include "game/Core/Navigator.h"
#include "standin/BattleSetup.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using enum ScreenId;
using BossServers = ServerTest;

namespace {

constexpr int forPosition = 4;  // The reason of rewards for the position among the attackers.

// Describes one reply to the state request. The defaults are a living boss with 600 seconds left
// and a player who may act at once, so a test names only what differs. Designated initializers
// must follow the order of the fields.
struct State {
    int left = 600, wait = 0, rest = 0, bonus = 0;
    long long life = 5000;
    // Inserted unquoted between the brackets of a JSON list, so it must be empty or hold complete,
    // comma-separated JSON values.
    const char* blows = "";

    std::string json() const {
        // Doubled braces come out as single ones, because fmt reads a single brace as a
        // placeholder. The arguments follow the order in the text, not that of the fields.
        return fmt::format(
            R"({{"0": "", "1": {{"endTime": {}, "name": "烛龙", "level": 40, "life": {}, "lifeTotal": 9000}},
            "2": {{"num": 2, "hurt": 300, "hurtR": "3.3%", "hurtAdd": {}, "nxtLiveGold": 10, "silverWait": {},
            "battleWait": {}}}, "3": [{}]}})",
            left, life, bonus, rest, wait, blows);
    }
};

// A reply to an attack that continues the default State: a third attack with 77 damage brings the
// total from 300 to 377. The fixed seed makes the battle the same in each run, and wait is the
// number of seconds until the next attack.
std::string blow(int wait, int flag = 1) {
    return fmt::format(R"({{"0": "", "2": [{}], "3": [{{"t": 7, "id": 5, "n": 5}}], "4": {{"num": 3, "curHurt": 77,
        "hurt": 377, "hurtR": "4.2", "nxtLiveGold": 10, "battleWait": {}}}, "5": 0, "6": {}}})",
                       simulateBattle({.seed = 3, .maxRounds = 2}).record, wait, flag);
}

struct BossTest : testing::Test {
    // The answer must be set before the screen opens and asks for it. The game is returned so that
    // taps can be chained.
    TestGame& enter(const State& state = {}) {
        game.answer("bossbattle", "state", state.json());
        return game.account("vip", 12).open(WorldBossScreen).seconds(0.5);
    }
    int asked(const char* action) const { return game.timesSent("bossbattle", action); }
    TestGame game;
};

const char* ended = R"({"0": "", "1": {"endTime": 0, "bossLife": 0, "lifeTotal": 9000, "kill": "柳随风", "hurt": 300,
    "rank": 4}, "2": [{"t": 7, "id": 2, "n": 76000}], "3": 2})";

}  // namespace

// The state reply sends the share with its percent sign, "3.3%", while an attack reply sends a
// bare "4.2". Both must be shown with one sign.
TEST_F(BossTest, ThePlayersShareOfTheDamageHasOnePercentSign) {
    enter();
    EXPECT_TRUE(game.reads("hang_1", "您已攻击2次，造成伤害300（3.3%）"));
}

TEST_F(BossTest, ImpossibleActionsInABossFightAreExplainedWithoutARequest) {
    const struct {
        State state;
        const char *button, *told;
        int gold, silver;
    } cases[] = {
        {{.wait = 30}, "attackBtn", "尚未复活", 500, 5000},
        {{}, "fuhuoBtn", "已经复活", 500, 5000},
        {{.wait = 30}, "fuhuoBtn", "元宝不足", 5, 5000},
        {{.rest = 30}, "silverBtn", "鼓舞倒计时中", 500, 5000},
        {{.bonus = 200}, "silverBtn", "鼓舞已经达到上限", 500, 5000},
        {{}, "silverBtn", "银币不足", 500, 50},
        {{.bonus = 200}, "goldBtn", "鼓舞已经达到上限", 500, 5000},
        {{}, "goldBtn", "元宝不足", 5, 5000},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(fmt::format("{} {}", c.button, c.told));
        enter(c.state);
        // Set after entering, so that nothing loaded while the screen opens replaces the amounts
        // of this case.
        player().updateMoney({.gold = c.gold, .silver = c.silver});
        game.tap(c.button).frames(2);
        EXPECT_TRUE(game.sees(c.told));
        // Some messages occur in two cases. The pause lets the old one disappear, so that it
        // cannot satisfy the next check.
        game.open(HomeScreen).seconds(3);
    }
    EXPECT_EQ(asked("pay") + asked("pve"), 0);
}

TEST_F(BossTest, ABoughtBoostShowsWhetherItSucceeded) {
    enter();
    // An outcome of 0 is a success and 1 a failure. Either way the gold must be the 40 from the
    // reply, and it is set back to 50 each time so that the second round proves this too.
    for (const auto& [outcome, told] : {std::pair{0, "鼓舞成功"}, {1, "鼓舞失败"}}) {
        game.answer("bossbattle", "pay",
                    fmt::format(R"({{"0": "", "1": {{"hurtAdd": 5}}, "2": 1, "3": 40, "4": 9, "5": {}}})", outcome));
        player().updateMoney({.gold = 50, .silver = 5000});
        game.tap("silverBtn").seconds(0.5);
        EXPECT_TRUE(game.sees(told));
        EXPECT_EQ(player().gold(), 40);
        game.seconds(3);
    }
    EXPECT_EQ(game.sent("bossbattle", "pay")["use"].toInt(), 1);
}

TEST_F(BossTest, AManualAttackOnTheBossIsShownAndLeadsBack) {
    game.answer("bossbattle", "pve", blow(40));
    // The wait of 40 seconds after this attack is longer than the rest of the test.
    enter().tap("attackBtn").seconds(1).tap("skipBtn").seconds(3);
    EXPECT_TRUE(game.reads("hurt_lbl", "77"));
    game.tap("确定").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), WorldBossScreen);
    EXPECT_TRUE(game.reads("hang_1", "您已攻击3次，造成伤害377（4.2%）")) << "The boss screen must count the attack.";
    EXPECT_EQ(asked("pve"), 1);
}

// With 2 seconds of waiting after each attack, 7 seconds leave room for two to four. The bounds
// are loose because requests and screen changes take time as well.
TEST_F(BossTest, AutomaticAttacksOnTheBossRepeatUntilItsEnd) {
    game.answer("bossbattle", "pve", blow(2)).answer("bossbattle", "result", ended);
    enter().tap("autoBtn").seconds(7);
    const int blows = asked("pve");
    EXPECT_GE(blows, 2);
    EXPECT_LE(blows, 4);
    game.back().seconds(1).tap("取消").seconds(1);  // Leaving needs a confirmation.

    // The attack replies say nothing of the boss's death, so the screen must ask for the state
    // again by itself and then fetch the result, once.
    game.answer("bossbattle", "state", State{.life = 0}.json()).seconds(7);
    EXPECT_TRUE(game.reads("state_lbl", "柳随风击杀了魔头"));
    const int atTheEnd = asked("pve");
    game.seconds(10);
    EXPECT_EQ(asked("pve"), atTheEnd);
    EXPECT_EQ(asked("result"), 1);
    game.tap("确定").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), ChallengesScreen);
}

TEST_F(BossTest, AutomaticAttacksContinueInAResizedWindow) {
    game.answer("bossbattle", "pve", blow(2));
    enter().tap("autoBtn").seconds(1);
    app().resizeWindow(640, 1386);
    game.seconds(1).answered();
    // Counted after the resizing has settled, so that only attacks started in the new layout can
    // raise the number.
    const int before = asked("pve");
    game.seconds(5);
    EXPECT_GT(asked("pve"), before);
    EXPECT_TRUE(game.sees("取消自动"));
}

TEST_F(BossTest, TheResultOfTheBossFightIsNotHiddenByTheLastRewards) {
    game.answer("bossbattle", "pve", blow(30)).answer("bossbattle", "result", ended);
    // The boss is alive on entering in both rounds, and the changed state is found only
    // afterwards. With a life of 0 the result must be visible instead of the rewards, with 4000
    // the rewards alone.
    for (const long long life : {0, 4000}) {
        enter().answer("bossbattle", "state", State{.life = life}.json()).tap("autoBtn").seconds(1);
        EXPECT_EQ(game.sees("自动战斗获得"), life > 0);
        EXPECT_EQ(game.sees("柳随风击杀了魔头"), life == 0);
        game.open(HomeScreen).seconds(1);
    }
}

TEST_F(BossTest, LostRepliesOnlyDelayTheResultOfTheBossFight) {
    // The fight ends 4 seconds after entering, so the 12 seconds below cover its end and several
    // failed attempts to learn about it.
    enter({.left = 4});
    game.answer("bossbattle", "state", "#cut").answer("bossbattle", "result", "#cut").seconds(12);
    EXPECT_GE(asked("state"), 3);
    EXPECT_GE(asked("result"), 2);
    const long long silver = game.account("silver").toLong() + 76000;  // One of the lost replies has paid this.
    // The canned result pays nothing into the account, so the 76000 are added by hand. The player
    // must end with the account's total; adding the reward from the reply on top would count it
    // twice.
    game.account("silver", silver).answer("bossbattle", "result", ended).seconds(7).answered();
    EXPECT_TRUE(game.reads("state_lbl", "柳随风击杀了魔头"));
    EXPECT_TRUE(game.sees("7.6万"));
    EXPECT_EQ(player().silver(), silver);
}

// No time passes between the taps beyond the wait for the reply, so a refusal must not leave the
// button blocked.
TEST_F(BossTest, ARefusedAttackOnTheBossCanBeRepeatedAtOnce) {
    game.answer("bossbattle", "pve", "#refuse 1");
    enter().tap("attackBtn").answered().tap("attackBtn").answered();
    EXPECT_EQ(asked("pve"), 2);
}

TEST_F(BossTest, TheWaitingScreenLeadsToTheBossOnceItWakes) {
    game.answer("bossbattle", "history",
                R"({"0": "", "1": 3, "2": {"level": 40, "name": "烛龙", "top3Name": ["甲"]}})");
    game.open(WorldBossWaitingScreen);
    EXPECT_TRUE(game.reads("weijiao_lbl", "上次围剿前三名：甲、无、无"));
    EXPECT_FALSE(game.sees("battleBtn"));
    // The announced 3 seconds run out while the servers refuse. The screen must keep asking, and
    // the 16 seconds below give it time for another attempt.
    game.answer("bossbattle", "history", "#refuse 1").seconds(5);
    game.answer("bossbattle", "history", R"({"0": "", "1": 0})").answer("bossbattle", "state", State().json());
    game.seconds(16).tap("battleBtn").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), WorldBossScreen);
}

// At level 50 the first prize is 4000 * 50 = 200000. The other table adds a fixed part: 60000 +
// 3000 * 10 = 90000 at level 10.
TEST(BossPrizes, BossPrizesGrowWithTheLevel) {
    TestGame game;
    const auto first = [](const char* table, int level) { return bossPrizeOptions("", table, level).groups[0].prizes; };
    EXPECT_EQ(first("data_boss_boss", 50)[0].count, 4000 * 50);
    EXPECT_EQ(first("data_boss_boss", 50)[1].count, 500);
    EXPECT_EQ(first("data_boss_qinglong_boss_qinglong", 10)[0].count, 60000 + 3000 * 10);
}

TEST_F(BossServers, BossRewardsReachPlayersWhoLeaveEarly) {
    player["bossAwake"] = 1;
    ask("bossbattle.pve");
    ask("usr.playerInfo");
    EXPECT_EQ(waitingRewards(player, forPosition).size(), 0u) << "nothing is paid while the boss is awake";
    later(3600);
    // Any later request of the player can settle a finished fight; here it is the ordinary player
    // information. Repeating it, or asking for the result, must not pay again.
    ask("usr.playerInfo");
    EXPECT_EQ(waitingRewards(player, forPosition).size(), 1u);
    ask("usr.playerInfo");
    ask("bossbattle.result");
    EXPECT_EQ(waitingRewards(player, forPosition).size(), 1u) << "the reward is given once";

    player["bossAwake"] = 1;
    ask("bossbattle.pve");
    later(86400);
    player["bossAwake"] = 1;
    ask("bossbattle.state");  // Another boss is awake.
    // The reward of the first fight is still waiting, so the second one makes two. It was settled
    // a day late, when the state of the next boss was asked for.
    EXPECT_EQ(waitingRewards(player, forPosition).size(), 2u);
}

// A player who comes late finds the boss as weakened by the others.
TEST_F(BossServers, TheWorldBossWakesOnTimeAndIsWeakenedByOthers) {
    const auto life = [&] { return ask("bossbattle.state")["1"]["life"].toLong(); };
    const auto left = [&] { return ask("bossbattle.state")["1"]["endTime"].toInt(); };
    // One second before the ninth hour the boss sleeps. At 9:20 after the start 600 seconds
    // remain, and at 9:30 the fight is over.
    later(9 * 3600 - 1);
    EXPECT_EQ(left(), 0);
    later(20 * 60 + 1);
    EXPECT_EQ(left(), 600);
    EXPECT_GT(life(), 0);
    // Nobody has attacked in this test, so the lost half comes entirely from the simulated others.
    EXPECT_LT(life(), ask("bossbattle.state")["1"]["lifeTotal"].toLong() / 2);
    later(600);
    EXPECT_EQ(left(), 0);
    EXPECT_EQ(ask("usr.playerInfo")["errCode"].toInt(), 0);
}

TEST_F(BossServers, WorldBossRewardsAreEqualForThoseWhoLeaveAndStay) {
    const auto paid = [&](bool stays) {
        // Empties the waiting rewards, so that the second run does not count those of the first.
        player["setAside"] = Json::array({});
        player["bossAwake"] = 1;
        ask("bossbattle.state");
        ask("bossbattle.pve");
        later(3600);
        long long silver = 0;
        // A player who stays gets silver in the result, with its amount in n. One who leaves has
        // an empty list here, and the silver is found below among the waiting rewards, with its
        // amount in num. Adding both covers either way.
        for (const Json& one : stays ? ask("bossbattle.result")["2"] : Json::array({}))
            if (one["id"].toInt() == 2) silver += one["n"].toLong();
        ask("gift.cList");
        for (const Json& reward : waitingRewards(player, forPosition))
            for (const Json& thing : reward["item"])
                if (thing["id"].toInt() == 2) silver += thing["num"].toLong();
        return silver;
    };
    const long long first = paid(true);
    EXPECT_GT(first, 0);
    // The two runs are separate fights and need not end alike, so a difference of a fifth is
    // accepted.
    EXPECT_NEAR(double(paid(false)), double(first), double(first) * 0.2);
}

TEST_F(BossServers, ANewWorldHasResultsOfYesterdaysBossFight) {
    const Json three = ask("bossbattle.history")["2"]["top3Name"], ranking = ask("bossbattle.top")["1"];
    ASSERT_EQ(three.listSize(), 3u);
    for (int i = 0; i < 3; ++i) {
        EXPECT_NE(three[i].toString(), "");
        EXPECT_EQ(three[i].toString(), ranking[i]["name"].toString());
    }
}

TEST_F(BossServers, TheWorldBossWakesAtTheAnnouncedLevel) {
    const Json waiting = ask("bossbattle.history");
    EXPECT_GT(waiting["1"].toInt(), 0);
    // The first value is the number of seconds until the boss wakes, so the clock moves exactly to
    // that moment.
    later(waiting["1"].toInt());
    EXPECT_EQ(ask("bossbattle.state")["1"]["level"].toInt(), waiting["2"]["level"].toInt());
}

TEST_F(BossServers, PaymentsAgainstAFallenBossAreNotTaken) {
    player["bossAwake"] = 1;
    ask("bossbattle.pve");  // The player's heroes fall, and could be revived for gold.
    const auto pay = [&](int use) {
        const Json before = ask("usr.playerInfo")["1"], reply = ask("bossbattle.pay", {{"use", use}});
        // Binds the reply to its effect: the player's information may stay unchanged only if the
        // reply is 2, and must stay unchanged then. The information is read before paying because
        // declarators are evaluated from left to right.
        EXPECT_EQ(ask("usr.playerInfo")["1"].toJson() == before.toJson(), reply["2"].toInt() == 2) << use;
        return reply["2"].toInt();
    };
    EXPECT_EQ(pay(2), 1);
    // The life is stored for the whole world, not for this player. Setting it to 0 stands for a
    // kill by somebody else, after which all three kinds of payment must be turned down.
    players.shared().storedValueFor("boss", "world.life") = 0;
    for (const int use : {1, 2, 3}) EXPECT_EQ(pay(use), 2);
}
