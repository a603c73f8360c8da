#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "standin/Rivals.h"
#include "tests/TestGame.h"

using enum GAME_STATE;

namespace {

// The servers, without the game before them.
struct Tournament {
    TestGame game;  // for the tables
    Accounts players{"standin/accounts"};
    Account& player = players.of("yunzhong");

    Value ask(const char* what, const std::vector<Value::Entry>& values = {}) {
        return modules::Tournament.at(std::string("tournament.") + what)(player, Value::object(values), {});
    }
};

}  // namespace

TEST(TournamentServers, AFightTakesATryAndEnergyAndBringsPointsAndHonour) {
    Tournament t;
    const Value before = t.ask("getInfo"), weakest = before["opponents"][0];
    const long long honour = t.player["honor"].toLong(), energy = t.player["resisVal"].toLong();
    ASSERT_EQ(t.ask("check", {{"roleId", weakest["roleId"]}, {"type", 1}})["1"].toInt(), 1);
    const Value fight = t.ask("challenge", {{"roleId", weakest["roleId"]}, {"type", 1}});
    EXPECT_EQ(fight["1"][0].toInt(), 1);
    EXPECT_EQ(fight["3"].size(), 3u);
    const Value after = t.ask("getInfo");
    EXPECT_EQ(after["challengeTimes"].toInt(), before["challengeTimes"].toInt() - 1);
    EXPECT_EQ(after["score"].toInt(), before["score"].toInt() + fight["10"].toInt());
    EXPECT_EQ(t.player["resisVal"].toLong(), energy - 2);
    EXPECT_GT(t.player["honor"].toLong(), honour);
    EXPECT_EQ(t.ask("check", {{"roleId", t.players.of("jiangfeng")["id"]}, {"type", 2}})["1"].toInt(), 2) << "he is no enemy";
}

TEST(TournamentServers, RevengeIsTakenOnce) {
    Tournament t;
    Value weak;
    for (const Value& enemy : t.ask("enemyList")["list"])
        if (enemy["attack"].toLong() < t.player["attack"].toLong()) weak = enemy;
    ASSERT_FALSE(weak.isNull());
    const std::vector<Value::Entry> who = {{"roleId", weak["role_id"]}, {"type", 2}};
    EXPECT_EQ(t.ask("challenge", who)["1"][0].toInt(), 1);
    EXPECT_THROW(t.ask("challenge", who), Refused);
    for (const Value& enemy : t.ask("enemyList")["list"]) EXPECT_NE(enemy["role_id"].toInt(), weak["role_id"].toInt());
}

TEST(TournamentServers, OnlyThoseAboveInTheRanksAreChallengedFromThere) {
    Tournament t;
    const Value ranks = t.ask("rankList");
    const int own = ranks["self"]["rank"].toInt();
    ASSERT_GT(own, 1);
    ASSERT_LT(own, 20);
    for (const auto& [rank, verdict] : {std::pair{own - 1, 1}, {own + 1, 2}})
        EXPECT_EQ(t.ask("check", {{"roleId", ranks["list"][rank - 1]["role_id"]}, {"type", 3}})["1"].toInt(), verdict);
}

TEST(TournamentServers, TheShopGivesNoMoreThanItOffersAndThanOneCanPay) {
    Tournament t;
    t.player["honor"] = 700;
    EXPECT_THROW(t.ask("exchange", {{"itemId", 9}, {"num", 3}}), Refused) << "two a week";
    EXPECT_EQ(t.ask("exchange", {{"itemId", 9}, {"num", 2}})["honor"].toInt(), 300);
    EXPECT_THROW(t.ask("exchange", {{"itemId", 1}, {"num", 1}}), Refused) << "that costs 600";
    EXPECT_EQ(t.player["honor"].toInt(), 300);
    EXPECT_EQ(t.ask("exchangeList")["list"][8]["number"].toInt(), 0);
}
