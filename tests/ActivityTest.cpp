/*
 * Checks the activity hub from the player's side and the rules behind it from the servers' side.
 * The first kind of test starts a game, sets the account or a prepared answer, opens a page, then
 * taps buttons and reads the screen. The second kind sends requests directly and inspects the
 * replies and accounts. Values set with `game.account` belong to the server's account, while
 * `player()` holds what the client knows, so some tests must set both. Since many activities
 * depend on the date, several tests also move the clock.
 */
#include <ctime>
#include <set>

#include "data/Player.h"
#include "data/Tables.h"
#include "engine/ListView.h"
#include "engine/Text.h"
#include "game/Activity/HubPages.h"
#include "game/Activity/HubScene.h"
#include "game/Activity/SingleGiftPage.h"
#include "game/Core/Navigator.h"
#include "game/Core/RunningActivities.h"
#include "game/Gift/GiftPage.h"
#include "standin/Calendar.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"
#include "tests/Ways.h"

using enum ScreenId;
using enum HubPageId;
using ActivityServers = ServerTest;

namespace {

struct HubPage : Page {
    // The fixed name of the label lets tests ask which page is shown by comparing its text, such
    // as "page12".
    HubPage(Size size, const std::string& word) : Page(size) {
        Text& label = makeChild<Text>(word);
        label.setName("pageLabel");
        label.place({.parentAnchor = Point{0.5f, 0.5f}});
    }
};

// The hub, in which each page shows only its number.
struct HubGame : TestGame {
    // Prepares the status reply after the home screen has opened, so it serves the requests that
    // follow. Then it replaces the pages from 0 to `TimedRecharge`, so tests of navigation do not
    // depend on what real pages load. A test that needs a locked page must replace it again after
    // this constructor.
    explicit HubGame(const std::string& status) {
        open(HomeScreen).answer("activity", "status", status);
        for (int page = 0; page <= int(TimedRecharge); ++page)
            hubPages().addOrReplace(HubPageId(page), {.build = pageBuilder<HubPage>(fmt::format("page{}", page))});
    }
};

std::string tabs() {
    std::string all;
    // Each number is followed by a space, the last one too, so expected strings must end with a
    // space.
    for (const HubTab& tab : visibleHubTabs()) all += fmt::format("{} ", tab.serverActivityId);
    return all;
}

}  // namespace

TEST(Activities, HubTabsHaveAFixedOrder) {
    const struct {
        // The order of the keys in the status must not matter. The first two rows have the same
        // status: a player who never paid sees 1 but not 2, and a paying VIP sees 2 but not 1. In
        // the third row, 25 comes out of the nested group, while 26 and 16 are left out because
        // their value is 0.
        const char *status, *tabs;
        bool paid;
        int vip;
    } cases[] = {
        {R"({"err": "", "12": 1, "1": 1, "3": 1, "2": 1})", "1 12 3 ", false, 0},
        {R"({"err": "", "12": 1, "1": 1, "3": 1, "2": 1})", "12 3 2 ", true, 1},
        {R"({"err": "", "30": 1, "17": 1, "50": {"25": 1, "26": 0}, "16": 0})", "17 25 30 ", false, 0},
        {R"({"err": "", "4": 1, "23": 1, "6": 1, "20": 1})", "20 6 23 ", false, 0},
        {R"({"err": ""})", "", false, 0},
    };
    for (const auto& c : cases) {
        HubGame game(c.status);
        player().updateStats({.vipLevel = c.vip, .hasEverRecharged = c.paid});
        runningActivities().load(Json::parse(c.status));
        EXPECT_EQ(tabs(), c.tabs) << c.status;
    }
}

TEST(Activities, EveryActivityHasAHubPage) {
    const TestGame game;  // A missing page fails the test.
    // This unusual mix is deliberate: without a recharge the first recharge tab stays, and VIP
    // level 1 brings the VIP tab. An ordinary player would miss one of them, and the count below
    // would be wrong.
    player().updateStats({.vipLevel = 1, .hasEverRecharged = false});
    std::vector<Json::Entry> all;
    for (const Json& row : table("data_jingcaihuodong_jingcaihuodong").rows())
        all.emplace_back(row["huodong"].toString(), 1);
    runningActivities().load(Json::object(all));
    EXPECT_EQ(visibleHubTabs().size(), all.size() - 1) << "One activity is sold elsewhere.";
}

namespace {

template <class N>
void collect(Node& node, std::vector<N*>& found) {
    // A hidden node hides its whole branch, so the search stops here and does not report what
    // players cannot see.
    if (!node.isVisible()) return;
    if (N* const one = dynamic_cast<N*>(&node)) found.push_back(one);
    // The search goes on below a match, so nodes of the wanted type inside each other are all
    // found.
    for (const auto& child : node.children()) collect(*child, found);
}
template <class N>
std::vector<N*> seen() {
    std::vector<N*> found;
    collect<N>(*scenes().topScene(), found);
    return found;
}

class EachActivity : public testing::TestWithParam<HubPageId> {
protected:
    // Sets up an advanced player who has paid today, so that every activity that can has a reward waiting.
    static void prepare(TestGame& game, HubPageId activity) {
        game.rich().account("monthCardUntil", currentDay() + 5).account("fundBought", 1);
        std::vector<Json::Entry> deeds;
        std::set<std::string> names;
        // The set drops duplicates, so a deed that several tasks share is entered only once.
        for (const Json& task : table("data_missiondefine_missiondefine").rows()) names.insert(task["deed"].toString());
        // Each deed is counted 1000 times under today's number.
        for (const std::string& deed : names)
            deeds.emplace_back(deed, Json::object({{std::to_string(currentDay()), 1000}}));
        game.account("deeds", Json::object(deeds));
        // The first recharge page is only for players who have not paid, so the payment is taken
        // back for this activity.
        if (activity == FirstRecharge) game.account("vip", 0).account("recharged", 0);
    }

    // Includes free things that are not items: a rest, a game.
    static std::string belongings(TestGame& game) {
        // Joins the JSON of currencies, counters and bags into one string. Comparing two such
        // strings shows that something changed, but not what. The loop relies on the bag kinds
        // from `Equipment` to `ManualFragment` being numbered without gaps.
        std::string all;
        for (const char* key : {"gold", "silver", "restedAt", "today.guesses"}) all += game.account(key).toJson() + ' ';
        for (int bag = int(BagKind::Equipment); bag <= int(BagKind::ManualFragment); ++bag)
            all += game.account(fmt::format("bag{}", bag)).toJson();
        return all;
    }
};

}  // namespace

// Checks each new page: the game reports every picture, text and column that is missing.
TEST_P(EachActivity, ActivityHasATabAndAPageAndGivesItsReward) {
    const HubPageId activity = GetParam();
    constexpr double noon = 12 * 3600;  // The inn is open at noon, too.
    // Starts the game on a day when this activity runs: the test date, plus the days to wait, plus
    // 43,200 seconds to reach noon.
    TestGame game({.startUnixSecondsOverride = TestGame::date + daysUntil(activity) * 86400. + noon});
    ASSERT_TRUE(isActivityRunning(activity)) << "no open row of data_jingcaihuodong_jingcaihuodong has this number";
    prepare(game, activity);
    game.open(activity);
    // The cast to a reference throws if another scene is on top, which fails the test as well. The
    // number then shows whether the hub opened at the requested page or fell back to a different
    // one.
    ASSERT_EQ(dynamic_cast<HubScene&>(*scenes().topScene()).locationInScreen().toInt(), int(activity))
        << game.pilot.screenDescription();
    for (const ListView* list : seen<ListView>())
        EXPECT_GT(list->rowCount(), 0) << "This list is empty: " << list->name();
    const bool hasGifts = !seen<GiftPage>().empty() || !seen<SingleGiftPage>().empty();
    // Players take the gift for their first recharge in the reward centre.
    EXPECT_TRUE(!hasGifts || hasWaitingRule(activity) || activity == FirstRecharge)
        << "This activity has no `WaitingRule`, so nothing calls players to its gifts.";
    // Activities without a rule have had their page checked by now, and no reward is expected of
    // them.
    if (!hasWaitingRule(activity)) return;

    EXPECT_TRUE(player().hasRewardOnHubPage(int(activity)));
    const std::string before = belongings(game);
    // Activities name their reward buttons differently, so the first one on the screen is tapped.
    // The loop stops there because the tap may change the screen, and a second tap could take
    // something else.
    for (const char* way : {"rewardBtn", "takeBtn", "restBtn", "freeBtn", "oneBtn", "hand_btn_1", "第1天"})
        if (game.sees(way)) {
            game.tapAndWait(way);
            break;
        }
    // Some rewards need a second tap on a button that appears after the first.
    if (game.sees("getRewardBtn")) game.tapAndWait("getRewardBtn");
    EXPECT_TRUE(belongings(game) != before) << "Nothing was given: " << game.pilot.screenDescription();
}

INSTANTIATE_TEST_SUITE_P(OfTheHub, EachActivity, testing::ValuesIn([] {
                             std::vector<HubPageId> all;
                             // The payback page is registered under a different number from the
                             // one the servers use. The test asks for activities by the servers'
                             // number, so it is exchanged here. GoogleTest evaluates this list
                             // during its initialisation, after static objects of the program have
                             // been built, so pages registered by such objects are included.
                             for (const auto& [page, entry] : HubPageRegistrar::registeredPages())
                                 all.push_back(page == paybackPageId ? serverPaybackActivity : page);
                             return all;
                         }()),
                         [](const auto& one) { return fmt::format("activity{}", int(one.param)); });

TEST(Activities, LinksOpenTheirHubPageWhileTheHubIsOpen) {
    HubGame game(R"({"err": "", "12": 1, "3": 1, "5": 1, "14": 1, "16": 0})");
    player().updateStats({.level = 60, .hasEverRecharged = true});
    game.open(Inn);
    EXPECT_TRUE(game.reads("pageLabel", "page5"));
    // Kept to prove that a link switches the page within the open hub instead of putting a second
    // hub on top.
    const Scene* hub = scenes().topScene();
    navigator().goToScreen(ActivityHubScreen, int(MonthCard));
    game.answered();
    EXPECT_TRUE(game.reads("pageLabel", "page3"));
    EXPECT_EQ(scenes().topScene(), hub);
    navigator().goToScreen(ActivityHubScreen, int(TimedShop));
    game.answered();
    EXPECT_TRUE(game.sees("该活动当前未开放"));
    // A link to a closed activity only shows a notice and must leave the current page in place.
    EXPECT_TRUE(game.reads("pageLabel", "page3"));
    navigator().goToScreen(ActivityHubScreen, int(RockPaperScissors));
    game.answered();
    EXPECT_TRUE(game.reads("pageLabel", "page6")) << "The page must open although the status does not mention it.";
    game.tapAndWait("福利活动");
    EXPECT_TRUE(game.reads("pageLabel", "page12"));
}

TEST(Activities, TheMazeAndThePetDrawOpenAtAnyLevel) {
    for (const HubPageId page : {Maze, PetDraw}) {
        SCOPED_TRACE(int(page));
        TestGame game;
        // Activity 12 runs as well, so the hub has another page it could open, and reaching the
        // wanted one is not a matter of course. The doubled braces are how fmt writes single ones.
        game.account("level", 2).answer("activity", "status", fmt::format(R"({{"12": 1, "{}": 1}})", int(page)));
        game.open(page);
        ASSERT_EQ(navigator().currentScreenId(), ActivityHubScreen);
        EXPECT_EQ(dynamic_cast<HubScene&>(*scenes().topScene()).locationInScreen().toInt(), int(page));
    }
}

TEST(Activities, TheHubOpensAtAFreeReward) {
    const struct {
        // `calls` lists the activities with a reward waiting. With none, the hub opens at its
        // first tab, page 1. With 3 and 8 it opens at 3. With 11 and 8 at level 5 it opens at 8,
        // because 11 is still locked, while at level 60 page 11 can open.
        const char *calls, *shown;
        int level;
    } cases[] = {{"[]", "page1", 60}, {"[3, 8]", "page3", 60}, {"[11, 8]", "page8", 5}, {"[11]", "page11", 60}};
    for (const auto& [calls, shown, level] : cases) {
        SCOPED_TRACE(calls);
        HubGame game(R"({"err": "", "1": 1, "12": 1, "3": 1, "8": 1, "11": 1})");
        // The constructor has registered page 11 without a condition, so it is replaced here by
        // one that needs a feature.
        hubPages().addOrReplace(LimitedHero,
                                {.build = pageBuilder<HubPage>("page11"), .requiredFeature = Feature::LimitedHero});
        player().updateStats({.level = level, .hasEverRecharged = false});
        player().loadShortcutStatuses(Json::parse(fmt::format(R"({{"calls": {}}})", calls)));
        game.open(ActivityHubScreen).answered().seconds(0.5);
        EXPECT_TRUE(game.reads("pageLabel", shown)) << game.pilot.screenDescription();
    }
}

TEST(Activities, ARefusedFirstHubPageIsReplacedByAnother) {
    TestGame game;
    game.answer("mCard", "actPage", "#refuse 1").open(MonthCard);
    const Json shown = dynamic_cast<HubScene&>(*scenes().topScene()).locationInScreen();
    // Leaving the refused page is not enough: 0 would mean that the hub shows no activity at all.
    EXPECT_NE(shown.toInt(), 0);
    EXPECT_NE(shown.toInt(), int(MonthCard));
}

TEST(Activities, ALockedFirstHubPageIsReplacedByAnother) {
    HubGame game(R"({"err": "", "11": 1, "15": 1})");
    hubPages().addOrReplace(LimitedHero,
                            {.build = pageBuilder<HubPage>("page11"), .requiredFeature = Feature::LimitedHero});
    player().updateStats({.level = 5, .hasEverRecharged = true});
    game.open(ActivityHubScreen).answered().seconds(0.5);
    // A locked activity keeps its tab, and 11 even comes first. Only the choice of the opening
    // page passes over it.
    EXPECT_EQ(tabs(), "11 15 ");
    EXPECT_TRUE(game.reads("pageLabel", "page15"));
}

TEST(Activities, TheFirstRechargePageDisappearsAfterAPayment) {
    HubGame game(R"({"err": "", "12": 1, "1": 1, "2": 1})");
    player().updateStats({.vipLevel = 0, .hasEverRecharged = false});
    game.open(ActivityHubScreen).seconds(0.5);
    EXPECT_TRUE(game.reads("pageLabel", "page1"));
    EXPECT_TRUE(game.sees("首充豪礼"));
    player().updateStats({.hasEverRecharged = true});
    // The hub stays open during the payment, so it must notice the change by itself within a few
    // frames, drop the tab and move on to page 12.
    game.frames(3);
    EXPECT_TRUE(game.reads("pageLabel", "page12"));
    EXPECT_FALSE(game.sees("首充豪礼"));
    // The VIP tab depends on the VIP level and not on the payment, so it appears only after this
    // second update.
    player().updateStats({.vipLevel = 1});
    game.frames(3);
    EXPECT_TRUE(game.sees("vip福利"));
}

TEST(Activities, SomeActivitiesRunEveryDayAndAllWithinAFortnight) {
    std::set<int> met;
    for (int day = 0; day < 14; ++day) {
        setMachineDate(TestGame::date + day * 86400.);
        int timed = 0;
        for (int page = 1; page <= int(serverPaybackActivity); ++page) {
            // These numbers are left out on purpose, so they do not count towards the total of 24
            // below.
            if (page >= 24 && page <= 29) continue;
            if (!isActivityRunning(HubPageId(page))) continue;
            met.insert(page);
            const Season season = activitySeason(HubPageId(page));
            // Adds 1 for a season shorter than fourteen days. Activities that run all the time
            // have longer seasons, so they cannot make up the three that each day needs.
            timed += season.endsAtMs - season.beginsAtMs < 14 * 86'400'000ll;
            EXPECT_GT(remainingMsOf(HubPageId(page)), 0);
        }
        EXPECT_GE(timed, 3) << day;
    }
    // The date outlives the loop, so it is set back for later tests. The loop uses `EXPECT` and
    // not `ASSERT`, so a failed check does not skip this line.
    setMachineDate(0);
    EXPECT_EQ(met.size(), 24u) << "All activities must run but the VIP packs, which are sold elsewhere.";
}

TEST_F(ActivityServers, NewsAnnounceOnlyActivitiesThatAreOpenToThePlayer) {
    Account& account = players.account("");
    std::set<std::string> young, grown;
    for (int day = 0; day < 28; ++day) {
        setMachineDate(TestGame::date + day * 86400.);
        // Levels 9 and 19 share one set, so neither may see anything beyond the single expected
        // title. Titles that return on several days count once.
        for (const auto& [level, titles] : {std::pair(9, &young), {19, &young}, {33, &grown}}) {
            account["level"] = level;
            for (const Json& one : runningActivityNews(account)) titles->insert(one["title"].toString());
        }
    }
    EXPECT_EQ(young, std::set<std::string>{"切磋须知"});
    EXPECT_EQ(grown.size(), 5u);
}

TEST_F(ActivityServers, NewsOfTheLastLoginAreNotRepeated) {
    // Logs in and counts the news in the reply, so calling it a second time is itself another
    // login.
    const auto told = [&] { return ask("usr.login", {{"idx", 1}})["2"].listSize(); };
    EXPECT_GT(told(), 0u);
    later(3600);
    EXPECT_EQ(told(), 0u);
}

TEST(Activities, TheInnRestoresStaminaOnceAtNoonAndOnceInTheEvening) {
    const struct {
        // The opening hour belongs to the time of rest and the closing hour does not: 12 is open,
        // 13.9 is open and 14 is closed.
        double hour;
        bool open;
    } cases[] = {{11.9, false}, {12, true}, {13.9, true}, {14, false}, {18.5, true}, {20, false}};
    for (const auto& [hour, open] : cases) {
        SCOPED_TRACE(hour);
        LaunchOptions options;
        // `tm_mon` counts from 0 and `tm_year` from 1900, so these mean May 2014. With -1,
        // `mktime` finds out about daylight saving itself. The result is local midnight, to which
        // the hour is added.
        std::tm midnight{.tm_mday = 13, .tm_mon = 4, .tm_year = 114, .tm_isdst = -1};
        options.startUnixSecondsOverride = double(std::mktime(&midnight)) + hour * 3600;
        TestGame game(options);
        const int before = game.account("physVal").toInt();
        game.open(Inn);
        ASSERT_EQ(game.sees("小憩片刻"), open);
        if (!open) continue;
        game.tap("小憩片刻").answered().seconds(6);
        EXPECT_TRUE(game.sees("体力恢复50点"));
        // `before` came from the server's account, so this also shows that the client has learnt
        // of the 50 points.
        EXPECT_EQ(player().stamina().current, before + 50);
        EXPECT_FALSE(game.sees("小憩片刻"));
        // Leaving and coming back builds the page from the server's state, which shows that the
        // rest was recorded and the button was not merely hidden.
        game.open(HomeScreen).open(Inn);
        EXPECT_FALSE(game.sees("小憩片刻")) << "Only one rest per noon is allowed.";
    }
}

TEST(Activities, TheMonthCardGivesItsRewardOnceADay) {
    TestGame game;
    game.account("monthCardUntil", 0).open(MonthCard);
    game.tap("领取").seconds(0.2);
    EXPECT_TRUE(game.sees("尚未开通月卡"));
    // The client refuses by itself when there is no card, without asking the server.
    EXPECT_EQ(game.timesSent("mCard", "get"), 0);

    // The open page does not know about the changed account, so it is left and opened again.
    game.account("monthCardUntil", currentDay() + 5).open(HomeScreen).open(MonthCard);
    game.seconds(0.5).tap("购买月卡").seconds(0.2);
    EXPECT_TRUE(game.sees("月卡已生效"));
    game.answer("mCard", "get", R"({"getResult": 1, "rate": 2})").tap("takeBtn").seconds(1);
    // The quotation marks are part of the search, so a longer number such as 12万 would not match.
    EXPECT_NE(game.pilot.screenDescription().find("“2万”"), std::string::npos) << "The reward must be doubled.";
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_FALSE(game.sees("takeBtn"));
}

TEST(Activities, SignInRewardsAreGivenOnceAndDoubledForVips) {
    const struct {
        int vip, day;
        long long gold;
    } cases[] = {{2, 5, 100}, {3, 5, 200}, {9, 4, 0}};  // May 5 gives gold and has a VIP bonus, May 4 has none.
    for (const auto& [vip, day, gold] : cases) {
        SCOPED_TRACE(vip);
        TestGame game;
        game.account("vip", vip).account("daysPlayed", 5);  // Today is the sixth day.
        // The key numbers the months through: 2014 × 12 + 5 = 24173. Days 1 and 2 are marked as
        // taken, which leaves days 4 and 5 to be claimed.
        game.account(fmt::format("signTaken.{}", 2014 * 12 + 5), Json::array({1, 2}));
        game.open(MonthSignIn);
        // The account decides what the server gives, and this tells the client about the same VIP
        // level.
        player().updateStats({.vipLevel = vip});
        game.tap("第7天").seconds(0.5);
        EXPECT_TRUE(game.reads("dayLabel", "累计签到7天可以获得")) << "Day 7 is still to come.";
        EXPECT_FALSE(game.sees("getRewardBtn"));
        const std::string title = fmt::format("第{}天", day);
        game.tap("confirmBtn").seconds(0.5).tap(title).seconds(0.5);
        const long long before = game.account("gold").toLong();
        game.tap("getRewardBtn").seconds(1).tap("confirmBtn").seconds(0.5);
        EXPECT_EQ(game.timesSent("activity", "monthSignGet"), 1);
        // VIP level 2 gets the plain 100 and level 3 gets 200. Day 4 gives no gold, so the total
        // stays the same there.
        EXPECT_EQ(game.account("gold").toLong(), before + gold);
        EXPECT_EQ(player().gold(), game.account("gold").toLong());
        game.tap(title).seconds(0.5);
        EXPECT_FALSE(game.sees("累计签到")) << "The reward was already taken.";
    }
}

TEST(Activities, TheLevelFundPaysBackByLevels) {
    TestGame game;
    // The fund costs 5000, as the later fall from 6000 to 1000 shows, so 4999 is one short. The
    // player has not recharged either, which matters once there is enough gold.
    game.account("vip", 0).account("recharged", 0).account("gold", 4999).account("level", 40);
    game.open(LevelInvestment);
    EXPECT_THROW(game.tap("rewardBtn"), Pilot::Failure) << "Nothing can be taken before the fund is bought.";
    game.tap("buyBtn").seconds(0.5).tap("确定").seconds(0.5);
    EXPECT_TRUE(game.sees("元宝不足"));
    EXPECT_EQ(game.timesSent("activity", "investPlanBuy"), 0);

    game.account("gold", 6000);
    // The client checks its own amount before it sends anything, so it must hear of the 6000 as
    // well. Otherwise the server's refusal would never be reached.
    player().updateMoney({.gold = 6000});
    game.tap("buyBtn").seconds(0.5).tap("确定").seconds(0.5);
    EXPECT_TRUE(game.sees("累计充值10元开启"));
    // The same notice is expected again, so the wait gives the earlier one time to go. The
    // prepared reply refuses with a code instead of a text, and "#once" limits it to a single
    // request.
    game.seconds(4)
        .answer("activity", "investPlanBuy", "#once\n{\"err\": \"\", \"errCode\": 1}")
        .tap("buyBtn")
        .seconds(0.5);
    game.tap("确定").seconds(0.5);
    EXPECT_TRUE(game.sees("累计充值10元开启"));
    // This reply has no error but its result is 0, which must not be taken for a purchase.
    game.answer("activity", "investPlanBuy",
                "#once\n"
                R"({"result": 0})")
        .tap("buyBtn")
        .seconds(0.5);
    game.tap("确定").seconds(0.5);
    EXPECT_FALSE(game.sees("投资成功")) << "Nothing was bought.";
    // The prepared replies are used up and the recharge condition is met, so this purchase goes
    // through: 6000 - 5000 = 1000.
    game.account("recharged", 10).tap("buyBtn").seconds(0.5).tap("确定").seconds(1);
    EXPECT_TRUE(game.sees("投资成功"));
    EXPECT_EQ(player().gold(), 1000);
    game.tap("rewardBtn").seconds(1).tap("confirmBtn").seconds(0.5);
    // The first payment is 2000. The request names level 25 although the player is at level 40, so
    // the rewards are claimed step by step.
    EXPECT_EQ(player().gold(), 3000);
    EXPECT_EQ(game.sent("activity", "investPlanGet")["lv"].toInt(), 25);
}

// Tests the servers' rules with a new player.
TEST_F(ActivityServers, ActivitiesAreMarkedUntilTheirFreeRewardIsTaken) {
    Account& me = players.account("novice");
    askAs(me, "usr.playerInfo");
    me["vip"] = 1;
    me["monthCardUntil"] = currentDay() + 5;
    // Records a payment for today, which the sign-in gift for recharging depends on. The VIP level
    // and the month card above serve other rows in the same way.
    me.recordDeed("pay", 6);
    const struct {
        HubPageId page;
        const char* take;
        std::vector<Json::Entry> values;
    } cases[] = {{VipDailyGifts, "iap.getVipDayGift", {}},
                 {MonthCard, "mCard.get", {}},
                 {RechargeSignIn, "activity.getDeluxeSignReward", {}},
                 {LoginGifts, "activity.happyGet", {{"day", 1}}},
                 {MonthSignIn, "activity.monthSignGet", {{"month", 5}, {"day", 1}}}};
    for (const auto& [page, take, values] : cases) {
        // The mark is checked on both sides of the request: before it, to show that the reward was
        // there, and after it, to show that taking the reward clears the mark.
        EXPECT_TRUE(isSomethingWaiting(me, page)) << take;
        askAs(me, take, values);
        EXPECT_FALSE(isSomethingWaiting(me, page)) << take;
    }
    EXPECT_FALSE(isSomethingWaiting(me, PointsShop)) << "Shops must not be marked, since nothing there is free.";
}

TEST(Activities, HomeScreenShortcutsForRewardsHaveAWaitingRule) {
    for (const HomeShortcut& one : homeShortcuts) {
        // Only shortcuts that lead to a hub page and appear while an event waits need a rule, and
        // all others pass the check.
        const bool waits = one.hubPageId != HubPageId{} && one.shownWhile == HomeShortcut::EventWaiting;
        EXPECT_TRUE(!waits || hasWaitingRule(one.hubPageId))
            << one.statusKey << " has no `WaitingRule`, so its shortcut would never appear";
    }
}

TEST(Activities, RechargingUnlocksTheGiftOfTheDay) {
    TestGame game;
    game.open(RechargeSignIn);
    EXPECT_TRUE(game.sees("去充值"));
    EXPECT_FALSE(game.sees("takeBtn"));
    // The prepared information keeps saying that the gift is ready, even after it is taken. So the
    // page must switch to its hint because of the reward's reply and cannot rely on asking again.
    game.answer("activity", "getDeluxeSignInfo", R"({"0": "", "rtnObj": {"state": 2, "level": 99}})")
        .answer("activity", "getDeluxeSignReward", R"({"0": "", "rtnObj": [{"t": 7, "id": 1, "n": 7}]})")
        .open(HomeScreen)
        .open(RechargeSignIn);
    game.tapAndWait("takeBtn").tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.reads("hintLabel", "今日已领取，明日再来"));
    EXPECT_FALSE(game.sees("takeBtn"));
}

TEST(Activities, ALostGiftReplyIsLookedUpAndARefusedGiftCanBeRetried) {
    const struct {
        HubPageId page;
        const char *module, *take;
    } cases[] = {{MonthCard, "mCard", "get"}, {VipDailyGifts, "iap", "getVipDayGift"}};
    for (const auto& [page, module, take] : cases) {
        SCOPED_TRACE(take);
        TestGame game;
        game.account("monthCardUntil", currentDay() + 5).open(page);
        // A refusal gives nothing, so the button must stay for another try.
        game.answer(module, take, "#refuse 1407").tap("takeBtn").seconds(1);
        EXPECT_TRUE(game.sees("takeBtn"));
        // The lost reply leaves the client unsure, so it has to find out what happened. The wait
        // of up to 30 seconds leaves time for that.
        game.answer(module, take, "#lost").tap("takeBtn").pilot.waitUntilVisible("takenSprite", 30);
        EXPECT_FALSE(game.sees("takeBtn")) << "The gift was given although its reply was lost.";
    }
}

TEST_F(ActivityServers, TheMonthlySignInCountsTheDaysPlayed) {
    players.account("anna")["name"] = "安娜";
    // The clock moves on after each request, so the loop covers three days and ends on the fourth.
    // The status request that follows counts as well, which gives 4.
    for (int day = 0; day < 3; ++day, later(86400)) askAs("anna", "usr.playerInfo");
    EXPECT_EQ(askAs("anna", "activity.monthSignStatus")["dayCnt"].toInt(), 4);

    // Unclaimed days are paid once the month is over.
    constexpr int ofDays = 14;
    const auto days = ask("activity.monthSignStatus")["dayCnt"].toInt();
    // The two counts must differ here, or the check below could not tell whether the payment
    // follows the days played or the recorded logins.
    ASSERT_GT(days, player.deedCount("login"));
    later(20 * 86400);
    // Sent after the jump in time, so that the server handles a request in the new month before
    // its account is inspected.
    ask("gift.cList");
    // One matching entry is enough and ends the test. If the loop runs out, the failure prints
    // everything that was set aside.
    for (const Json& one : player["setAside"])
        if (one["type"].toInt() == ofDays && one["item"].listSize() == std::size_t(days)) return;
    ADD_FAILURE() << player["setAside"].toJson();
}

// Newcomers get news from their second day on. Level 60 opens the rare activities, too.
TEST_F(ActivityServers, NewsLinkOnlyToRunningActivities) {
    constexpr double date = 1'400'000'000;
    // The beginning of a link in the text of the news. The number of the activity follows it
    // directly, and `atoi` reads it up to the first character that is not a digit.
    constexpr std::string_view way = "<@23-";
    setMachineDate(date);
    askAs("xin", "usr.reg", {{"uac", "xin"}, {"name", "小满"}, {"rid", 1}});
    EXPECT_EQ(askAs("xin", "usr.login")["2"].listSize(), 0u);
    players.account("xin")["level"] = 60;
    int ways = 0;
    for (int day = 1; day <= 14; ++day) {
        SCOPED_TRACE(day);
        setMachineDate(date + day * 86400.);
        for (const Json& news : askAs("xin", "usr.login")["2"]) {
            const std::string text = news["content"].toString();
            const std::size_t from = text.find(way);
            // News without a link are allowed. Links are counted, so the test cannot pass merely
            // because no news had one.
            if (from == text.npos) continue;
            ++ways;
            EXPECT_TRUE(isActivityRunning(HubPageId(std::atoi(text.c_str() + from + way.size())))) << text;
        }
    }
    EXPECT_GE(ways, 4) << "Each activity must be announced when it begins.";
}
