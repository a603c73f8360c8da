#include <cmath>
#include <set>

#include "data/Player.h"
#include "engine/Text.h"
#include "game/Core/ActStatus.h"
#include "game/Activity/ActivityPages.h"
#include "game/Activity/ActivityScene.h"
#include "game/Core/Navigator.h"
#include "standin/Account.h"
#include "standin/Calendar.h"
#include "tests/TestGame.h"

using enum GAME_STATE;
using enum nbActivityShowType;

namespace {

struct HubPage : Page {
    HubPage(Size size, const std::string& word) : Page(size) { make<Text>(word).place({.from = Point{0.5f, 0.5f}}); }
};

// The hub with a page of its own for each of these.
struct HubGame : TestGame {
    explicit HubGame(const std::string& status) {
        open(STATE_MAIN_MENU).answer("activity", "status", status);
        for (int page = 0; page <= int(xianShiChongZhi); ++page)
            activityPages().add(nbActivityShowType(page), {.build = makePage<HubPage>(fmt::format("page{}", page))});
    }
};

std::string tabs() {
    std::string all;
    for (const ActivityTab& tab : activityTabs()) all += fmt::format("{} ", tab.number);
    return all;
}

}  // namespace

TEST(Activities, TheirTabsStandInOneOrderWhateverTheServerSays) {
    const struct {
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
        player().set({.vip = c.vip, .hasPaid = c.paid});
        actStatus().load(Value::parse(c.status));
        EXPECT_EQ(tabs(), c.tabs) << c.status;
    }
}

TEST(Activities, LinksLeadToTheirPageAlsoWhileTheHubIsOpen) {
    HubGame game(R"({"err": "", "12": 1, "3": 1, "5": 1, "14": 1, "16": 0})");
    player().set({.level = 60, .hasPaid = true});
    game.open(STATE_JINGCAI_HUODONG, int(KeZhan)).seconds(0.5);
    EXPECT_TRUE(game.sees("page5"));
    const Scene* hub = stage().scene();
    navigator().changeState(STATE_JINGCAI_HUODONG, int(MonthCard));
    game.frames(2);
    EXPECT_TRUE(game.sees("page3"));
    EXPECT_EQ(stage().scene(), hub);
    navigator().changeState(STATE_JINGCAI_HUODONG, int(xianshiShop));
    game.frames(2);
    EXPECT_TRUE(game.sees("活动尚未开启"));
    EXPECT_TRUE(game.sees("page3"));
    game.tap("福利活动").seconds(0.5);
    EXPECT_TRUE(game.sees("page12"));
}

TEST(Activities, APageThatAsksForMoneyGoesOnceItWasPaid) {
    HubGame game(R"({"err": "", "12": 1, "1": 1, "2": 1})");
    player().set({.vip = 0, .hasPaid = false});
    game.open(STATE_JINGCAI_HUODONG).seconds(0.5);
    EXPECT_TRUE(game.sees("page1"));
    player().set({.vip = 1, .hasPaid = true});
    game.frames(3);
    EXPECT_TRUE(game.sees("page12"));
    EXPECT_FALSE(game.sees("首充豪礼"));
    EXPECT_TRUE(game.sees("vip福利"));
}

TEST(Activities, SomeRunOnAnyDayAndAllWithinAFortnight) {
    std::set<int> met;
    for (int day = 0; day < 14; ++day) {
        setClock(TestGame::date + day * 86400.);
        int timed = 0;
        for (int page = 1; page <= int(everybodysPayback); ++page) {
            if (page >= 24 && page <= 29) continue;
            if (!runs(nbActivityShowType(page))) continue;
            met.insert(page);
            const Season season = seasonOf(nbActivityShowType(page));
            timed += season.to - season.from < 14 * 86'400'000ll;
            EXPECT_GT(leftOf(nbActivityShowType(page)), 0);
        }
        EXPECT_GE(timed, 3) << day;
    }
    setClock(0);
    for (int page = 1; page <= int(everybodysPayback); ++page) {
        if (page == int(VipLibao) || (page >= 24 && page <= 29)) continue;
        EXPECT_TRUE(met.contains(page)) << page;
    }
}

TEST(Activities, TheInnGivesRoomAtNoonAndInTheEveningOnceEach) {
    const struct {
        double hour;
        bool open;
    } cases[] = {{11.9, false}, {12, true}, {13.9, true}, {14, false}, {18.5, true}, {20, false}};
    for (const auto& [hour, open] : cases) {
        SCOPED_TRACE(hour);
        Options options;
        options.now = std::floor(TestGame::date / 86400) * 86400 + hour * 3600;
        TestGame game(options);
        const int before = game.account("physVal").toInt();
        game.open(STATE_JINGCAI_HUODONG, int(KeZhan)).seconds(0.5);
        ASSERT_EQ(game.sees("小憩片刻"), open);
        if (!open) continue;
        game.tap("小憩片刻").seconds(6);
        EXPECT_TRUE(game.sees("体力恢复50点"));
        EXPECT_EQ(player().stamina().now, before + 50);
        EXPECT_FALSE(game.sees("小憩片刻"));
        game.open(STATE_MAIN_MENU).open(STATE_JINGCAI_HUODONG, int(KeZhan)).seconds(0.5);
        EXPECT_FALSE(game.sees("小憩片刻")) << "once a noon";
    }
}
