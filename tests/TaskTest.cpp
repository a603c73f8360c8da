/*
 * Follows tasks from the server's reply to the popup and back. The PlayerTasks tests load made-up
 * replies and check order, goals and chests; the TasksPopup tests mostly open the popup in a
 * running game, walk to linked screens and claim rewards. There game.account() changes the
 * server's side while player() and playerTasks() show the client's, and one test lets the two
 * disagree on purpose. Another test asks the server directly and checks by how much each action
 * raises the day's count of deeds.
 */
#include "data/Levels.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "game/Core/Navigator.h"
#include "game/Task/PlayerTasks.h"
#include "net/RequestFeedback.h"
#include "net/requests/Pet.h"
#include "standin/LineUp.h"
#include "tests/PlainGame.h"
#include "tests/ServerTest.h"
#include "ui/NetworkFeedback.h"

using enum ScreenId;
using TaskServers = ServerTest;

namespace {

std::string ids(const std::vector<PlayerTasks::Task>& list) {
    std::string all;
    for (const PlayerTasks::Task& task : list) all += std::to_string(task.id) + " ";
    return all;
}

void openTasks(TestGame& game) {
    navigator().open(PopupId::DailyTasks);
    game.answered().seconds(1);
}

void home(TestGame& game) {
    PlainGame::allBut(HomeScreen);
    game.open(HomeScreen).answered();
}

// Status 1 is a task under way, 2 one whose reward waits, 3 one already claimed. The doubled
// braces are how fmt writes a single one.
std::string mission(int id, int category, int status, int finished = 0) {
    return fmt::format(
        R"({{"missionDefineId": {}, "missionCategory": {}, "status": {}, "missionDetail": 3, "finishTime": {}}})", id,
        category, status, finished);
}

}  // namespace

TEST(PlayerTasks, CompletedTasksComeFirstAndClaimedOnesLastOrNotAtAll) {
    TestGame game;
    PlayerTasks all;
    std::string missions;
    for (const auto& [category, first] : {std::pair{1, 2}, {2, 101}})
        for (const auto& [id, status, finished] :
             {std::tuple{5, 1, 0}, {3, 3, 20}, {0, 1, 0}, {4, 3, 10}, {1, 2, 9}, {2, 2, 8}, {6, 7, 0}})
            missions += mission(first + id, category, status, finished) + ",";
    all.load(Json::parse(R"({"missions": [)" + missions + mission(99999, 1, 1) + "]}"));
    // With the offset 2 the tasks are 2 to 8. Completed ones come first by finish time, 4 at 8
    // before 3 at 9, then 2 and 7 under way, then the claimed 6 at 10 before 5 at 20. Status 7 is
    // not shown, nor is 99999. The growth road also leaves out the claimed 104 and 105.
    EXPECT_EQ(ids(all.shownTasksOf(PlayerTasks::Daily)), "4 3 2 7 6 5 ");
    EXPECT_EQ(ids(all.shownTasksOf(PlayerTasks::GrowthRoad)), "103 102 101 106 ");
    EXPECT_EQ(all.shownTasksOf(PlayerTasks::Daily)[2].goal, 20);
    EXPECT_TRUE(all.hasClaimableReward(PlayerTasks::GrowthRoad));
}

TEST(PlayerTasks, TaskChestsOpenByPoints) {
    TestGame game;
    PlayerTasks all;
    const auto states = [&](const char* day) {
        // jifen holds the day's points and reawrds the numbers of the claimed chests; load() looks
        // for just this spelling.
        all.load(Json::parse(fmt::format(R"({{"dailyMission": {}}})", day)));
        std::string stateDigits;
        for (const PlayerTasks::Chest& chest : all.chests()) stateDigits += std::to_string(int(chest.state));
        return stateDigits;
    };
    EXPECT_EQ(states(R"({"jifen": 0, "reawrds": []})"), "00000");
    EXPECT_FALSE(all.hasClaimableReward(PlayerTasks::Daily));
    // One digit per chest: 0 is closed, 1 ready to claim, 2 claimed. 95 points reach the first
    // three, and the second has been claimed.
    EXPECT_EQ(states(R"({"jifen": 95, "reawrds": [2]})"), "12100");
    EXPECT_TRUE(all.hasClaimableReward(PlayerTasks::Daily));
    EXPECT_EQ(all.chests()[4].rewards.size(), 3u);
}

TEST(PlayerTasks, ActivityTasksAreListedOnceTheyHaveBegunForThePlayer) {
    TestGame game;
    PlayerTasks all;
    all.load(
        Json::parse(R"({"missions": [)" + mission(7, 4, 2) + "," + mission(8, 4, 1) + R"(], "extendMissionDefines": [
        {"id": 7, "name": "甲", "renWuPaiXu": 2, "property": 1008, "prams": [1, 5, 30]},
        {"id": 8, "name": "乙", "renWuPaiXu": 1, "property": 1, "prams": [1, 5, 30],
         "rewardIds": [1], "rewardTypes": [7], "rewardNums": [50]},
        {"id": 9, "name": "丙", "renWuPaiXu": 0, "prams": [1]}]})"));
    // Task 9 has a definition but no mission, so it is left out. The others follow renWuPaiXu,
    // which puts 8 before 7 although 7 is already completed.
    const std::vector<PlayerTasks::Task> list = all.shownTasksOf(PlayerTasks::HubActivity);
    ASSERT_EQ(ids(list), "8 7 ");
    // Task 8 takes its goal from the last of prams, 30; task 7 with property 1008 takes the
    // second, 5.
    EXPECT_EQ(list[0].goal, 30);
    EXPECT_EQ(list[0].rewards[0].count, 50);
    EXPECT_EQ(list[1].goal, 5);
    EXPECT_EQ(list[1].name, "甲，");
    EXPECT_TRUE(all.hasClaimableReward(PlayerTasks::HubActivity));
}

TEST(TasksPopup, TaskProgressIsUpdatedAfterPlayingElsewhere) {
    TestGame game;
    home(game);
    openTasks(game);
    game.tap("goBtn", "战场副本").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), CampaignScreen);

    Scope scope;
    const RequestType feed{"friend", "sendNaili", {"account"}};
    for (const char* name : {"suifeng", "suwanqing", "tiewuhen"}) send(scope, feed, {{"account", name}});
    game.account("silver", 900'000);
    send(scope, request::gatherSpirits, {{"t", 3}});
    send(scope, request::spiritGatheringState, {});  // This request only reads.
    game.seconds(1);
    navigator().goToScreen(HomeScreen);
    game.seconds(0.5);
    openTasks(game);
    const auto tasks = playerTasks().shownTasksOf(PlayerTasks::Daily);
    // Task 16 counts the three friends; task 9 rises by ten from the single gathering, as one with
    // t 3 counts ten times.
    for (const auto& [task, progress] : {std::pair{16, 3}, {9, 10}}) {
        const auto done = std::ranges::find(tasks, task, &PlayerTasks::Task::id);
        ASSERT_NE(done, tasks.end());
        EXPECT_EQ(done->progress, progress) << task;
    }
}

TEST(TasksPopup, TasksLeadToTheScreenOfTheirCode) {
    const struct {
        int task;
        ScreenId screen;
    } cases[] = {{15, WorldBossWaitingScreen}, {9, SpiritsScreen}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.task);
        TestGame game;
        // Prepared before home() so that it is there for the first request. With a single task
        // there is just one goBtn to tap.
        game.answer("mission", "list", R"({"missions": [)" + mission(c.task, 1, 1) + "]}");
        home(game);
        openTasks(game);
        game.tap("goBtn").seconds(1);
        EXPECT_EQ(navigator().currentScreenId(), c.screen);
    }
}

TEST(TasksPopup, TaskRewardsAreClaimedOnce) {
    TestGame game;
    home(game);
    // Deeds are kept by day number, so those of another day count for nothing today.
    const auto now = [day = std::to_string(::currentDay())](int times) { return Json::object({{day, times}}); };
    game.account("deeds", Json::object({{"field", now(20)}, {"elite", now(3)}, {"snatch", now(5)}}));
    openTasks(game);
    const long long silver = player().silver(), gold = player().gold();
    game.tap("chest2").seconds(0.3);
    EXPECT_THROW(game.tap("okBtn"), Pilot::Failure) << "40 points are not enough for the second chest";
    game.tap("closeBtn").seconds(0.3);
    game.answer("mission", "dailyReward", "#once\n#refuse 100005").tap("chest1").tap("okBtn").seconds(0.5);
    EXPECT_EQ(player().silver(), silver);
    game.tap("chest1").tap("okBtn").seconds(1);
    EXPECT_TRUE(game.sees("恭喜获得"));
    EXPECT_EQ(player().silver(), silver + 5000);
    game.tap("confirmBtn").seconds(0.3).tap("chest1").seconds(0.3);
    EXPECT_FALSE(game.sees("okBtn")) << "the chest has been claimed";
    game.tap("closeBtn").seconds(0.3);

    game.tap("tab2").seconds(0.3);
    EXPECT_TRUE(game.sees("主角达到10级"));
    game.tap("takeBtn").seconds(1);
    EXPECT_EQ(player().gold(), gold + 20);
    EXPECT_EQ(player().gold(), game.account("gold").toLong());
    game.tap("confirmBtn").seconds(0.3);
    EXPECT_FALSE(game.sees("主角达到10级"));
    EXPECT_TRUE(game.reads("descriptionLabel", "主角达到20级")) << "the next goal replaces the claimed one";
}

TEST(TasksPopup, ChestsOfYesterdaySayWhyTheyStayClosed) {
    TestGame game;
    setRequestFeedback(std::make_unique<NetworkFeedback>([] {}));
    home(game);
    game.account("deeds", Json::object({{"field", Json::object({{std::to_string(::currentDay()), 20}})},
                                        {"elite", Json::object({{std::to_string(::currentDay()), 3}})}}));
    openTasks(game);
    // Emptying the deeds after the list was loaded imitates a day that has ended: the client still
    // counts 10 points and offers the chest, while the server finds none and refuses.
    game.account("deeds", Json::object({})).tap("chest1").tapAndWait("okBtn");
    EXPECT_TRUE(game.sees("积分不足"));
    EXPECT_EQ(playerTasks().todaysPoints(), 10);

    game.tap("chest1").seconds(0.5);
    EXPECT_TRUE(game.sees("okBtn"));
    postNotice(NoticeKey::offersChanged);
    game.seconds(0.5);
    EXPECT_FALSE(game.sees("okBtn")) << "the popup closes when new tasks begin at midnight";
}

TEST(TasksPopup, TheTaskBadgeDisappearsWithTheLastReward) {
    TestGame game;
    // This answer stays fixed, so loading the list again would put the badge back to 1; the 0 has
    // to come from the claim.
    game.answer("mission", "list", R"({"missions": [)" + mission(102, 2, 2) + "]}")
        .answer("mission", "reward", R"({"0": "", "acceptMissions": []})");
    home(game);
    openTasks(game);
    EXPECT_EQ(player().badgeCount(Badge::GrowthRoad), 1);
    game.tap("tab2").seconds(0.3).tap("takeBtn").seconds(0.5);
    EXPECT_EQ(player().badgeCount(Badge::GrowthRoad), 0);
}

TEST_F(TaskServers, ActionsCountOnceAndOnlyIfTheySucceed) {
    // Strong and rich enough that no case fails for want of power or money.
    scaleLineUpToPower(player, 999'999);
    player["gold"] = player["silver"] = 99'999'999;
    // para1 lists the fragments that 2001 is made of; one of each lets the compose case succeed.
    for (const Json& volume : table("data_item_item").find(2001)["para1"])
        player.addRewards(itemRecord(int(ItemKind::InnerBookFragment), volume.toInt(), 1));
    const Json wanderer = ask("snatch.sList", {{"id", 2101}})["1"][0];
    // Each hero with a place adds a comma and a pair of id and place; substr(1) below cuts off the
    // leading comma. Place 0 means not in the line-up.
    std::string squad;
    for (const Json& hero : player.itemsIn(BagKind::Hero))
        if (const int place = hero["pos"].toInt()) squad += fmt::format(",[{},{}]", hero["_id"].toString(), place);
    for (const char* screen : {"swordfight.enterSword", "detainDart.choiceDart"}) ask(screen);
    constexpr int asTold = -1;  // The number is in the reply, because lucky strokes save some steps.
    // The cases run in order on one player, but their values are worked out beforehand, so
    // arena.list is asked before the first case. An expected 0 marks a request that must not
    // count, such as the rank 9999 or card.lvUp with op 1.
    const struct {
        const char *deed, *request;
        std::vector<Json::Entry> values;
        int times = 1;
    } cases[] = {
        {"snatch", "snatch.snatch", {{"id", 2101}, {"data", wanderer}}},
        {"compose", "snatch.synth", {{"id", 2001}, {"t", 1}}},
        {"arena", "arena.dare", {{"rank", ask("arena.list")["2"].toInt() + 1}}},
        {"arena", "arena.dare", {{"rank", 9999}}, 0},
        {"tower", "swordfight.fight", {{"floor", 1}, {"fmt", "[" + squad.substr(1) + "]"}}},
        {"escort", "detainDart.start", {}},
        {"donate", "union.unionDonate", {{"donatetype", 1}}},
        {"field", "battle.pve", {{"id", 110102}, {"type", 1}}},
        {"field", "battle.pves", {{"id", 110102}, {"type", 1}, {"n", 2}}, 2},
        {"forge", "equip.lvUp", {{"id", "equip2"}, {"auto", 1}}, asTold},
        {"recruit", "shop.wine", {{"t", 3}, {"n", 10}}, 10},
        {"gather", "yuan.collect", {{"t", 3}}, 10},
        {"favour", "road.use", {{"cardId", 104}, {"multi", 1}}, 28},
        {"train", "card.lvUp", {{"cids", "hero12,hero13"}, {"op", 1}}, 0},
        {"train", "card.lvUp", {{"cids", "hero12,hero13"}, {"op", 2}}},
    };
    for (const auto& [deed, request, values, times] : cases) {
        // The difference is compared because several cases share a deed, such as field with 1 and
        // then 2.
        const long long before = player.todaysDeedCount(deed);
        const Json reply = ask(request, values);
        EXPECT_EQ(player.todaysDeedCount(deed) - before, times == asTold ? int(reply["1"].listSize()) : times)
            << request << ' ';
    }
    scaleLineUpToPower(player, 1);
    const long long before = player.todaysDeedCount("field");
    ask("battle.pve", {{"id", 130301}, {"type", 1}});
    EXPECT_EQ(player.todaysDeedCount("field"), before) << "a lost battle does not count";
}

TEST(TasksPopup, DailyTasksLinkOnlyToUnlockedScreens) {
    const TestGame game;
    int checked = 0;
    for (const Json& row : table("data_missiondefine_missiondefine").rows()) {
        const ScreenId screen{row["navigation"].toInt()};
        // Rows without points are not daily tasks, and rows without a screen have no link to
        // check.
        if (row["jifen"].toInt() == 0 || screen == ScreenId{}) continue;
        // The lowest level that satisfies both the task and the growth road; a higher one would
        // hide a link that unlocks too late.
        player().updateStats(
            {.level = std::max(row["level"].toInt(), unlockLevelIfSlotExists(Feature::GrowthRoad, 0))});
        EXPECT_TRUE(navigator().isUnlocked(screen, row["page"])) << row["description"] << " at " << player().level();
        ++checked;
    }
    // Guards against the filter above skipping so much that the test proves nothing.
    EXPECT_GE(checked, 15);
}
