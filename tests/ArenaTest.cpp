#include "data/Player.h"
#include "data/Price.h"
#include "game/Contest/Duel.h"
#include "game/Core/Navigator.h"
#include "standin/LineUp.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using enum ScreenId;
using ArenaServers = ServerTest;

namespace {

// Builds an arena list in which the player is sixth, below one opponent in fifth place. `more`
// adds the keys that differ between the tests. Doubled braces are literal braces for fmt.
std::string arena(const std::string& more) {
    return fmt::format(
        R"({{"0": "", "1": [{{"acc": "a", "roleId": 7, "name": "甲", "rank": 5}}], "2": 6, "3": 50, {}}})", more);
}
// Key "4" holds the seconds until the list is due again. 500 is longer than these tests run, so no
// countdown ends in the middle of them.
const std::string quiet = arena(R"("4": 500, "5": 1, "6": 4)");

}  // namespace

// Covers everything that can happen between the tap and the fight.
TEST(Arena, ArenaEnergyIsTakenOnlyWhenAFightBegins) {
    // `taken` is the energy that the attempt costs, and `lists` counts the list requests,
    // including the one that opens the screen. A second one means that the screen loaded the
    // positions anew after the attempt failed.
    const struct {
        const char *what, *check, *dare;  // An empty text keeps the servers' usual reply.
        int taken, lists;
    } cases[] = {
        {"a fight", "", "", 2, 1},
        {"against another opponent than expected", R"({"1": 2})", "", 2, 1},
        {"the positions have changed", "", R"({"0": "", "6": 2})", 0, 2},
        {"the positions are being rewarded", "", R"({"0": "", "6": 3})", 0, 1},
        {"refused", "", "#refuse 100006", 0, 2},
    };
    for (const auto& [what, check, dare, taken, lists] : cases) {
        // Each case needs a new game, because energy, scripted replies and request counts would
        // carry over.
        TestGame game;
        if (*check) game.answer("arena", "check", check);
        if (*dare) game.answer("arena", "dare", dare);
        game.open(ArenaScreen);
        const int before = player().energy().current;
        game.tap("actionBtn").seconds(0.5);
        // Only the case with a scripted check reply brings up the question, so the others must go
        // on without it.
        const bool asks = *check;
        EXPECT_EQ(game.sees("是否仍要挑战"), asks) << what;
        if (asks) game.tap("挑战", "取消").seconds(0.5);
        EXPECT_EQ(player().energy().current, before - taken) << what;
        // The game's own number and the servers' account must both have changed, or the two would
        // drift apart.
        EXPECT_EQ(game.account("resisVal").toInt(), before - taken) << what;
        EXPECT_EQ(game.timesSent("arena", "list"), lists) << what;
        EXPECT_EQ(navigator().currentScreenId(), taken ? ArenaBattleScreen : ArenaScreen) << what;
    }
}

TEST(Arena, TheArenaListOpensAtTheOwnPositionAndKeepsItsScrollOffset) {
    // Position 9 of 12 is far enough down that the first row is out of sight when the list opens
    // there.
    constexpr int positions = 12, own = 9;
    TestGame game;
    game.open(HomeScreen);
    std::vector<Json> rows;
    for (int position = 1; position <= positions; ++position)
        rows.push_back(Json::object({{"acc", fmt::format("a{}", position)},
                                     {"roleId", position == own ? Json(player().id()) : Json(1000 + position)},
                                     {"name", fmt::format("<{}>", position)},
                                     {"rank", position}}));
    // Only the rows are replaced. The row for position 9 is the player's because it carries the
    // player's id.
    game.answer("arena", "list", Json::parse(quiet).with({{"1", rows}}).toJson());
    game.open(ArenaScreen).answered().seconds(0.5);
    for (const char* seen : {"<8>", "<9>", "<10>"}) EXPECT_TRUE(game.sees(seen)) << seen;
    EXPECT_FALSE(game.sees("<1>"));
    // Each drag pulls the list 300 points towards its first row. The second in between lets the
    // movement come to rest.
    for (int i = 0; i < 4; ++i) game.drag({320, 600}, {320, 300}).seconds(1);
    ASSERT_TRUE(game.sees("<1>"));
    // The row of position 1 is visible only if the old offset is restored. Opening at the own
    // position again would hide it.
    game.open(HomeScreen).open(ArenaScreen).answered().seconds(0.5);
    EXPECT_TRUE(game.sees("<1>"));
}

TEST(Arena, PrestigeFromAFightIsAddedOnlyToAKnownAmount) {
    const TestGame game;
    const Json reply = Json::parse(R"({"4": [{"t": 7, "id": 5, "n": 20}]})");
    applyDuelResult(reply);
    // The purse uses 0 for an amount that was not loaded yet. Adding 20 to it would show 20 to a
    // player who may own far more.
    EXPECT_EQ(purse()[Currency::Prestige], 0) << "An unknown amount must stay unknown.";
    purse().setAmount(Currency::Prestige, 500);
    applyDuelResult(reply);
    // The reply grants 20, so 500 becomes 520.
    EXPECT_EQ(purse()[Currency::Prestige], 520);
}

TEST(Arena, OnlyTheFirstRewardCardOfAnArenaFightIsWon) {
    TestGame game;
    game.open(ArenaScreen).account("attack", 999'999);
    // The player's data cannot be fetched anew after the fight, so the silver must be right from
    // the fight's own reply.
    game.answer("usr", "playerInfo", "#lost").tap("actionBtn", "第10名").answered();
    ASSERT_EQ(navigator().currentScreenId(), ArenaBattleScreen);
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
}

TEST(Arena, AHigherArenaPositionIsAnnouncedWithItsGoldOrTheBestPosition) {
    // With no rise neither extra is shown. With a rise, gold takes the place of the best position.
    const struct {
        int risen, gold;
        const char *node, *text, *absentNode;
    } cases[] = {{0, 0, "rank_num", "第6名", "tupo_gold"},
                 {3, 0, "rank_max_ttf", "第4名", "tupo_gold"},
                 {3, 20, "tupo_gold", "+20", "rank_max_ttf"}};
    for (const auto& [risen, gold, node, text, absentNode] : cases) {
        TestGame game;
        // The best position comes from this list: its key "6" is 4, which the second case reads as
        // 第4名. The new position 6 comes from the arguments of the screen.
        game.answer("arena", "list", quiet);
        game.open(ArenaScreen, Json::object({{"newRank", 6}, {"upperRank", risen}, {"gold", gold}})).seconds(2);
        EXPECT_TRUE(game.reads(node, text));
        EXPECT_FALSE(game.sees(absentNode));
        EXPECT_EQ(game.sees("上升3名"), risen == 3);
    }
}

TEST(Arena, TheArenaCountsDownToTheNextPayout) {
    TestGame game;
    // A countdown of three seconds ends within the test. Key "5" chooses the caption: 1 for the
    // time until the payout, 2 for the time to collect.
    game.answer("arena", "list", arena(R"("4": 3, "5": 1, "6": 4)")).open(ArenaScreen);
    EXPECT_TRUE(game.reads("rest_type_name", "发放倒计时："));
    // The new reply is set before the three seconds run out, so the request at the end of the
    // countdown gets it. 7200 seconds are two hours, and shortly afterwards the clock reads 01:59
    // and some seconds.
    game.answer("arena", "list", arena(R"("4": 7200, "5": 2, "6": 4)")).seconds(4).answered().seconds(1);
    EXPECT_TRUE(game.reads("rest_type_name", "领取倒计时："));
    EXPECT_TRUE(game.sees("01:59:"));
    // One request opens the screen and one follows the countdown. More would mean that the screen
    // keeps asking.
    EXPECT_EQ(game.timesSent("arena", "list"), 2);
}

TEST(Arena, AnArenaListLostDuringThePayoutIsRequestedAgain) {
    TestGame game;
    game.answer("arena", "list", arena(R"("4": 3, "5": 1, "6": 4)")).open(ArenaScreen);
    // The request at the end of the countdown gets a broken reply. The screen has to ask once more
    // by itself, since nothing is tapped afterwards.
    game.answer("arena", "list", "#cut").seconds(4).answered();
    game.answer("arena", "list", arena(R"("4": 7200, "5": 2, "6": 4)")).seconds(6).answered().seconds(1);
    EXPECT_TRUE(game.reads("rest_type_name", "领取倒计时："));
}

TEST(Arena, TheLastRequestedArenaPageIsShown) {
    TestGame game;
    game.answer("arena", "list", quiet).open(ArenaScreen);
    // The ranking arrives two seconds late, so the shop is opened while it is still on its way.
    // The four seconds below outlast the delay.
    game.answer("arena", "rlist", "#delay 2\n" + quiet);
    game.tap("tab2");
    // The first page stays visible while the ranking is loading.
    EXPECT_TRUE(game.sees("rest_time"));
    game.tap("tab3").seconds(4);
    EXPECT_TRUE(game.sees("招贤令")) << "The late ranking must not replace the shop.";
    game.answer("arena", "list", "#refuse 100006").tap("tab1").seconds(1);
    EXPECT_TRUE(game.sees("招贤令")) << "The page must stay until another one has loaded.";
}

TEST(Arena, AllArenaPagesShowTheRemainingPrestigeAfterALostReply) {
    TestGame game;
    // The servers carry out the exchange but the reply gets lost, so the game has to learn the
    // remaining amount in another way. The item costs 40: 500 becomes 460.
    game.account("prestige", 500).open(ArenaScreen).answer("arena", "exchange", "#lost").tap("tab3").seconds(1);
    game.tap("buyBtn", "体力丹").seconds(0.5).tap("confirmBtn").seconds(1);
    EXPECT_TRUE(game.reads("purseLabel", " 声望 460"));
    game.tap("tab2").seconds(1);
    EXPECT_TRUE(game.reads("shengwang_num", "460"));
}

// Tests the servers' rules.
TEST_F(ArenaServers, BeatingAHigherArenaPlayerSwapsThePositions) {
    const Json before = ask("arena.list");
    const int own = before["2"].toInt();
    const Json above = before["1"][0];
    // A player at the top would have nobody to beat, and the rest of the test would mean nothing.
    ASSERT_LT(above["rank"].toInt(), own);
    scaleLineUpToPower(player, 1);
    // A lost fight reports no rise. It must also leave the position alone, because the rise after
    // the second fight is measured from the same `own`.
    EXPECT_EQ(ask("arena.dare", {{"rank", above["rank"]}})["5"]["upperRank"].toInt(), 0);
    scaleLineUpToPower(player, 999999);
    const Json fight = ask("arena.dare", {{"rank", above["rank"]}});
    EXPECT_EQ(fight["5"]["upperRank"].toInt(), own - above["rank"].toInt());
    EXPECT_EQ(ask("arena.list")["2"].toInt(), above["rank"].toInt());
    EXPECT_EQ(ask("arena.check", {{"acc2", above["acc"]}, {"rank", above["rank"]}})["1"].toInt(), 2)
        << "The player must have this position now.";
    // The ranking starts at index 0, so position `own` is at `own - 1`. The beaten player must be
    // there now.
    EXPECT_EQ(ask("arena.rlist")["1"][own - 1]["acc"].toString(), above["acc"].toString());
}

TEST_F(ArenaServers, ArenaPositionsAreRewardedEveryEvening) {
    // Asks anew at each call, so every check sees the rewards of that moment.
    const auto rewards = [&] { return ask("gift.cList")["1"]; };
    const std::size_t before = rewards().listSize();
    const int position = ask("arena.list")["2"].toInt();
    later(3600);
    EXPECT_EQ(rewards().listSize(), before) << "rewards do not arrive before the evening";
    // One hour must end before 22:00 and eleven hours after it, so the test relies on a start
    // between 11:00 and 21:00.
    later(10 * 3600);
    EXPECT_EQ(rewards().listSize(), before + 1);
    // Asked twice on purpose: reading the list must not grant the reward again.
    EXPECT_EQ(rewards().listSize(), before + 1);
    EXPECT_EQ(rewards()[0]["otherData"][0].toInt(), position);
    later(86400);
    EXPECT_EQ(rewards().listSize(), before + 2);
    // The newest reward comes first, so this is the one of the second evening.
    EXPECT_EQ(rewards()[0]["time"].toString(), "05-15 22:00");
}
