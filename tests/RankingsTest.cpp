/*
 * Tests the rankings screen and the popup for rankings with prepared replies, working through the
 * interface as a player does. The replies are set before the list that needs them is opened;
 * afterwards the tests read the labels and inspect the requests that were sent. This shows both
 * what appears and whether a list was asked for again without need.
 */
#include "data/Player.h"
#include "net/requests/Contest.h"
#include "tests/TestGame.h"
#include "ui/RankingPopup.h"

using enum ScreenId;

TEST(Rankings, RankingsAreLoadedOnceAndShowThePlayersPosition) {
    TestGame game;
    // The own entry has no rank here, which must read as not being listed. The reply below is
    // meant for requests of type 4 and does have a rank, 21.
    game.answer("rank", "list", R"({"infos": [{"account": "anna", "name": "安娜", "grade": 30, "rank": 1, "resId": 2}],
                                    "myRank": {"grade": 29, "attack": 12345}})");
    game.answer("rank", "list@type=4", R"({"infos": [{"account": "anna", "name": "安娜", "battleStars": 77, "rank": 1,
                                                      "battleId": 110203}], "myRank": {"rank": 21, "battleStars": 9}})");
    game.open(RankingsScreen).seconds(0.5);
    EXPECT_EQ(game.sent("rank", "list")["type"].toInt(), 2);
    EXPECT_TRUE(game.reads("ownLabel", "未上榜"));
    game.tap("战场", "战力").seconds(0.5);
    EXPECT_EQ(game.sent("rank", "list")["type"].toInt(), 4);
    EXPECT_TRUE(game.reads("ownLabel", "第21名"));
    EXPECT_TRUE(game.reads("stageLabel", "陈留郊野3"));
    game.tap("等级").seconds(0.5);
    EXPECT_TRUE(game.reads("ownLabel", "未上榜"));
    // Going back to the first tab shows its list without asking again, so two tabs make two
    // requests.
    EXPECT_EQ(game.timesSent("rank", "list"), 2);

    game.tap("战场", "战力");
    game.pilot.resizeWindow(640, 1386);
    game.seconds(1).answered().seconds(1);
    EXPECT_TRUE(game.reads("ownLabel", "第21名")) << "resizing keeps the selected list";
}

TEST(Rankings, TheArenaRankingOpensWithTheArena) {
    TestGame game;
    game.open(RankingsScreen);
    // One level below the opening, the tap must neither change the tab nor send a request. At
    // level 14 the same tap asks for the list of type 1.
    player().updateStats({.level = 13});
    game.tap("校武场").seconds(0.5);
    EXPECT_TRUE(game.node<Button>("tab1").isSelected()) << "the ranking of levels stays open";
    EXPECT_EQ(game.timesSent("rank", "list"), 1);
    player().updateStats({.level = 14});
    game.tap("校武场").seconds(0.5);
    EXPECT_EQ(game.sent("rank", "list")["type"].toInt(), 1);
}

TEST(Rankings, PlayersCannotBefriendThemselvesInRankings) {
    TestGame game;
    const std::string self =
        R"({"infos": [{"account": "yunzhong", "roleId": 100038, "name": "云中客", "rank": 1, "resId": 1}]})";
    const std::string other =
        R"({"infos": [{"account": "xiaodie", "roleId": 7, "name": "沈小蝶", "rank": 1, "resId": 2}]})";
    for (const auto& [who, befriends] : {std::pair{self, false}, {other, true}}) {
        // Passing through the home screen makes the rankings open afresh, so that the second round
        // gets its own list.
        game.answer("rank", "list", who).open(HomeScreen).open(RankingsScreen);
        game.seconds(0.5).tap("headIcon").seconds(0.5);
        EXPECT_EQ(game.sees("加好友"), befriends);
        game.tap("查看阵容").seconds(1);
        // The line-up can be viewed in both cases, also for the player's own entry.
        EXPECT_EQ(game.sent("fmt", "list")["acc2"].toString(), befriends ? "xiaodie" : "yunzhong");
    }
}

TEST(Rankings, RankingsShowTheirEntriesAndFillMissingLines) {
    TestGame game;
    game.open(ScreenId::HomeScreen).answer("arena", "rlist", R"({"1": [{"name": "甲"}]})").answered();
    std::string looked;
    // Three positions are wanted, but readEntries supplies the killer of the boss and position 1
    // only, so the popup has to fill in the rest.
    RankingPopup::Options options{.title = "伤害", .request = Request{request::arenaRanking}, .minShownPositions = 3};
    options.readEntries = [](const Json& reply) {
        return std::vector<RankingPopup::Entry>{
            {.position = RankingPopup::Entry::bossKillerPosition, .name = "乙", .account = "b"},
            {.position = 1, .name = reply["1"][0]["name"].toString(), .details = "伤害 9000", .account = "a"}};
    };
    options.ownPositionText = [](const Json&) { return RichString("我的伤害 12"); };
    options.onShowLineUp = [&](const RankingPopup::Entry& place) { looked = place.account; };
    openPopup(std::make_unique<RankingPopup>(std::move(options)));
    game.answered().seconds(0.5);
    EXPECT_TRUE(game.sees("乙"));
    EXPECT_TRUE(game.reads("nameLabel", "无")) << "nobody has the last position";
    EXPECT_TRUE(game.reads("ownLabel", "我的伤害 12"));
    EXPECT_TRUE(game.reads("factsLabel", "伤害 9000", "甲"));
    // A filled-in line belongs to nobody and offers no button, so the tap finds nothing and
    // throws.
    EXPECT_THROW(game.tap("lookBtn", "无"), Pilot::Failure);
    game.tap("lookBtn", "甲").seconds(0.2);
    EXPECT_EQ(looked, "a");
}

TEST(Rankings, RefusedRankingsLeaveNoEmptyPopup) {
    TestGame game;
    // The refusal is delayed, so that the popup is first seen open and must then close by itself.
    game.open(ScreenId::HomeScreen).answer("arena", "rlist", "#delay 1\n#refuse 5").answered();
    RankingPopup::Options options{.title = "伤害", .request = Request{request::arenaRanking}};
    openPopup(std::make_unique<RankingPopup>(std::move(options)));
    game.seconds(0.5);
    EXPECT_TRUE(game.sees("伤害"));
    game.answered().seconds(1);
    EXPECT_FALSE(game.sees("伤害"));
}
