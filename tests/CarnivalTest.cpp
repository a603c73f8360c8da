/*
 * Checks the carnivals from their pages down to the servers' task counts. Screen tests open the
 * popup through openCarnival(), mostly with replies built from info() and mission(), and then tap
 * through days and pages. A few tests load replies into a Carnival or read the tables without a
 * screen. The server tests move the machine's date from day to day, because tasks depend on when
 * an account came and what it did in that time. Replies have to be registered before
 * openCarnival(), which already sends requests.
 */
#include <map>
#include <set>

#include "data/Activities.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "game/Carnival/Carnival.h"
#include "game/Core/Navigator.h"
#include "standin/Payments.h"
#include "tests/PlainGame.h"
#include "tests/ServerTest.h"

using CarnivalServers = ServerTest;

namespace {

// The home screen has to be open before the popup. Waiting for answers twice leaves room for
// requests that follow from the first replies.
void openCarnival(TestGame& game, CarnivalKind kind = CarnivalKind::NewServer, PopupId way = PopupId::Carnival) {
    PlainGame::allBut(ScreenId::HomeScreen);
    game.open(ScreenId::HomeScreen).answered();
    navigator().open(way, int(kind));
    game.answered().answered().seconds(1);
}

// Builds a reply into which more is pasted as further JSON members. The countdowns are in
// milliseconds: 90061000 is 1 day, 1 hour, 1 minute and 1 second. Rewards can be claimed for
// longer than the carnival runs.
std::string info(int day, const std::string& more) {
    return fmt::format(R"({{"0": "", "rtnObj": {{"dayIndex": {}, "actTimeCountDown": 90061000,
        "acceptTimeCountDown": 190061000, "halfShopSurList": [4321], {}}}}})",
                       day, more);
}

// State 3 is shown as claimed and 2 as completed. With 1 the progress decides: 1001 with progress
// 1 offers its reward, while 1009 with 60 shows (60/100).
std::string mission(int id, int state, int progress) {
    return fmt::format(R"({{"missionDefineId": {}, "status": {}, "missionDetail": {}}})", id, state, progress);
}

}  // namespace

TEST(Carnival, CarnivalTasksShowTheirProgress) {
    TestGame game;
    const std::string day1 = R"("missionList": [)" + mission(1001, 1, 1) + "," + mission(1002, 3, 1) + "," +
                             mission(1003, 2, 25) + "," + mission(1004, 1, 1) + "," + mission(1009, 1, 60) +
                             R"(], "halfBuyStatus": {}, "loginAcceptStatus": [], "loginChoicAcceptStatus": [])";
    game.answer("revelry", "enterRevelry", info(1, day1)).answer("revelry", "missionList", info(1, day1));
    openCarnival(game);
    // The last digit is left out because the countdown goes on while the page opens.
    EXPECT_TRUE(game.sees("1天01:01:0"));
    EXPECT_TRUE(game.sees("rewardBtn")) << "The reward of the first day must be offered from the beginning.";
    EXPECT_TRUE(game.reads("progressLabel", "(60/100)"));
    EXPECT_TRUE(game.sees("去充值"));
    game.tap("战场副本").seconds(0.3);
    EXPECT_TRUE(game.sees("tag_has_get"));
    EXPECT_TRUE(game.reads("progressLabel", "(2/2)", "通关第2个战场")) << "Surplus progress must count as complete.";
    EXPECT_TRUE(game.sees("前往"));
    game.tap("装备强化").seconds(0.3);
    EXPECT_TRUE(game.sees("暂时没有奖励")) << "The reply lists no task of this page.";
    // dayIndex is 1 in these replies, so day 2 is still closed.
    game.tap("day2").seconds(0.3);
    EXPECT_TRUE(game.sees("活动尚未开启"));
}

TEST(Carnival, TheCarnivalShopOpensAtTodaysOffers) {
    TestGame game;
    openCarnival(game, CarnivalKind::Festival, PopupId::CarnivalShop);
    EXPECT_TRUE(game.sees("端午同乐") && game.sees("立即抢购"));
    game.tap("每日福利").seconds(0.3);
    EXPECT_FALSE(game.sees("立即抢购"));
}

// The reply for the badges may group its tasks in any way, and must remove nothing from the pages.
TEST(Carnival, RepliesForBadgesLeaveTheCarnivalPagesUnchanged) {
    const std::string day1 = R"("missionList": [)" + mission(1001, 1, 1) + "," + mission(1009, 1, 60) + "]";
    // An empty list, an empty object, and tasks grouped by other keys. None of them names 1009,
    // whose progress of 60 came with enterRevelry and has to stay.
    for (const std::string& marks :
         {std::string("[]"), std::string("{}"), R"({"7": {"2": [)" + mission(1003, 2, 5) + "]}}"}) {
        SCOPED_TRACE(marks);
        TestGame game;
        game.answer("revelry", "enterRevelry", info(1, day1));
        game.answer("revelry", "missionList", info(1, R"("missionList": )" + marks));
        openCarnival(game);
        EXPECT_TRUE(game.reads("progressLabel", "(60/100)"));
    }
}

TEST(Carnival, AClaimedCarnivalRewardIsPaidAndMarked) {
    TestGame game;
    openCarnival(game);
    const long long gold = player().gold();
    game.tap("day1").seconds(0.5).tap("rewardBtn").seconds(1);
    // The fallback of -1 tells a missing option from the 0 that is sent for a reward without a
    // choice.
    EXPECT_EQ(game.sent("revelry", "getaward")["option"].toInt(-1), 0);
    EXPECT_TRUE(game.sees("恭喜获得"));
    EXPECT_EQ(player().gold(), gold + 50);
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("tag_has_get"));
}

TEST(Carnival, SomeCarnivalRewardsAreChosenByThePlayer) {
    TestGame game;
    openCarnival(game);  // For an advanced player it opens at the last day.
    game.tap("rewardBtn", "赵云").seconds(0.5).tap("取消").seconds(0.3);
    // Confirming without a choice must neither send a request nor close the dialog, since the
    // choice is made in it next.
    game.tap("rewardBtn", "赵云").seconds(0.5).tap("confirmBtn").seconds(0.3);
    EXPECT_EQ(game.timesSent("revelry", "getaward"), 0) << "Nothing was chosen yet.";
    game.tap("一舞倾城").tap("confirmBtn").seconds(1);
    EXPECT_EQ(game.sent("revelry", "getaward")["option"].toInt(), 3);
    const Json heroes = game.account("bag8");
    // The new hero is expected at the end of the bag. The size is cast to a signed type before 1
    // is taken from it.
    EXPECT_EQ(heroes[std::ptrdiff_t(heroes.listSize()) - 1]["resId"].toInt(), 108) << "The player must get 貂蝉.";
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("tag_has_get"));
}

TEST(Carnival, HalfPriceOffersCanBeBoughtOnceADay) {
    TestGame game;
    game.account("gold", 1100);
    openCarnival(game);
    game.tap("day1").seconds(0.5).tap("半价抢购").seconds(0.5);
    EXPECT_TRUE(game.reads("nameLabel", "招贤令"));
    game.tap("buyBtn").seconds(0.5).tap("取消").seconds(0.3);
    EXPECT_EQ(game.timesSent("revelry", "halfBuy"), 0);
    game.tap("buyBtn").seconds(0.5).tap("确定").seconds(1);
    // 1100 gold less a price of 250. The player's own count and the account on the servers have to
    // agree.
    EXPECT_EQ(player().gold(), 850);
    EXPECT_EQ(game.account("gold").toLong(), 850);
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("已购买"));
    // A result of 1 means sold out, as opposed to 0 for a purchase. No gold may be taken then.
    game.answer("revelry", "halfBuy", R"({"0": "", "rtnObj": {"result": 1}})")
        .tap("day2")
        .seconds(0.5)
        .tap("半价抢购")
        .tap("buyBtn")
        .seconds(0.5)
        .tap("确定")
        .seconds(0.5);
    EXPECT_TRUE(game.sees("该商品已售罄"));
    EXPECT_EQ(player().gold(), 850);
}

TEST(Carnival, AfterTheCarnivalTheServersDecideWhatCanBeBoughtAndClaimed) {
    TestGame game;
    // Both countdowns are 0, so by the game's own clock nothing can be claimed or bought any more.
    // The badge must be off, but the buttons still have to send their requests.
    const std::string over = R"({"0": "", "rtnObj": {"dayIndex": 1, "actTimeCountDown": 0, "acceptTimeCountDown": 0,
        "halfShopSurList": [5], "halfBuyStatus": {}, "loginAcceptStatus": [], "missionList": [)" +
                             mission(1001, 1, 1) + "]}}";
    for (const char* action : {"enterRevelry", "getInfo", "missionList"}) game.answer("revelry", action, over);
    game.answer("revelry", "getaward",
                R"({"0": "", "rtnObj": {"probs": [{"id": 1, "t": 7, "n": 50}], "gold": 900, "silver": 1}})");
    game.answer("revelry", "halfBuy", R"({"0": "", "rtnObj": {"result": 0, "halfShopItemNum": 4, "gold": 800,
        "silver": 1, "getItem": {"id": 4007, "t": 7, "n": 1}}})");
    openCarnival(game);
    game.seconds(3);
    EXPECT_FALSE(player().hasOpenOffer(Badge::OpeningCarnival));
    EXPECT_FALSE(game.sees("未达成")) << "The task was completed.";
    game.tap("rewardBtn").seconds(0.5);
    // The gold in the reply is the new balance, which replaces the old one and is not added to it.
    EXPECT_EQ(player().gold(), 900);
    game.tap("confirmBtn").seconds(0.5).tap("半价抢购").seconds(0.5).tap("buyBtn").seconds(0.5).tap("确定").answered();
    EXPECT_EQ(game.timesSent("revelry", "halfBuy"), 1);
}

TEST(Carnival, HalfPriceOffersWithAnUnknownStockCanBeRequested) {
    TestGame game;
    game.account("gold", 1100);
    // An empty stock list means that the stock is unknown, not that it is 0, so the offer must
    // stay open.
    const std::string untold = R"({"0": "", "rtnObj": {"dayIndex": 1, "actTimeCountDown": 90061000,
        "acceptTimeCountDown": 190061000, "halfShopSurList": [], "missionList": [], "halfBuyStatus": {}}})";
    game.answer("revelry", "enterRevelry", untold).answer("revelry", "getInfo", untold);
    openCarnival(game);
    game.tap("半价抢购").seconds(0.5).tap("buyBtn").seconds(0.5).tap("确定").answered();
    EXPECT_EQ(game.timesSent("revelry", "halfBuy"), 1);
}

TEST(Carnival, UnfinishedTasksCloseAtTheEndOfTheCarnival) {
    TestGame game;
    const std::string tasks = R"("actTimeCountDown": 2000, "missionList": [)" + mission(1001, 1, 1) + "," +
                              mission(1009, 1, 60) +
                              R"(], "halfBuyStatus": {}, "loginAcceptStatus": [], "loginChoicAcceptStatus": [])";
    // The carnival ends after 2 seconds and claiming after 5. Between them the open task 1009 is
    // lost, while the reward of 1001 can still be taken.
    const std::string reply = R"({"0": "", "rtnObj": {"dayIndex": 9, "acceptTimeCountDown": 5000, )" + tasks + "}}";
    game.answer("revelry", "enterRevelry", reply).answer("revelry", "getInfo", reply);
    game.answer("revelry", "missionList", reply);
    openCarnival(game);
    game.tap("day1").seconds(0.2);
    EXPECT_TRUE(game.sees("去充值"));
    // 0.2 + 2.5 = 2.7 seconds since the tap are past the first end but not the second. The 3
    // seconds further down lead past 5.
    game.seconds(2.5);
    EXPECT_FALSE(game.sees("去充值"));
    EXPECT_TRUE(game.sees("未达成"));
    EXPECT_TRUE(player().hasOpenOffer(Badge::OpeningCarnival));
    game.seconds(3);
    EXPECT_FALSE(player().hasOpenOffer(Badge::OpeningCarnival));
    EXPECT_TRUE(game.sees("day1")) << "The open page must stay open.";
}

TEST(Carnival, SalesOfAFinishedCarnivalAreNotMarked) {
    const TestGame game;
    Carnival carnival(CarnivalKind::NewServer);
    EXPECT_FALSE(carnival.hasRewardOrSaleWaiting(1, false)) << "the servers have not told yet what was bought";
    // Even an empty reply counts as an answer: nothing has been bought, so the sale of day 1 is
    // waiting. The second argument, true for a finished carnival, turns it off again.
    carnival.loadAllDaysForBadges({});
    EXPECT_TRUE(carnival.hasRewardOrSaleWaiting(1, false));
    EXPECT_FALSE(carnival.hasRewardOrSaleWaiting(1, true));
}

TEST(Carnival, ALateReplyDoesNotChangeTheSelectedCarnivalDay) {
    TestGame game;
    game.account("gold", 5000);
    openCarnival(game);
    // The request for day 3 gets no reply. The 15 seconds on day 5 leave time for its late end,
    // and the purchase then shows which day is selected.
    game.tap("day1").seconds(1).answer("revelry", "missionList", "#lost").tap("day3").seconds(1);
    game.answer("revelry", "missionList", "").tap("day5").seconds(15).tap("半价抢购").seconds(0.5);
    game.tap("buyBtn").seconds(0.5).tap("确定").seconds(1);
    EXPECT_EQ(game.sent("revelry", "halfBuy")["dayIndex"].toInt(), 5);
}

TEST(Carnival, TheCarnivalPreviewShowsTheHeroesThatCanBeChosen) {
    const TestGame game;
    for (const CarnivalKind kind : {CarnivalKind::NewServer, CarnivalKind::MergedServers, CarnivalKind::Festival}) {
        SCOPED_TRACE(int(kind));
        int choices = 0;
        // The last day holds the choice of heroes. The counter of choices makes sure that the
        // checks inside the loop ran, and ran for one task.
        for (const Carnival::DayPage& page : Carnival(kind).pagesOfDay(Carnival::dayCount))
            for (const int id : page.taskIds) {
                const Json task = table("data_kaifurenwu_kaifurenwu").find(id);
                if (task["type"].toInt() != Carnival::LoginChoice) continue;
                // The task leads to its definition through achieve_id, and the preview row is the
                // kind plus 1. Both have to list the same heroes in the same order.
                const Json heroes = table("data_missiondefine_missiondefine").find(task["achieve_id"])["rewardIds"];
                EXPECT_EQ(heroes.toJson(), table("data_kaifushuoming_sheet1").find(int(kind) + 1)["card_id"].toJson());
                // The descriptions are matched to the heroes by their place, so a swapped pair
                // would offer one hero under the name of another.
                for (int i = 0; i < int(heroes.listSize()); ++i)
                    EXPECT_TRUE(
                        task["arr_description"][i].toString().starts_with(Item::hero(heroes[i].toInt(), 0).name()));
                ++choices;
            }
        EXPECT_EQ(choices, 1);
    }
}

TEST(Carnival, RechargeTasksOfPastDaysAreHidden) {
    TestGame game;
    openCarnival(game);
    EXPECT_TRUE(game.sees("今日累计充值100元"));
    // The popup opened at a later day, whose recharge task is still running. On day 6 just the
    // tasks that do not depend on that day's payments may remain.
    game.tapAndWait("day6");
    EXPECT_TRUE(game.sees("第六天登录"));
    EXPECT_FALSE(game.sees("今日累计充值100元"));
}

TEST(Carnival, RechargeTasksDisappearAtMidnight) {
    TestGame game({.startUnixSecondsOverride = 1'399'996'788});  // 23:59:48 in Shanghai
    openCarnival(game, CarnivalKind::Festival);
    EXPECT_TRUE(game.sees("今日累计充值100元"));
    // Midnight is 12 seconds after the start, so these 14 seconds cross it even if opening took no
    // time.
    game.seconds(14).answered().seconds(0.5);
    EXPECT_TRUE(game.sees("第二天登录"));
    EXPECT_FALSE(game.sees("今日累计充值100元"));
}

TEST(Carnival, CarnivalTasksThatAReplyNoLongerListsAreRemoved) {
    const TestGame game;
    Carnival carnival(CarnivalKind::NewServer);
    const auto told = [](const std::string& missions) {
        return Json::parse(fmt::format(R"({{"dayIndex": 1, "missionList": [{}]}})", missions));
    };
    // Adds up the gifts on the day's pages without the sale page. The callback does nothing
    // because no button is pressed.
    const auto count = [&] {
        std::size_t all = 0;
        for (const Carnival::DayPage& page : carnival.pagesOfDay(1))
            if (!page.isSalePage()) all += carnival.shownDayGifts(page, false, [](int) {}).size();
        return all;
    };
    carnival.loadDayAndSelectIt(told(mission(1001, 1, 1) + "," + mission(1009, 1, 60)));
    EXPECT_EQ(count(), 2u);
    // Here the tasks come as a list of lists, [[1001], []], where the first reply had a flat list.
    // Both forms have to be read, and 1009 has to go.
    carnival.loadDayAndSelectIt(told("[" + mission(1001, 1, 1) + "], []"));
    EXPECT_EQ(count(), 1u);
    // An empty list removes the last task too; it must not be taken for a reply without news.
    carnival.loadDayAndSelectIt(told(""));
    EXPECT_EQ(count(), 0u);
}

TEST(Carnival, CarnivalDaysOpenWhileTheirBadgesAreLoading) {
    TestGame game;
    openCarnival(game);
    // The replies for the badges take 5 seconds, but day 4 has to be open 2 seconds after the
    // first tap.
    game.answer("revelry", "missionList", "#delay 5").tap("day3").seconds(1).tap("day4").seconds(1);
    EXPECT_TRUE(game.sees("第四天登录"));
}

TEST_F(CarnivalServers, CarnivalTasksCountOnlyTheDaysOfAVisit) {
    Account& guest = players.account("guest");
    // Collects the completed tasks of one day. The reply has one list for each day, so day 7 is at
    // index 6.
    const auto tasks = [&](int day) {
        std::set<int> done;
        const Json list = askAs(guest, "revelry.missionList", {{"type", 0}})["rtnObj"]["missionList"];
        for (const Json& task : list[day - 1])
            if (task["status"].toInt() == 2) done.insert(task["missionDefineId"].toInt());
        return done;
    };
    constexpr int secondDay = 1010, seventhDay = 1055, allDays = 1056;
    // Visits on the given days, counted from the present date as day 1: day 7 is 6 * 86400 seconds
    // later. Dates just move forward, so the next account starts where the last one stopped.
    const auto come = [&](Account& who, std::initializer_list<int> days) {
        const double first = double(nowSeconds());
        for (const int day : days) {
            setMachineDate(first + (day - 1) * 86400);
            askAs(who, "usr.playerInfo");
            askAs(who, "revelry.missionList", {{"type", 0}});
        }
    };
    // With five days left out, the task of day 7 is done, but neither that of day 2 nor the one
    // for coming every day.
    come(guest, {1, 7});
    EXPECT_FALSE(tasks(2).contains(secondDay));
    EXPECT_TRUE(tasks(7).contains(seventhDay));
    EXPECT_FALSE(tasks(7).contains(allDays));
    Account& other = players.account("other");
    come(other, {1, 2, 3, 4, 5, 6, 7});
    const Json last = askAs(other, "revelry.missionList", {{"type", 0}})["rtnObj"]["missionList"][6];
    EXPECT_TRUE(std::ranges::any_of(last, [](const Json& task) {
        return task["missionDefineId"].toInt() == allDays && task["status"].toInt() == 2;
    }));

    // Unclaimed rewards wait in the reward centre.
    come(other, {1, 4});
    // This starts on the account's seventh day, so the second visit falls on its tenth, when the
    // carnival is over.
    int heroes = 0;
    // The comparison adds 1 for each hero found. Of the heroes to choose from, the player must get
    // exactly one.
    for (const Json& gift : other["setAside"])
        for (const Json& thing : gift["item"]) heroes += thing["type"].toInt() == int(ItemKind::Hero);
    EXPECT_EQ(heroes, 1);

    Account& third = players.account("third");
    // The account missed day 7 and comes back one day later.
    come(third, {1, 8});
    const Json told = askAs(third, "revelry.getInfo", {{"type", 0}, {"dayIndex", 7}})["rtnObj"];
    EXPECT_FALSE(std::ranges::any_of(told["missionList"], [](const Json& task) {
        return task["missionDefineId"].toInt() == seventhDay;
    })) << "gifts of a missed day must not be offered afterwards";
}

// Some tasks count what the player does during the carnival, others what he owns.
TEST_F(CarnivalServers, RepeatedCarnivalsCountWhatThePlayerOwnsAlready) {
    constexpr int threeFloors = 1067, threeHeroes = 1073, merged = 1;
    // Nine floors climbed before the carnival begins. They must not count for the task of three
    // floors.
    player.recordDeed("tower", 9);
    ask("usr.playerInfo");
    while (ask("revelry.enterRevelry", {{"type", merged}})["rtnObj"]["actTimeCountDown"].toLong() == 0) later(86400);
    // The loop above stops on a day on which the carnival runs. One more day makes sure that its
    // beginning is past.
    later(86400);
    // Maps task ids to their states. A task that is not listed reads as 0, which fits none of the
    // expected values.
    const auto states = [&] {
        std::map<int, int> told;
        for (const Json& day : ask("revelry.missionList", {{"type", merged}})["rtnObj"]["missionList"])
            for (const Json& task : day) told[task["missionDefineId"].toInt()] = task["status"].toInt();
        return told;
    };
    // The heroes are already owned and count at once, while the floors start again from zero.
    // Three new ones complete that task.
    EXPECT_EQ(states()[threeHeroes], 2);
    EXPECT_EQ(states()[threeFloors], 1);
    player.recordDeed("tower", 3);
    EXPECT_EQ(states()[threeFloors], 2);
}

TEST_F(CarnivalServers, CarnivalPaymentGoalsCanBeReachedWithinAWeek) {
    constexpr int manual = 1065, done = 2;
    Account& guest = players.account("guest");
    // The date also moves on after the seventh purchase, so the task is read on the eighth day.
    for (int day = 1; day <= 7; ++day, later(86400)) {
        askAs(guest, "usr.playerInfo");
        deliverPurchase(guest, "1_5");  // This is the daily limit.
    }
    // Stays 0 if the task is not in the list, so that a missing task fails too.
    int state = 0;
    for (const Json& task : askAs(guest, "revelry.missionList")["rtnObj"]["missionList"][6])
        if (task["missionDefineId"].toInt() == manual) state = task["status"].toInt();
    EXPECT_EQ(state, done);
}

TEST_F(CarnivalServers, NewcomersAreNotShownAFestivalThatHasAlreadyBegun) {
    // It is the second day of one carnival and two days after the end of another.
    constexpr double secondDay = 1'399'913'600;
    constexpr int merged = 13, festival = 16;
    setMachineDate(secondDay);
    askAs("xin", "usr.reg", {{"uac", "xin"}, {"name", "小满"}, {"rid", 1}});
    // Field 2 holds an entry for each activity, and a 1 at its front means that it is shown.
    const auto isShown = [&](int carnival) { return askAs("xin", "usr.playerInfo")["2"][carnival][0].toInt() == 1; };
    EXPECT_FALSE(isShown(merged));
    EXPECT_FALSE(isShown(festival)) << "The rewards of the first day would be missing.";
    // The same account sees the next festival, so the first one was hidden because of its date and
    // not for newcomers as such.
    setMachineDate(secondDay + 13 * 86400);
    EXPECT_TRUE(isShown(festival)) << "This is the first day of the next festival.";
}

TEST(Carnival, CarnivalTextsNameTheirGoals) {
    const TestGame game;
    for (const Json& row : table("data_missiondefine_missiondefine").rows()) {
        const std::string goal = row["prams"].toString(), text = row["description"].toString();
        // Descriptions without a digit name no number and pass. Rows with ids up to 1000 are not
        // looked at.
        const bool tells = row["id"].toInt() > 1000 && text.find_first_of("0123456789") != text.npos;
        // Cuts the goal out of its brackets: for [100] the bracket is found at 4, and substr(1, 3)
        // gives 100, which the text has to contain.
        EXPECT_TRUE(!tells || text.find(goal.substr(1, goal.find(']') - 1)) != text.npos) << text << ": " << goal;
    }
}
