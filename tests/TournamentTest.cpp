/*
 * Plays through the tournament from both sides. The first tests send requests straight to the
 * server and compare its replies with the player's account, moving the date where deadlines
 * matter. The others open the screens in a TestGame, prepare replies with answer() before they are
 * needed, tap, and then check what is visible and which requests were sent. In these prepared
 * replies "#cut" loses the reply, and opponent() and info() build the usual data.
 */
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "standin/BattleSetup.h"
#include "standin/DeadlineRegistration.h"
#include "standin/Opponents.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using enum ScreenId;
using TournamentServers = ServerTest;

TEST_F(TournamentServers, TournamentFightsCostATryAndEnergyAndEarnPoints) {
    const Json before = ask("tournament.getInfo"), weakest = before["opponents"][0];
    // Copied as numbers before the fight, because the fight changes the player's account itself.
    const long long honour = player["honor"].toLong(), energy = player["resisVal"].toLong();
    // The type tells where the opponent was chosen: 1 from the offered opponents, 2 from the
    // enemies, 3 from the ranking. A verdict of 1 permits the fight.
    ASSERT_EQ(ask("tournament.check", {{"roleId", weakest["roleId"]}, {"type", 1}})["1"].toInt(), 1);
    const Json fight = ask("tournament.challenge", {{"roleId", weakest["roleId"]}, {"type", 1}});
    EXPECT_EQ(fight["1"][0].toInt(), 1);
    EXPECT_EQ(fight["3"].listSize(), 3u);
    const Json after = ask("tournament.getInfo");
    EXPECT_EQ(after["challengeTimes"].toInt(), before["challengeTimes"].toInt() - 1);
    // The points in field "10" of the reply must be exactly those added to the score.
    EXPECT_EQ(after["score"].toInt(), before["score"].toInt() + fight["10"].toInt());
    EXPECT_EQ(player["resisVal"].toLong(), energy - 2);
    EXPECT_GT(player["honor"].toLong(), honour);
    EXPECT_EQ(ask("tournament.check", {{"roleId", players.account("jiangfeng")["id"]}, {"type", 2}})["1"].toInt(), 2)
        << "this account is not in the list of enemies";
}

TEST_F(TournamentServers, TournamentOpponentsAreOfferedFromWeakToStrong) {
    const std::vector<std::string> all = accountsByPower(player);
    // The position in the list by power; an account that is not in it gets the size of the list.
    const auto standing = [&](const Json& one) { return std::ranges::find(all, one.toString()) - all.begin(); };
    // The ends of the list are the hard cases, since the strongest and the weakest have others on
    // one side only.
    for (const std::string& name : {all.front(), all[1], all[all.size() / 2], all.back()}) {
        Account& challenger = players.account(name);
        // Repeated because each refresh may offer other opponents.
        for (int turn = 0; turn < 6; ++turn) {
            askAs(challenger, "tournament.refresh");
            const Json offered = challenger["tournamentOpponents"];
            ASSERT_EQ(offered.listSize(), 3u);
            // The list begins with the strongest, so a weaker account has a larger position.
            // Strictly falling positions also rule out that anyone is offered twice.
            EXPECT_GT(standing(offered[0]), standing(offered[1])) << name;
            EXPECT_GT(standing(offered[1]), standing(offered[2])) << name;
        }
    }
}

TEST_F(TournamentServers, TournamentRevengeIsPossibleOnce) {
    Json weak;
    // Keeps the last enemy with less attack than the player, so that the revenge can be expected
    // to succeed.
    for (const Json& enemy : ask("tournament.enemyList")["list"])
        if (enemy["attack"].toLong() < player["attack"].toLong()) weak = enemy;
    ASSERT_FALSE(weak.isNull());
    const std::vector<Json::Entry> who = {{"roleId", weak["role_id"]}, {"type", 2}};
    EXPECT_EQ(ask("tournament.challenge", who)["1"][0].toInt(), 1);
    // The same request is refused now, because the won fight has removed the enemy from the list,
    // as the loop below confirms.
    EXPECT_TRUE(isRefusal(ask("tournament.challenge", who)));
    for (const Json& enemy : ask("tournament.enemyList")["list"])
        EXPECT_NE(enemy["role_id"].toInt(), weak["role_id"].toInt());
}

TEST_F(TournamentServers, OnlyHigherRankedPlayersCanBeChallengedFromTheRanking) {
    const Json ranks = ask("tournament.rankList");
    const int own = ranks["self"]["rank"].toInt();
    // The player needs a neighbour on both sides: one above to challenge, and one below who must
    // be refused.
    ASSERT_GT(own, 1);
    ASSERT_LT(own, 20);
    // Ranks count from 1 and the list from 0: for an own rank of 5, the one above has rank 4 and
    // index 3.
    for (const auto& [rank, verdict] : {std::pair{own - 1, 1}, {own + 1, 2}})
        EXPECT_EQ(ask("tournament.check", {{"roleId", ranks["list"][rank - 1]["role_id"]}, {"type", 3}})["1"].toInt(),
                  verdict);
}

TEST_F(TournamentServers, TheTournamentShopLimitsPurchasesToStockAndHonour) {
    // One piece costs 200, so three would cost 600 and could be paid. Only the weekly limit can
    // refuse them. Two leave 300.
    player["honor"] = 700;
    EXPECT_TRUE(isRefusal(ask("tournament.exchange", {{"itemId", 9}, {"num", 3}}))) << "only two may be bought a week";
    EXPECT_EQ(ask("tournament.exchange", {{"itemId", 9}, {"num", 2}})["honor"].toInt(), 300);
    EXPECT_TRUE(isRefusal(ask("tournament.exchange", {{"itemId", 1}, {"num", 1}})))
        << "this costs more than the remaining honour";
    EXPECT_EQ(player["honor"].toInt(), 300);
    // Item 9 is the ninth row, at index 8, and its number is what may still be bought.
    EXPECT_EQ(ask("tournament.exchangeList")["list"][8]["number"].toInt(), 0);
}

TEST_F(TournamentServers, TournamentRewardsArePaidOnceAfterTheWeek) {
    constexpr double saturday = 1'400'256'000, hour = 3600, week = 7 * 24 * hour;  // Saturday, midnight in Shanghai
    // Deadlines are settled when this is called, not when the date is set, so each look at the
    // rewards must settle first.
    const auto rewards = [&] {
        settlePassedDeadlines(player);
        return waitingRewards(player, 8);
    };
    const std::size_t before = rewards().size();
    setMachineDate(saturday + 21 * hour);
    // Read before the deadline, since the reward must name the rank that was reached in that week.
    const Json rank = ask("tournament.getInfo")["rank"];
    EXPECT_EQ(rewards().size(), before) << "rewards are not paid before the evening";
    setMachineDate(saturday + 22 * hour);
    EXPECT_EQ(rewards().size(), before + 1);
    // Settling again at the same time must not pay a second time.
    EXPECT_EQ(rewards().size(), before + 1);
    const Json reward = rewards()[0];
    EXPECT_EQ(reward["otherData"][0].toInt(), rank.toInt());
    EXPECT_EQ(reward["item"].toJson(), R"([{"id":2,"type":7,"num":95200},{"id":1,"type":7,"num":350},)"
                                       R"({"id":13,"type":7,"num":900}])");

    setMachineDate(saturday + week);
    // Opens the new week for the player, who earns no points in it.
    ask("tournament.getInfo");
    setMachineDate(saturday + week + 22 * hour);
    EXPECT_EQ(rewards().size(), before + 1) << "a week without points brings no reward";
    // The 300 points of week 2 are due on its Saturday at 22:00, but the player looks again only
    // at the start of week 3, where they are paid. The points set in week 3 are due 22 hours
    // later, so the final count grows by one and not by two.
    for (const int weeks : {2, 3}) {
        setMachineDate(saturday + weeks * week);
        rewards();
        ask("tournament.getInfo");
        player["tournamentScore"] = 300;
    }
    EXPECT_EQ(rewards().size(), before + 2) << "the reward is paid although the player returned a week later";
}

namespace {

// `more` is inserted as it is and must be JSON members without braces. Id 3 gives the account a3
// and the name 对手3; doubled braces become single ones in the result.
std::string opponent(int id, const std::string& more = R"("quality": 1)") {
    return fmt::format(
        R"({{"roleId": {0}, "acc": "a{0}", "name": "对手{0}", "level": 30, "leadId": 1, "cls": 2, {1}}})", id, more);
}

// Describes a running tournament, with tries left and no winners yet. Entries of `more` replace
// those of the same name, so {"challengeTimes": 0} leaves the rest as it is.
std::string info(const std::string& more = "{}") {
    return Json::parse(fmt::format(R"({{"resisVal": 20, "challengeTimes": 5, "rank": 0, "score": 12, "buy_num": 3,
                                         "cost": 10, "top3": [], "opponents": [{}, {}]}})",
                                   opponent(1), opponent(2)))
        .with(Json::parse(more).entries())
        .toJson();
}

}  // namespace

TEST(Tournament, TournamentFightsReturnToTheirPageAndShowThePoints) {
    TestGame game;
    // A real record is needed because the battle screen plays it; two rounds keep it short.
    const std::string fight = simulateBattle({.maxRounds = 2}).record;
    const Json reply =
        Json::parse(fmt::format(R"({{"1": [1], "2": [{}], "3": [], "4": [], "5": {{}}, "10": "20"}})", fight));
    // Page 2 is the list of enemies, where the fight came from. After the battle this page must be
    // loaded again, not the one with the offered opponents.
    game.open(TournamentBattleScreen, Json::object({{"data", reply}, {"page", 2}})).seconds(2);
    game.tap("skipBtn").seconds(3).tapAndWait("confirmBtn");
    EXPECT_TRUE(game.sees("获得20点积分"));
    EXPECT_EQ(game.timesSent("tournament", "enemyList"), 1);
    EXPECT_FALSE(game.sees("换一批"));
    game.tap("nameLabel").seconds(0.5);
    EXPECT_EQ(game.timesSent("fmt", "list"), 0) << "the list has no account id to request a line-up with";
    game.tap("actionBtn").seconds(1);
    // From this page the challenge is a revenge and needs no choice of type by the player.
    EXPECT_EQ(game.sent("tournament", "challenge")["type"].toInt(), 2);
    EXPECT_EQ(navigator().currentScreenId(), TournamentBattleScreen);
}

TEST(Tournament, TheWonTournamentRewardIsAddedEvenIfTheReloadFails) {
    TestGame game;
    const std::string record = simulateBattle({.maxRounds = 2}).record;
    game.answer("tournament", "getInfo", info()).answer("tournament", "check", R"({"0": "", "1": 1})");
    // Field "4" is what was won, 7 silver. Field "3" also lists 3000 silver, which must not be
    // added.
    game.answer("tournament", "challenge",
                fmt::format(R"({{"1": [1], "2": [{}], "4": [{{"t": 7, "id": 2, "n": 7}}], "5": {{}},
                                 "3": [{{"t": 7, "id": 4007, "n": 1}}, {{"t": 7, "id": 2, "n": 3000}}]}})",
                            record));
    game.open(TournamentScreen).seconds(0.5);
    // Read after the screen has opened, so that only the fight can change it.
    const long long silver = player().silver();
    // The reply with the new player data is lost, so the 7 silver can come only from the reply to
    // the challenge.
    game.answer("usr", "playerInfo", "#cut").tapAndWait("first_figure");
    EXPECT_EQ(navigator().currentScreenId(), TournamentBattleScreen);
    EXPECT_EQ(player().silver(), silver + 7);
}

TEST(Tournament, WithoutTriesNoTournamentOpponentCanBeChallenged) {
    TestGame game;
    game.answer("tournament", "getInfo", info(R"({"challengeTimes": 0, "buy_num": 0})"))
        .open(TournamentScreen)
        .seconds(0.5);
    // The screen refuses by itself: it says why, and not even the check is sent.
    game.tap("对手1").tap("first_figure").frames(2);
    EXPECT_TRUE(game.sees("今日比武次数已用完"));
    EXPECT_EQ(game.timesSent("tournament", "check"), 0);
    game.tap("buyBtn").frames(2);
    EXPECT_TRUE(game.sees("今日可购买次数已用完"));
}

TEST(Tournament, TournamentOpponentsCanBeChangedOnlyAfterACooldown) {
    TestGame game;
    game.answer("tournament", "getInfo", info());
    game.answer("tournament", "refresh", fmt::format(R"({{"opponents": [{}]}})", opponent(7)));
    game.open(TournamentScreen).seconds(0.5);
    EXPECT_FALSE(game.sees("下次刷新"));
    EXPECT_TRUE(game.sees("对手2"));
    game.tapAndWait("换一批");
    EXPECT_TRUE(game.reads("first_name", "对手7"));
    EXPECT_FALSE(game.sees("对手2"));
    // Leaving the page and returning must not end the cooldown.
    game.tapAndWait("天榜").tapAndWait("挑战");
    EXPECT_TRUE(game.sees("下次刷新"));
    // This tap falls into the cooldown and sends nothing. With the first change and the one after
    // the wait, three taps make two requests.
    game.tap("换一批").frames(2);
    EXPECT_TRUE(game.sees("刷新冷却中"));
    game.seconds(8);
    EXPECT_FALSE(game.sees("下次刷新"));
    game.tap("换一批").seconds(2);
    EXPECT_EQ(game.timesSent("tournament", "refresh"), 2);
}

TEST(Tournament, TournamentPagesLoadAgainAfterALostReply) {
    for (const auto& [tab, action, shown] : {std::tuple{"挑战", "getInfo", "换一批"},
                                             {"天榜", "rankList", "王天行"},
                                             {"兑换", "exchangeList", "九转玄功"}}) {
        // Each page starts with a new game, so that no data loaded earlier can fill it.
        TestGame game;
        game.answer("tournament", action, "#cut").open(TournamentScreen).tap(tab).seconds(2);
        EXPECT_FALSE(game.sees(shown)) << tab;
        // Nothing is tapped after the first loss, so the page itself has to ask again within the
        // 30 seconds.
        game.answer("tournament", action, "").pilot.waitUntilVisible(shown, 30);
    }
}

// A lost reply must not leave the button disabled.
TEST(Tournament, ALostReplyDoesNotDisableTheChangeOfOpponents) {
    TestGame game;
    game.answer("tournament", "getInfo", info())
        .answer("tournament", "refresh", "#cut")
        .open(TournamentScreen)
        .seconds(0.5);
    // The second tap sends a request only if the lost reply has neither started the cooldown nor
    // left the button waiting.
    game.tap("换一批").seconds(1).tap("换一批").seconds(2);
    EXPECT_EQ(game.timesSent("tournament", "refresh"), 2);
}

TEST(Tournament, TheWinnersAppearIfTheTournamentHasEndedMeanwhile) {
    for (const auto& [tap, action] : {std::pair{"换一批", "refresh"}, {"first_figure", "challenge"}}) {
        TestGame game;
        game.answer("tournament", "getInfo", info()).open(TournamentScreen).seconds(0.5);
        // Replaced only after the screen has opened, so the player still sees a running
        // tournament. The refusal of the action must make the screen load these winners.
        game.answer("tournament", "getInfo", info(fmt::format(R"({{"top3": [{}]}})", opponent(3))));
        // The tap on a figure is checked first; without this permission the challenge would not be
        // sent.
        game.answer("tournament", "check", R"({"0": "", "1": 1})");
        game.answer("tournament", action, R"({"0": "比武已结束"})").tap(tap).seconds(1);
        EXPECT_TRUE(game.sees("冠军")) << tap;
    }
}

TEST(Tournament, WinnersOfAFinishedTournamentCanOnlyBeViewed) {
    TestGame game;
    const std::string best = opponent(3, R"("quality": 1)") + "," + opponent(4, R"("quality": 2)");
    game.answer("tournament", "getInfo", info(fmt::format(R"({{"top3": [{}]}})", best)))
        .open(TournamentScreen)
        .seconds(0.5);
    EXPECT_TRUE(game.sees("冠军"));
    EXPECT_FALSE(game.sees("换一批"));
    game.tap("buyBtn").frames(2);
    EXPECT_TRUE(game.sees("比武已结束"));
    game.tap("second_figure").seconds(1);
    // The second figure is opponent 4. A tap asks for the line-up of that account instead of
    // checking for a fight.
    EXPECT_EQ(game.sent("fmt", "list")["acc2"].toString(), "a4");
    EXPECT_EQ(game.timesSent("tournament", "check"), 0);
}

TEST(Tournament, TournamentTriesCanBeBoughtWithoutEnergy) {
    TestGame game;
    // The account has gold for the purchase but no energy, which must not matter until a fight
    // begins.
    game.account("resisVal", 0).account("gold", 500).open(TournamentScreen).answered().seconds(0.5);
    game.tap("buyBtn").seconds(0.5).tapAndWait("confirmBtn");
    EXPECT_EQ(game.account("tournamentBought").toInt(), 1);
}

TEST(Tournament, TheFirstNineteenCanChallengeHigherRankedPlayers) {
    const struct {
        int own, tries;
        const char* said;  // message after a tap; null if there is no button
    } cases[] = {
        {0, 5, nullptr}, {20, 5, nullptr}, {19, 0, "今日挑战次数已用完"}, {3, 5, "积分排名高于对方"}, {19, 5, ""}};
    // Rank 0 and rank 20 get no button. Rank 19 gets one, but needs a try, and rank 3 already
    // stands above 甲, who has rank 5. Only the last case may go on to the check.
    for (const auto& c : cases) {
        SCOPED_TRACE(fmt::format("{} {}", c.own, c.tries));
        TestGame game;
        // The second row has the player's own id, 100038, so that a button on the own row would be
        // noticed.
        game.answer("tournament", "rankList",
                    fmt::format(R"({{"list": [{{"rank": 5, "role_id": 9, "acc": "x", "name": "甲", "cards": []}},
                                              {{"rank": 6, "role_id": 100038, "acc": "y", "name": "乙", "cards": []}}],
                                     "self": {{"rank": {}, "roleId": 100038, "challengeTimes": {}}}}})",
                                c.own, c.tries));
        game.open(TournamentScreen, 4).answered().seconds(0.5);
        EXPECT_EQ(game.sees("actionBtn"), c.said != nullptr);
        if (!c.said) continue;
        EXPECT_THROW(game.tap("actionBtn", "乙"), Pilot::Failure) << "players cannot challenge themselves";
        game.tap("actionBtn", "甲").seconds(0.2);
        // An empty text stands for no message: then the check must have been sent once, otherwise
        // not at all.
        EXPECT_TRUE(!*c.said || game.sees(c.said));
        EXPECT_EQ(game.timesSent("tournament", "check"), *c.said ? 0 : 1);
    }
}

TEST(Tournament, TheTournamentShopTakesHonour) {
    TestGame game;
    // 450 is too little for the first item on offer but enough for 秘籍灵墨, which costs 200 and
    // leaves 250.
    game.account("honor", 450).open(TournamentScreen, 3).seconds(0.5);
    game.tap("buyBtn").seconds(0.5).tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("荣誉不足"));
    // The screen compares the price with the honour itself, before any request is sent.
    EXPECT_EQ(game.timesSent("tournament", "exchange"), 0);
    // The item is further down, so the list is dragged upwards twice, with pauses for it to come
    // to rest.
    game.tap("cancelBtn").seconds(0.5).drag({320, 250}, {320, 800}).seconds(1).drag({320, 250}, {320, 800}).seconds(1);
    game.tap("buyBtn", "秘籍灵墨").seconds(0.5).tap("confirmBtn").seconds(0.5);
    EXPECT_EQ(game.account("honor").toInt(), 250);
    EXPECT_TRUE(game.reads("purseLabel", " 荣誉 250"));
}
