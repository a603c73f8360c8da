/*
 * Tests a contest between servers from both ends: the screens that a player sees and the rules by
 * which requests are answered. The screen tests script replies by request name, open the contest
 * in a given state and then check what is visible, what was sent and which scene is on top. The
 * tests of the rules set the clock or the account's fields and send requests directly. Pairings,
 * titles and the daily tally time are checked without any screen. A scripted reply must be in
 * place before the tap or the wait that causes its request.
 */
#include "data/Player.h"
#include "data/Price.h"
#include "game/Core/Navigator.h"
#include "game/CrossContest/Bracket.h"
#include "game/CrossContest/CrossContest.h"
#include "standin/BattleSetup.h"
#include "standin/DeadlineRegistration.h"
#include "standin/LineUp.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using enum ScreenId;
using CrossContestServers = ServerTest;

namespace {

constexpr double sunday = 1'400'342'400;  // 2014-05-18, midnight in Shanghai
constexpr int hour = 3600;

// Builds the reply to `checkOpen`. Only `stateId` changes between tests, and the doubled braces
// are how fmt writes single ones.
std::string phase(int state) {
    return fmt::format(R"({{"stateId": {}, "phase": 12, "serverNames": ["甲", "乙"]}})", state);
}

// Returns a bracket of this many players called a, b, c …, with the winners of each round: {"aceg", "ae"}.
Bracket bracket(int players, const std::vector<std::string>& rounds) {
    std::vector<Json> all, rem;
    // Player 0 is "a", player 1 is "b" and so on, all on server 3. The names are single letters,
    // so this works for up to 26 players.
    for (int i = 0; i < players; ++i)
        all.push_back(Json::object({{"account", std::string(1, char('a' + i))}, {"serverId", 3}}));
    for (const std::string& round : rounds) {
        std::vector<Json> keys;
        // Winners are named by server and account, so "ace" becomes "3#a", "3#c" and "3#e". The 3
        // must match the `serverId` above, or the winners would not be found among the players.
        for (const char one : round) keys.push_back(fmt::format("3#{}", one));
        rem.push_back(keys);
    }
    return Bracket(Json::object({{"all", all}, {"rem", rem}}));
}

// Two heroes who may fight, one whose level is too low, and an opponent.
const char* heroes = R"({"0": "", "1": [{"_id": "h1", "resId": 1, "level": 40, "pos": 1},
    {"_id": "h2", "resId": 107, "level": 39, "pos": 2}, {"_id": "h3", "resId": 104, "level": 41, "pos": 0}]})";
// One opponent and the player's own standing. Two fights used and one extra try bought leave 4
// tries, counting from the five that the rules grant.
const char* opponents = R"({"battleNumber": 2, "buyNumber": 1, "rank": 5, "point": 130, "battleRefresh": 0, "result": [
    {"account": "liu", "serverId": 3, "serverName": "甲", "roleName": "柳随风", "level": 50, "sign": "s1",
     "battlePower": 9000, "resTeam": [{"resId": 107, "cls": 1, "pos": 1, "star": 6, "level": 50}]}]})";

struct CrossContestTest : testing::Test {
    // Sets the level and the replies before the screen opens, because opening it already sends
    // requests. A test can script other replies before this call, but not those that are set here.
    TestGame& enter(int state) {
        game.account("level", 62);
        game.answer("cross", "checkOpen", phase(state)).answer("packet", "list@t=8", heroes);
        return game.answer("cross", "crossRankList", opponents).open(CrossContestScreen).seconds(0.5);
    }
    // Scripts the reply to the next fight: its result, the change of points and 20 Fame. The
    // record comes from a simulated battle with a fixed seed, so the battle screen has something
    // real to play and each run is alike.
    void fightEnds(int win, int points) {
        const Json record = Json::parse(simulateBattle({.seed = 3}).record);
        game.answer("cross", "crossPvp",
                    Json::object({{"win", win},
                                  {"battleInfo", record},
                                  {"item", Json::array({})},
                                  {"coin", Json::array({itemRecord(int(Currency::Fame), 20)})},
                                  {"winPoint", points}})
                        .toJson());
    }
    TestGame game;
};

}  // namespace

TEST(Bracket, BracketsTellPairingsWinnersAndTheChampion) {
    TestGame game;
    const struct {
        int players;
        std::vector<std::string> rounds;
        // Rounds and matches count from 1 but slots from 0, and -1 means that nobody is known.
        // Match 8 of round 1 therefore has the slots 14 and 15. After "acegikmo", match 4 of round
        // 2 pairs the winners of matches 7 and 8, m and o, in the slots 12 and 14.
        int round, index, a, b, winner, champion;
    } cases[] = {
        {16, {}, 1, 8, 14, 15, -1, -1},
        {16, {}, 2, 1, -1, -1, -1, -1},
        {16, {"acegikmo"}, 1, 2, 2, 3, 2, -1},
        {16, {"acegikmo"}, 2, 4, 12, 14, -1, -1},
        {16, {"acegikmo", "aeim", "ei", "i"}, 4, 1, 4, 8, 8, 8},
        {5, {"ace"}, 1, 3, 4, -1, -1, -1},
        {5, {"ace"}, 2, 2, 4, -1, -1, -1},
        {1, {}, 1, 1, 0, -1, -1, 0},
        {2, {"b"}, 1, 1, 0, 1, 1, 1},
        {0, {}, 1, 1, -1, -1, -1, -1},
        {2, {"zb"}, 1, 1, 0, 1, 1, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(fmt::format("{} players, {} rounds, match {} {}", c.players, c.rounds.size(), c.round, c.index));
        // Odd cases are included: with five players, e has no opponent and its match names no
        // winner, though e still appears in round 2. A single player is champion without a round,
        // and the unknown winner z is skipped in favour of b.
        const Bracket all = bracket(c.players, c.rounds);
        const Bracket::Match match = all.match(c.round, c.index);
        EXPECT_EQ(match.firstSlotIndex, c.a);
        EXPECT_EQ(match.secondSlotIndex, c.b);
        EXPECT_EQ(match.winnerSlotIndex, c.winner);
        EXPECT_EQ(all.championSlotIndex(), c.champion);
    }
    // Slot 3 is d. Nobody is out before results exist, but d is once c has won their match.
    EXPECT_FALSE(bracket(16, {}).isEliminated(3));
    EXPECT_TRUE(bracket(16, {"acegikmo"}).isEliminated(3));
}

TEST(CrossContest, EditionsOfTheCrossContestAreWrittenDigitByDigit) {
    TestGame game;
    // The digits are read one by one, so 12 gives 一二 and not 十二, and a zero inside a number is
    // kept. Edition 0 yields no digit at all.
    EXPECT_EQ(CrossContest::titleOf(12), "第一二届跨服争霸");
    EXPECT_EQ(CrossContest::titleOf(105), "第一零五届跨服争霸");
    EXPECT_EQ(CrossContest::titleOf(0), "第届跨服争霸");
}

TEST(CrossContest, CrossContestPointsAreTalliedFromHalfPastNineToTen) {
    // Both ends are excluded: 21:30:00 and 22:00:00 do not count, while 21:30:01 and 21:59:59 do.
    const std::pair<int, bool> cases[] = {{21 * hour + 1800, false},
                                          {21 * hour + 1801, true},
                                          {22 * hour - 1, true},
                                          {22 * hour, false},
                                          {12 * hour, false}};
    for (const auto& [second, counts] : cases) {
        // The start time is fixed when the game is created, so each case needs a game of its own.
        TestGame game({.startUnixSecondsOverride = sunday + second});
        EXPECT_EQ(crossContest().isDailyTallyTime(), counts) << second;
    }
}

// Follows the servers' clock through a week.
TEST_F(CrossContestServers, TheCrossContestFollowsItsSchedule) {
    // Seconds count from midnight on Sunday, and negative ones lie before it. The selection runs
    // from Monday and ends at -26 hours, which is Friday at 22:00; one second earlier the state is
    // still 1. The finals fill Sunday from noon, and at 24 hours the next week begins with state
    // 1.
    const std::pair<double, int> cases[] = {
        {-6 * 24 * hour, 1},    {-26 * hour - 1, 1},   {-26 * hour, 2}, {11 * hour, 2},
        {12 * hour, 3},         {17 * hour, 4},        {19 * hour, 5},  {19 * hour + 600, 6},
        {19 * hour + 1800, 7},  {19 * hour + 2400, 8}, {20 * hour, 9},  {20 * hour + 600, 10},
        {21 * hour + 2000, 10}, {22 * hour, 11},       {23 * hour, 12}, {24 * hour, 1}};
    for (const auto& [second, state] : cases) {
        setMachineDate(sunday + second);
        EXPECT_EQ(askAs("", "cross.checkOpen")["stateId"].toInt(), state) << second;
    }
}

TEST_F(CrossContestTest, EachPhaseOfTheCrossContestHasItsPages) {
    const std::pair<int, std::vector<const char*>> cases[] = {
        {1, {"选拔赛", "排行榜", "兑换", "往届回顾"}},
        {2, {"报名", "决赛赛程", "兑换"}},
        {3, {"武林英豪", "决赛赛程", "兑换"}},
        {12, {"武林英豪", "决赛赛程", "兑换"}},
    };
    for (const auto& [state, titles] : cases) {
        enter(state);
        // Tapping a title that is not there throws, so this loop also proves that each page
        // exists.
        for (const char* title : titles) game.tap(title).seconds(0.3);
        EXPECT_EQ(game.sees("tab4"), titles.size() == 4) << state;
        // Leaving the contest makes the next `enter` build the screen anew for its state.
        game.open(HomeScreen);
    }
}

TEST_F(CrossContestTest, TheCrossContestScreenFollowsANewPhase) {
    enter(1).tap("挑战").seconds(0.5);
    EXPECT_TRUE(game.sees("快速挑战"));
    // Nothing is tapped here. Within 12 seconds the open screen has to ask for the state by itself
    // and replace the page along with the popup on it.
    game.answer("cross", "checkOpen", phase(2)).answer("cross", "crossApply", R"({"sign": 0})").seconds(12);
    EXPECT_TRUE(game.sees("Apply"));
    EXPECT_FALSE(game.sees("快速挑战"));
    // State 0 means that no contest is open, so the player is taken back to the list of
    // challenges.
    game.answer("cross", "checkOpen", phase(0)).seconds(12);
    EXPECT_EQ(navigator().currentScreenId(), ChallengesScreen);
}

TEST_F(CrossContestTest, AReturningPlayerSeesTheNewPhaseOfTheCrossContest) {
    game.answer("cross", "getTeam", R"({"info": []})");
    enter(4).tap("决赛赛程").answered().tap("布阵").answered().seconds(3);
    // The second scene is the line-up, which covers the contest while the phase changes. The new
    // title must appear after the return.
    EXPECT_EQ(scenes().sceneCount(), 2);
    game.answer("cross", "checkOpen", phase(5)).back().answered().seconds(3);
    EXPECT_TRUE(game.reads("kuafu_state_title", "16进8"));
}

TEST_F(CrossContestTest, APageStaysOpenIfTheNextPhaseHasItToo) {
    game.answer("cross", "crossApply", R"({"sign": 1})");
    enter(2).tapAndWait("决赛赛程");
    game.answer("cross", "checkOpen", phase(3)).seconds(12);
    // The title shows that the new phase has arrived, and the button below it that the page was
    // not swapped for the first one.
    EXPECT_TRUE(game.reads("kuafu_state_title", "抽签分组"));
    EXPECT_TRUE(game.sees("淘汰赛对阵"));
}

TEST_F(CrossContestTest, APurchaseCanBeFinishedInTheNextPhase) {
    game.answer("arena", "excList", R"({"0": "", "1": [{"id": 201, "num1": 5, "had": 0}], "2": 9000})");
    enter(3).tapAndWait("兑换").tap("buyBtn").seconds(0.5);
    // The phase changes while the purchase popup is open. The popup must survive this, and its
    // button must still send the exchange.
    game.answer("cross", "checkOpen", phase(4)).seconds(12).tap("确定").seconds(0.5);
    EXPECT_EQ(game.timesSent("arena", "exchange"), 1);
}

TEST_F(CrossContestTest, CrossContestPagesAreReloadedAfterALostReply) {
    // "#cut" loses the reply. The button for a line-up belongs to a listed opponent, so it is
    // missing until a later request succeeds, and no tap helps in between.
    enter(1).answer("cross", "crossRankList", "#cut").tap("排行榜").seconds(12);
    EXPECT_FALSE(game.sees("查看阵容"));
    game.answer("cross", "crossRankList", opponents).seconds(12);
    EXPECT_TRUE(game.sees("查看阵容"));
}

TEST_F(CrossContestTest, AttackersAreRequestedAgainAfterALostReply) {
    enter(1).answer("cross", "battleResult", "#cut").tap("defend_info_Btn").seconds(2);
    EXPECT_FALSE(game.sees("复仇"));
    // The list was opened once and is not tapped again, so the second request has to come from the
    // game itself.
    game.answer("cross", "battleResult", "").pilot.waitUntilVisible("复仇", 12);
}

TEST_F(CrossContestTest, TheBracketFollowsThePhaseDespiteALostReply) {
    const auto drawn = [&] { return game.timesSent("cross", "crossStakeList"); };
    // Builds a bracket of two players. An empty `round` gives no results, while `["1#b"]` gives
    // one finished round, which is enough to make b the champion.
    const auto list = [](const char* round) {
        return fmt::format(R"({{"all": [{{"account": "a", "serverId": 1, "roleName": "甲一"}}, {{"account": "b",
                               "serverId": 1, "roleName": "乙二"}}], "rem": [{}]}})",
                           round);
    };
    game.answer("cross", "crossStakeList", list(""));
    enter(4).tap("决赛赛程").tap("淘汰赛对阵").seconds(12);
    EXPECT_EQ(drawn(), 1) << "Nothing has changed, so the bracket must not be requested again.";
    EXPECT_FALSE(game.sees("冠军"));
    // The phase changes but the new bracket is lost on the way. The game must go on asking, or it
    // would show the old state for the whole phase.
    game.answer("cross", "checkOpen", phase(6)).answer("cross", "crossStakeList", "#cut").seconds(14);
    EXPECT_GT(drawn(), 1);
    game.answer("cross", "crossStakeList", list(R"(["1#b"])")).seconds(12);
    EXPECT_TRUE(game.sees("冠军"));

    // An empty reply holds no fight. The player gets a message, and the bracket stays on top
    // without a battle scene above it.
    game.answer("cross", "crossBattleInfoShow", "{}").tap("race_btn_1_1").seconds(0.5);
    EXPECT_TRUE(game.sees("这场比赛尚未开始"));
    EXPECT_EQ(scenes().sceneCount(), 2);
    // Phase 3 comes before the matches, so the scene with the bracket has to close.
    game.answer("cross", "checkOpen", phase(3)).seconds(13);
    EXPECT_EQ(scenes().sceneCount(), 1);
}

TEST_F(CrossContestTest, AMatchOpensOnlyWhileNothingCoversItsBracket) {
    game.answer("cross", "crossStakeList", R"({"all": [{"account": "a", "serverId": 1, "roleName": "甲一"},
        {"account": "b", "serverId": 1, "roleName": "乙二"}], "rem": [["1#b"]]})");
    // The reply takes a second, which leaves time to cover the bracket after the match was tapped.
    game.answer("cross", "crossBattleInfoShow", "#delay 1\n" + simulateBattle({.seed = 3}).record);
    enter(4).tap("决赛赛程").tap("淘汰赛对阵").seconds(1).tap("race_btn_1_1").frames(2);
    scenes().push(*scenes().topScene(), std::make_unique<Scene>(), 0);
    game.seconds(3);
    // The three scenes are the contest, its bracket and the cover. A fourth would be a match
    // opened over something the player has since turned to.
    EXPECT_EQ(scenes().sceneCount(), 3) << "Another scene covers the bracket by now.";
    scenes().pop(scenes().topScene(), 0);
    // With the cover gone, the same button must work again; the dropped reply may not leave it
    // stuck.
    game.seconds(0.5).tap("race_btn_1_1").pilot.waitUntilVisible("skipBtn", 9);
}

TEST_F(CrossContestTest, AChallengeWithoutTriesCallsItsHandlerInTheNextFrame) {
    enter(1);
    bool heard = false;
    // The fourth argument is the number of tries left. With 0 there is nothing to open, but the
    // handler still waits for the next frame, so the caller can finish its own work first.
    openOpponentPopup(*scenes().topScene(), {}, CrossFightKind::FromOpponentList, 0, [&] { heard = true; });
    EXPECT_FALSE(heard);
    game.frames(1);
    EXPECT_TRUE(heard);
}

TEST_F(CrossContestTest, AnIncompleteLineUpIsConfirmedAndTheFightLeadsBack) {
    // Only h1 can fight here, so the line-up has one hero instead of six and the game asks before
    // it starts.
    enter(1).tap("挑战").tap("快速挑战").seconds(0.5);
    EXPECT_TRUE(game.sees("上阵武将不足六名"));
    const int before = game.timesSent("cross", "crossRankList");
    // The server refuses the fight with a message. The question stays open, so the same button
    // serves for the next attempt.
    game.answer("cross", "crossPvp", "#refuse 0 对手已变化").tap("确定").seconds(0.5);
    EXPECT_TRUE(game.sees("上阵武将不足六名")) << "The player must be able to try again.";
    const int asked = game.timesSent("cross", "crossRankList");
    EXPECT_GT(asked, before) << "The opponents may have changed, so they must be requested.";
    game.answer("cross", "crossPvp", "#cut").tap("确定").seconds(1);
    EXPECT_GT(game.timesSent("cross", "crossRankList"), asked)
        << "The fight may have counted, so the list must be requested.";

    // A defeat that costs 5 points but still pays 20 Fame, so the 500 set below must become 520.
    fightEnds(2, -5);
    purse().setAmount(Currency::Fame, 500);
    game.tap("挑战").tap("快速挑战");
    game.tap("确定").pilot.waitUntilVisible("skipBtn", 9);
    const Json sent = game.sent("cross", "crossPvp");
    // h2 is below level 40 and h3 has position 0, so h1 alone is sent, on position 1. The comma
    // before the last bracket is part of the format.
    EXPECT_EQ(sent["fmt"].toString(), "[[h1,1],]");
    EXPECT_EQ(sent["z"].toString(), "s1");
    EXPECT_EQ(sent["targetIdx"].toInt(), 3);
    EXPECT_EQ(purse()[Currency::Fame], 520);
    game.seconds(3).tap("skipBtn").pilot.waitUntilVisible("积分： -5", 9);
    // The first press meets a lost reply. The button has to remain usable, because the second
    // press is what leads back to the contest.
    game.answer("cross", "checkOpen", "#cut").tap("confirmBtn").seconds(1);
    game.answer("cross", "checkOpen", phase(1)).tap("confirmBtn").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), CrossContestScreen);
    EXPECT_TRUE(game.sees("柳随风"));

    // There is nothing to win, and meanwhile the contest ends.
    fightEnds(1, 15);
    game.tap("挑战").tap("快速挑战").tap("确定").pilot.waitUntilVisible("skipBtn", 9);
    game.seconds(3).tap("skipBtn").pilot.waitUntilVisible("积分： +15", 9);
    // The state is asked again on leaving the fight. As the contest is over by then, the way back
    // leads to the challenges and not to a closed screen.
    game.answer("cross", "checkOpen", phase(0)).tap("confirmBtn").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), ChallengesScreen);
}

TEST_F(CrossContestTest, CrossContestTriesCanBeBoughtUntilTheirLimit) {
    enter(1);
    EXPECT_TRUE(game.reads("time_num", "4"));
    player().updateMoney({.gold = 5000});
    // A reply of 2 means that nothing was bought, so the gold must stay. Only a reply of 3 takes
    // the 1000 gold and raises the number of tries from 4 to 5.
    game.answer("cross", "buyBattleNumber", R"({"result": 2})").tap("buy_times_btn").tap("confirmBtn").seconds(0.5);
    EXPECT_EQ(player().gold(), 5000);
    game.answer("cross", "buyBattleNumber", R"({"result": 3})").tap("buy_times_btn").tap("confirmBtn").seconds(0.5);
    EXPECT_EQ(player().gold(), 4000);
    EXPECT_TRUE(game.reads("time_num", "5"));

    // Five extra tries are the limit, and all ten are used. Leaving the page and returning loads
    // this list.
    game.answer("cross", "crossRankList", R"({"battleNumber": 10, "buyNumber": 5, "result": []})");
    game.tap("排行榜").tap("选拔赛").seconds(0.5).tap("buy_times_btn").seconds(0.5);
    // At the limit the game does not offer the purchase at all, so the number of requests stays at
    // the two from before.
    EXPECT_FALSE(game.sees("confirmBtn"));
    EXPECT_EQ(game.timesSent("cross", "buyBattleNumber"), 2);
}

TEST(CrossContest, NoTriesAreSoldWhilePointsAreTallied) {
    // Friday at 21:45 lies inside the tally time. The clock has to be set at the start, which is
    // why this test does not use the fixture.
    TestGame game({.startUnixSecondsOverride = sunday - 2 * 24 * hour + 21.75 * hour});
    game.account("level", 62);
    game.answer("cross", "checkOpen", phase(1)).answer("cross", "crossRankList", opponents);
    game.account("gold", 5000).open(CrossContestScreen).seconds(0.5).tap("buy_times_btn").seconds(0.5);
    game.tap("confirmBtn").answered();
    // The purchase was sent and refused, and the refusal must not cost any gold.
    EXPECT_EQ(game.timesSent("cross", "buyBattleNumber"), 1);
    EXPECT_EQ(game.account("gold").toLong(), 5000);
}

TEST_F(CrossContestTest, TriesOfANewDayAreLoadedWhenThePlayerChallenges) {
    enter(1);
    const Json known = Json::parse(opponents);
    // Six fights use up the five tries and the bought one, so the page now believes that none are
    // left.
    game.answer("cross", "crossRankList", known.with({{"battleNumber", 6}}).toJson());
    // The page has loaded the used-up tries before the reply changes back, so it does not know
    // about the new ones yet.
    game.tap("排行榜").tap("选拔赛").seconds(0.5).answer("cross", "crossRankList", opponents);
    // The first tap still reports no tries but asks for the list again. The second one then finds
    // the tries of the new day.
    game.tap("挑战").seconds(0.5);
    EXPECT_TRUE(game.sees("今日挑战次数已用完"));
    game.tap("挑战").seconds(0.5);
    EXPECT_TRUE(game.sees("快速挑战"));
}

TEST_F(CrossContestTest, TheSignUpPageShowsTheBestPlayersAndTheOwnPosition) {
    game.answer("cross", "crossApply", R"({"sign": 0})");
    enter(2);
    EXPECT_TRUE(game.sees("柳随风"));
    // The position comes from `rank` in the list of opponents, and 5 is within the first 16.
    EXPECT_TRUE(game.reads("stateLabel", "积分前16名可报名参加周日的淘汰赛，您列第5名"));
}

TEST_F(CrossContestTest, TheServersDecideWhetherALowPositionMaySignUp) {
    // The part after @ limits a reply to requests with that value. Type 0 asks whether the player
    // has signed up, and type 1 does it.
    game.answer("cross", "crossApply@type=0", R"({"sign": 0})").answer("cross", "crossApply", R"({"sign": 1})");
    game.answer("cross", "crossRankList@type=1", Json::parse(opponents).with({{"rank", 22}}).toJson());
    enter(2);
    EXPECT_TRUE(game.reads("stateLabel", "积分前16名可报名参加周日的淘汰赛，您列第22名"));
    // Position 22 is outside the first 16, yet the button must send the request. The list may be
    // out of date, so the game must not refuse on its own.
    game.tap("Apply").seconds(0.5).tap("报名", "布阵").seconds(0.5);
    EXPECT_EQ(game.sent("cross", "crossApply")["type"].toInt(), 1);
    EXPECT_TRUE(game.sees("报名成功"));
}

TEST_F(CrossContestTest, ASignUpCountsOnlyAfterAPositiveReply) {
    // The reply gives the sign as text here and as a number in other tests, and both must be
    // understood. A "0" after signing up means that it failed.
    game.answer("cross", "crossApply", R"({"sign": "0"})");
    enter(2).tap("Apply").tap("报名", "布阵").seconds(0.5);
    EXPECT_TRUE(game.sees("报名失败"));
    game.answer("cross", "crossApply", R"({"sign": "1"})").tap("Apply").tap("报名", "布阵").seconds(0.5);
    EXPECT_TRUE(game.sees("报名成功"));
    // The saved line-up names a hero that the player no longer has. That one is dropped and h1
    // takes the free position 1, which leads to the text expected below.
    game.answer("cross", "getTeam", R"({"info": [{"onlyId": "h3", "pos": 2}, {"onlyId": "gone", "pos": 1}]})");
    // Counted just before saving, so that exactly one further request can be put down to the saved
    // line-up.
    const int listed = game.timesSent("cross", "crossRankList");
    game.answer("cross", "saveTeam", "{}").seconds(4).tap("布阵").seconds(0.5).tap("保存").seconds(0.5);
    EXPECT_EQ(game.timesSent("cross", "crossRankList"), listed + 1)
        << "The list shows the saved line-up, so it must be requested.";
    EXPECT_EQ(game.sent("cross", "saveTeam")["fmt"].toString(), "[[h3,2],[h1,1],]") << "The main hero must be added.";
    EXPECT_EQ(scenes().sceneCount(), 1);
}

TEST_F(CrossContestTest, TheLastChampionCanBeToastedOnceADay) {
    // Two editions, 3 and 5, are listed from old to new. The page opens with the last one, and the
    // left button leads to the earlier.
    game.answer("cross", "crossHeroHistory", R"({"tag": 0, "numer": 1, "info": [
        {"phase": 3, "rank": 1, "resId": 1, "name": "甲一"}, {"phase": 5, "rank": 1, "resId": 1, "name": "乙二"}]})");
    game.answer("cross", "crossToast", R"({"rtnObj": [{"t": 7, "id": 2, "n": 500}]})");
    enter(1).tap("往届回顾").seconds(0.5);
    EXPECT_TRUE(game.sees("乙二"));
    game.tap("left_title_btn").seconds(0.3);
    EXPECT_TRUE(game.sees("甲一"));
    EXPECT_THROW(game.tap("Apply"), std::exception) << "Only the last champions can be toasted.";
    // The second drink needs an item that the player lacks. This is noticed before anything is
    // sent, so no request is counted.
    game.tap("right_title_btn").tap("Apply").tap("jingjiu_btn02").seconds(0.3);
    EXPECT_TRUE(game.sees("道具数量不足"));
    EXPECT_EQ(game.timesSent("cross", "crossToast"), 0);
    // The first drink succeeds. After the popup was closed, another attempt must be stopped by the
    // game itself, without a second request.
    game.tap("jingjiu_btn01").seconds(1).back().seconds(0.5).tap("Apply").seconds(0.3);
    EXPECT_TRUE(game.sees("今日已敬过酒了"));
    EXPECT_EQ(game.timesSent("cross", "crossToast"), 1);
}

// Tests the servers' rules.
TEST_F(CrossContestServers, TheCrossContestRankingStatesThePlayersServer) {
    // The second round shows that the ranking follows a change of server and does not keep the
    // first one.
    for (const int server : {6, 4}) {
        ask("cross.checkOpen", {{"idx", server}});
        const Json ranking = ask("cross.crossRankList", {{"type", 1}})["result"];
        const auto own =
            std::ranges::find_if(ranking, [](const Json& one) { return one["account"].toString() == "yunzhong"; });
        ASSERT_NE(own, ranking.end());
        EXPECT_EQ((*own)["serverId"].toInt(), server);
    }
}

TEST_F(CrossContestServers, CrossContestFightsTakeTriesUntilTheSelectionEnds) {
    player.raiseLevel(60);
    // The last of the list is taken as the weakest opponent, so that even two heroes can win
    // against it.
    const Json list = ask("cross.crossRankList", {{"type", 0}}), weak = list["result"][list["result"].listSize() - 1];
    for (const Json& one : list["result"])
        EXPECT_NE(one["rank"].toInt(), list["rank"].toInt()) << "Players must not be their own opponents.";
    const std::vector<Json::Entry> fight = {{"fmt", "[[hero1,1],[hero2,2],]"},
                                            {"type", 1},
                                            {"z", weak["sign"]},
                                            {"targetAcc", weak["account"]},
                                            {"targetIdx", weak["serverId"]}};
    // This is the first of the five fights. The reported power counts the heroes in `fmt`, not the
    // whole line-up.
    EXPECT_LT(ask("cross.crossPvp", fight)["battlePower"].toLong(), player["attack"].toLong())
        << "Only two of six heroes fought.";
    // Four more victories use up the tries, so the sixth fight must be refused.
    for (int i = 1; i < 5; ++i) EXPECT_EQ(ask("cross.crossPvp", fight)["winPoint"].toInt(), 15);
    EXPECT_TRUE(isRefusal(ask("cross.crossPvp", fight)));
    player["gold"] = 1500;
    // One try costs 1000, so 1500 gold do not pay for two but do for one. The results are 1 for
    // too little gold and 3 for a purchase.
    EXPECT_EQ(ask("cross.buyBattleNumber", {{"number", 2}})["result"].toInt(), 1);
    EXPECT_EQ(ask("cross.buyBattleNumber", {{"number", 1}})["result"].toInt(), 3);
    // A bought try is still left, so the refusal that follows is due to the phase.
    player["crossPhase"] = 2;
    EXPECT_TRUE(isRefusal(ask("cross.crossPvp", fight)));
    EXPECT_EQ(ask("cross.crossApply", {{"type", 1}})["sign"].toInt(), 1);

    // The winner of each match must stay in the bracket.
    player["crossPhase"] = 12;
    const Json bracket = ask("cross.crossStakeList");
    EXPECT_EQ(bracket["all"].listSize(), 16u);
    // Sixteen players need four rounds, with 8, 4, 2 and 1 winners.
    EXPECT_EQ(bracket["rem"].listSize(), 4u);
    for (int round = 1; round <= 4; ++round) {
        const Json record = ask("cross.crossBattleInfoShow", {{"id", 0}, {"round", round}, {"index", 1}});
        // The last entry of `d` tells who won the match as a whole, and 1 stands for the first
        // side.
        const bool first = record["d"][record["d"].listSize() - 1]["win"].toInt() == 1;
        const Json before = round == 1 ? Json() : bracket["rem"][round - 2];
        // In round 1 the first side is the first player of the bracket; later it is the first
        // winner of the round before. Both are compared as server and account joined by #.
        const Json a = round == 1 ? Json(fmt::format("{}#{}", bracket["all"][0]["serverId"].toInt(),
                                                     bracket["all"][0]["account"].toString()))
                                  : before[0];
        // The first side must be listed as the winner exactly when the record says that it won, so
        // a defeat is checked as well.
        EXPECT_EQ(bracket["rem"][round - 1][0].toString() == a.toString(), first) << round;
    }
}

TEST_F(CrossContestServers, TheSavedLineUpDecidesTheKnockout) {
    // Unlike `ask`, this does not make up for the days in between, which would undo the phase that is set here.
    const auto request = [&](const char* name, const std::vector<Json::Entry>& values = {}) {
        return handleRequest(player, name, Json::object(values));
    };
    const auto roundsWon = [&] {
        // The search below includes the quotation marks, so a longer account name with the same
        // beginning does not count.
        const std::string own = fmt::format("{}#{}", 7, player.name);
        int won = 0;
        for (const Json& round : request("cross.crossStakeList")["rem"])
            won += round.toJson().find("\"" + own + "\"") != std::string::npos;
        return won;
    };
    // The two rounds are opposites: a strong team that should win everything and a single weak
    // hero who should win nothing. The second takes place a week later, in a contest of its own.
    for (const bool alone : {false, true}) {
        SCOPED_TRACE(alone);
        setMachineDate(sunday + (alone ? 7 * 24 : 0) * hour);
        player.raiseLevel(60);
        scaleLineUpToPower(player, 3'000'000);
        player["crossPhase"] = 1;
        request("cross.crossRankList", {{"type", 0}});
        player["crossPoints"] = 9000;
        // The main hero alone, weaker than all others, against six.
        if (alone) {
            // The poor values and the saved line-up of one hero go together: if the game used the
            // six strong heroes instead, the attackers would lose.
            player.changeItem(BagKind::Hero, "hero1", {{"base", Json::array({100, 10, 1, 1})}});
            request("cross.saveTeam", {{"fmt", "[[hero1,1],]"}});
        }
        const Json attacks = request("cross.battleResult");
        EXPECT_EQ(attacks[alone ? "winNum" : "loseNum"].toInt(), 0) << "Attackers must meet the saved line-up.";
        player["crossPhase"] = 2;
        EXPECT_EQ(request("cross.crossApply", {{"type", 1}})["sign"].toInt(), 1);
        player["crossPhase"] = 12;
        // Four rounds won make the player champion, and none means a defeat in the first match.
        EXPECT_EQ(roundsWon(), alone ? 0 : 4);
        player.raiseLevel(70);
        // The strengths are now reversed, with 9,000,000 for the weak player and 1000 for the
        // strong one. Matches computed from the present heroes would turn round.
        scaleLineUpToPower(player, alone ? 9'000'000 : 1000);
        EXPECT_EQ(roundsWon(), alone ? 0 : 4) << "Finished matches must not change.";
    }
}

TEST_F(CrossContestServers, OnlyTheSixteenBestPlayersCanSignUp) {
    Account& anna = players.account("anna");
    anna["name"] = "安娜";
    anna["crossPhase"] = 2;
    const auto sign = [&] { return askAs(anna, "cross.crossApply", {{"type", 1}}); };
    const Json ranking = askAs(anna, "cross.crossRankList", {{"type", 1}});
    // The test is pointless if the new account already ranks among the first 16, so it stops here
    // in that case.
    ASSERT_GT(ranking["rank"].toInt(), 16);
    EXPECT_TRUE(isRefusal(sign()));
    // Index 15 is the sixteenth player. One point more than that is just enough to take the place.
    anna["crossPoints"] = ranking["result"][15]["point"].toLong() + 1;
    EXPECT_EQ(sign()["sign"].toInt(), 1);
}

TEST_F(CrossContestServers, TheServersSellNoTriesWhilePointsAreTallied) {
    player["gold"] = 5000;
    const auto buy = [&] { return ask("cross.buyBattleNumber", {{"number", 1}}); };
    // Friday at 21:45 is inside the tally time and 21:00 before it. The gold suffices both times,
    // so only the hour can explain the different replies.
    setMachineDate(sunday - 2 * 24 * hour + 21.75 * hour);
    EXPECT_TRUE(isRefusal(buy()));
    setMachineDate(sunday - 2 * 24 * hour + 21 * hour);
    EXPECT_EQ(buy()["result"].toInt(), 3);
}

TEST_F(CrossContestServers, CrossContestRewardsArePaidForPointsAndTheKnockout) {
    Account &fighter = players.account(""), &guest = players.account("anybody");
    players.shared()["players"] = Json::object({{"anybody", 1}});
    // Rewards are paid when passed deadlines are settled, so this is done before reading. The
    // filter keeps the types from 24 on, which are 24 for the points and 25 for the knockout in
    // this test.
    const auto prizes = [](Account& account) {
        settlePassedDeadlines(account);
        std::vector<Json> all;
        for (const Json& one : account["setAside"])
            if (one["type"].toInt() >= 24) all.push_back(one);
        return all;
    };
    const auto reasons = [&](Account& account) {
        std::vector<int> all;
        for (const Json& one : prizes(account)) all.push_back(one["type"].toInt());
        return all;
    };
    for (Account* one : {&fighter, &guest}) askAs(*one, "cross.battleResult");
    scaleLineUpToPower(fighter, 3'000'000);
    // Marks the player as having fought. The guest lacks this mark and must get nothing, even
    // though the same deadlines pass.
    fighter["crossFought"] = 1;
    fighter["crossPoints"] = 900;
    EXPECT_EQ(reasons(fighter), std::vector<int>());
    // Saturday at 22:00 is one day after the selection ended and before the finals, so only the
    // reward for points is due. Its first value is the position, here 1.
    setMachineDate(sunday - 2 * hour);
    EXPECT_EQ(reasons(fighter), std::vector{24});
    EXPECT_EQ(prizes(fighter)[0]["otherData"][0].toInt(), 1);
    askAs(fighter, "cross.crossApply", {{"type", 1}});
    // Settling again after the sign-up must not pay the same reward twice.
    EXPECT_EQ(reasons(fighter), std::vector{24});

    // The player returns in another week.
    setMachineDate(sunday + 3 * 24 * hour);
    // By Wednesday the finals have passed without a visit in between. Their reward is added in
    // front of the earlier one, so the newest comes first.
    EXPECT_EQ(reasons(fighter), (std::vector{25, 24}));
    EXPECT_EQ(prizes(fighter)[0]["otherData"][0].toString(), "冠军");
    EXPECT_EQ(reasons(fighter).size(), 2u);
    EXPECT_EQ(reasons(guest), std::vector<int>()) << "This player has not fought.";

    // Earlier champions must stay the same.
    const auto champions = [&] { return askAs(fighter, "cross.crossHeroHistory")["info"]; };
    const Json last = champions();
    // Each edition takes three entries and the newest stands last, so this is the index of the
    // latest champion.
    const std::ptrdiff_t first = std::ptrdiff_t(last.listSize()) - 3;
    EXPECT_EQ(last[first]["name"].toString(), fighter["name"].toString());
    setMachineDate(sunday + 10 * 24 * hour);
    const Json later = champions();
    // One week later the same index holds the next edition.
    EXPECT_EQ(later[first]["phase"].toInt(), last[first]["phase"].toInt() + 1);
    // The list has moved on by three entries: what stood at index 3 is now at 0. The entries
    // themselves must be identical, so past results may not be drawn anew.
    for (std::ptrdiff_t i = 3; i < std::ptrdiff_t(last.listSize()); ++i)
        EXPECT_EQ(later[i - 3].toJson(), last[i].toJson());
}
