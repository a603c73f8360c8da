/*
 * Checks the shops for points, limited offers, group buying and the black market of the wheel:
 * what a purchase costs, when it is held back or refused, and how the pages show the remaining
 * amounts and their end. MarketGame starts the game on a day when the tested shops run and gives
 * the tests three steps: enter the page, choose an offer, confirm. Accounts and replies are
 * prepared before the step that loads them. Many tests compare the purse of the client with the
 * account on the server, or count requests to tell which side decided.
 */
#include "data/Activities.h"
#include "data/Player.h"
#include "data/Price.h"
#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Text.h"
#include "tests/TestGame.h"
#include "ui/ActivityCountdown.h"

using enum ScreenId;
using enum HubPageId;

namespace {

constexpr double whenAllRun = TestGame::date + 4 * 86400;

// Construction fixes the date and remembers the page but does not open it, so a test can still set
// up the account, tables and replies before it calls enter.
struct MarketGame : TestGame {
    explicit MarketGame(HubPageId page) : TestGame({.startUnixSecondsOverride = whenAllRun}), page_(page) {}
    MarketGame& enter() {
        open(page_);
        return *this;
    }
    MarketGame& choose(const std::string& ware = {}) {
        tap("buyBtn", ware).seconds(0.5);
        return *this;
    }
    // Waits for the answer as well. Tests also call it once more after a purchase, before they
    // read the labels of the page.
    MarketGame& confirm() {
        tapAndWait("confirmBtn");
        return *this;
    }

private:
    const HubPageId page_;
};

}  // namespace

TEST(Market, MarketPurchasesAreChargedOnceByClientAndServers) {
    const struct {
        HubPageId page;
        const char *ware, *money, *action;
        Currency currency;
        long long price;
        // The first two shops count purchases upwards, 2 of 30, while group buying counts down
        // what is left.
        const char* left;
    } cases[] = {{PointsShop, "文鸯将魂", "credits", "integralExchange", Currency::Points, 20, "今日已兑换2/30次"},
                 {TimedShop, "聚魂玉匣", "gold", "exchangeLimitGoods", Currency::Gold, 3000, "今日已购买2/30次"},
                 {GroupBuying, "体力丹", "gold", "buyGroupBuyingItem", Currency::Gold, 70, "今日剩余次数：1"}};
    for (const auto& c : cases) {
        MarketGame game(c.page);
        // Money for two pieces and 5 over. At a price of 20 that is 45: three would cost 60 and
        // must not be requested, two cost 40 and leave 5.
        game.account(c.money, c.price * 2 + 5);
        game.enter().choose().tap("plus1").tap("plus1");
        game.confirm();
        EXPECT_EQ(game.timesSent("activity", c.action), 0) << "three cost more than the player has";
        game.tap("minus1");
        game.confirm();
        // Client and server keep separate balances. Checking both finds a purchase that one side
        // charges twice or not at all.
        EXPECT_EQ(purse()[c.currency], 5) << c.action;
        EXPECT_EQ(game.account(c.money).toInt(), 5) << c.action;
        game.confirm();
        EXPECT_TRUE(game.reads("leftLabel", c.left, c.ware)) << c.action;
    }
}

TEST(Market, OutdatedShopsSellNothingAndReload) {
    for (const auto& [page, list, buy] : {std::tuple{PointsShop, "integralShop", "integralExchange"},
                                          {TimedShop, "enterLimitShop", "exchangeLimitGoods"}}) {
        MarketGame game(page);
        // The reply isOtherDay 0 means that the offers on the page are out of date. Nothing is
        // bought, and the client must fetch the list again.
        game.account("credits", 100).account("gold", 9000).answer("activity", buy, R"({"isOtherDay": 0})");
        game.enter();
        // Counted after entering, so that the comparison below shows exactly one reload caused by
        // the failed purchase, not the first loading.
        const int asked = game.timesSent("activity", list);
        game.choose().confirm();
        EXPECT_TRUE(game.sees(page == PointsShop ? "货品已更新" : "零点刷新")) << list;
        EXPECT_EQ(game.timesSent("activity", list), asked + 1);
        // The client must not take the price off before it knows that the purchase went through:
        // the starting 100 points or 9000 gold stay.
        EXPECT_EQ(purse()[page == PointsShop ? Currency::Points : Currency::Gold], page == PointsShop ? 100 : 9000);
    }
}

TEST(Market, ExpiredShopsSellNothing) {
    MarketGame game(TimedShop);
    game.account("gold", 9000);
    game.enter().choose();
    // The clock jumps 30 days while the purchase dialog is already open, so the offer ends between
    // choosing and confirming.
    theClock().addElapsedTime(0, 30 * 86400);
    game.confirm();
    EXPECT_EQ(game.timesSent("activity", "exchangeLimitGoods"), 1)
        << "the client leaves it to the servers whether the shop is open";
    EXPECT_EQ(game.account("gold").toLong(), 9000);
}

TEST(Market, ExpiredShopsReportTheirEndOnce) {
    for (const auto& [page, list, buy] : {std::tuple{PointsShop, "integralShop", "integralExchange"},
                                          {TimedShop, "enterLimitShop", "exchangeLimitGoods"}}) {
        SCOPED_TRACE(list);
        MarketGame game(page);
        // Scripts the shop's list with the given time to its end, in milliseconds. The two shops
        // need different offer ids, 101 and 1, to have something to buy.
        const auto left = [&](int milliseconds) {
            game.answer("activity", list,
                        fmt::format(R"({{"toolsList": [{{"id": {}, "canBuyNum": 3, "leftNum": 9}}],
                "point": 100, "sDate": 0, "eDate": 0, "countDown": {}}})",
                                    page == PointsShop ? 101 : 1, milliseconds));
        };
        left(60'000);
        game.account("gold", 9000).answer("activity", buy, "#refuse 1500801");
        game.enter().choose();
        // Set after the offer was chosen: the list loaded when the purchase is refused then says
        // that no time is left.
        left(0);
        game.confirm().seconds(1.2);
        const std::string screen = game.pilot.screenDescription(), over = "活动结束";
        // Asserted first, because find and rfind would also agree if the text were missing
        // altogether. Equal positions then mean that it appears just once.
        ASSERT_TRUE(game.sees(over));
        EXPECT_EQ(screen.find(over), screen.rfind(over))
            << "only the label of the page repeats the message: " << screen;
    }
}

TEST(Market, TheEndOfAnActivityIsReportedEvenIfItsPageIsRefreshedThen) {
    TestGame game;
    Text& label = game.show<Scene>().makeChild<Text>("");
    ActivityCountdown countdown;
    // The countdown runs for 60 seconds and the clock jumps by 61 with no frame in between. The
    // two renewals with no time left thus arrive before the end could be reported, and must not
    // swallow the report.
    countdown.showCountdownAndReportEnd(label, TimePoint::in(60));
    theClock().addElapsedTime(0, 61);
    for (int renewals = 0; renewals < 2; ++renewals) countdown.showCountdownAndReportEnd(label, TimePoint::in(0));
    game.seconds(1.2);
    const std::string screen = game.pilot.screenDescription(), over = "活动结束";
    // Different positions mean that the text appears at least twice. A missing text would give
    // equal results and fail as well.
    EXPECT_NE(screen.find(over), screen.rfind(over))
        << "both the label and a message say that the activity has ended: " << screen;
}

TEST(Market, GroupBuyingReportsWhyAPurchaseIsImpossible) {
    // Builds a reply with an empty first group and one offer in the second. The arguments are
    // whether buying is open, how many purchases are left and which VIP level the offer needs.
    const auto goods = [](int open, int left, int vip) {
        return fmt::format(R"({{"0": "", "rtnObj": {{"paystatus": {}, "startTime": "a", "endTime": "b",
            "activityGropBuyMap": {{"1": [], "2": [{{"id": 7, "itemId": 4007, "type": 7, "num": 5,
            "showHalo": 0, "lastNum": {}, "vip": {}, "price": 90, "salPrice": 60}}]}}}}}})",
                           open, left, vip);
    };
    // The first three cases are stopped by the client, so no request may go out. The last needs no
    // VIP level, passes the client's checks and gets its message from the scripted answer to the
    // purchase.
    const struct {
        int open, left, vip;
        const char* told;
        int sent;
    } cases[] = {{0, 3, 9, "团购尚未开放", 0},
                 {1, 0, 9, "购买次数已用完", 0},
                 {1, 3, 9, "VIP等级不足，无法参与团购", 0},
                 {1, 3, 0, "VIP等级不足，无法参与团购", 1}};
    for (const auto& c : cases) {
        MarketGame game(GroupBuying);
        game.account("gold", 500).answer("activity", "getGroupBuyingItemInfo", goods(c.open, c.left, c.vip));
        game.answer("activity", "buyGroupBuyingItem", R"({"0": "", "rtnObj": [0, 2, "7", 1, 3700004]})");
        game.enter();
        EXPECT_TRUE(game.sees("空空如也")) << "the first group has no offers";
        game.tapAndWait("btn_supper");
        game.choose();
        if (c.sent) game.confirm();
        EXPECT_TRUE(game.sees(c.told)) << c.told;
        EXPECT_EQ(game.timesSent("activity", "buyGroupBuyingItem"), c.sent);
        // The offer lies in the second group, so a request must carry groupType 2. Without a
        // request the value reads as 0, and the product covers both cases.
        EXPECT_EQ(game.sent("activity", "buyGroupBuyingItem")["groupType"].toInt(), c.sent * 2);
        EXPECT_EQ(player().gold(), 500);
    }
}

// One reply contains all groups and stays valid until something is bought.
TEST(Market, GroupBuyingTabsOpenWithoutRequestsAndSurviveResizing) {
    MarketGame game(GroupBuying);
    game.account("gold", 5000).account("vip", 3);
    game.enter();
    const int asked = game.timesSent("activity", "getGroupBuyingItemInfo");
    // Two frames are enough because the offers of this tab came with the first reply. The
    // unchanged count below confirms that nothing was asked.
    game.tap("btn_vip").frames(2);
    EXPECT_TRUE(game.sees("赵云将魂"));
    EXPECT_TRUE(game.reads("gateLabel", "需要达到VIP1", "赵云将魂"))
        << "the required VIP level shows even to players who have it";
    EXPECT_EQ(game.timesSent("activity", "getGroupBuyingItemInfo"), asked);
    game.choose().confirm();
    game.confirm();
    // The purchase made the kept reply outdated. Leaving the tab and coming back must show the new
    // remaining number, 0, instead of the old one.
    game.tap("btn_common").answered().tapAndWait("btn_vip");
    EXPECT_TRUE(game.reads("leftLabel", "今日剩余次数：0", "赵云将魂"));
    game.choose();
    EXPECT_TRUE(game.sees("购买次数已用完"));

    // The new window size must not throw the player back to the first tab: the offer looked for is
    // on the VIP tab.
    app().resizeWindow(640, 1386);
    game.seconds(1).answered().seconds(0.5);
    EXPECT_TRUE(game.sees("赵云将魂"));
}

TEST(Market, ItemsSoldOutForTheSeasonStayListed) {
    MarketGame game(PointsShop);
    // The replaced table knows offer 101 but not 102, and has to be written before the page is
    // entered.
    files().writeToDataFolder(
        "updateres/tables/data_xianshishangdian_xianshishangdian.jsonl",
        R"({"id": 101, "itemid": 4007, "type": 7, "num": 1, "price": 20, "discount": 0, "sum1": 50, )"
        R"("vip": 5, "sale": 1, "arr_sum2": [1, 1, 1, 1, 1, 4]})");
    game.answer("activity", "integralShop", R"({"point": 100, "sDate": 0, "eDate": 0, "toolsList": [
        {"id": 101, "canBuyNum": 1, "leftNum": 9, "hasNum": 0, "num1": 1},
        {"id": 102, "canBuyNum": 1, "leftNum": 9, "hasNum": 0, "num1": 1}]})");
    game.answer("activity", "integralExchange", R"({"isOtherDay": 1, "checkBagList": []})");
    game.enter().choose().confirm();
    game.confirm();
    // One purchase was left of the season's limit of 4, so buying it gives 4/4. The stock falls
    // from the 9 of the reply to 8 of the 50 in the table.
    EXPECT_TRUE(game.reads("leftLabel", "活动期间已兑换4/4次"));
    EXPECT_TRUE(game.reads("stockLabel", "全服活动期间限量 8/50"));
    // Two things are checked at once: the sold out offer 101 stays listed without a button, and
    // 102 adds none.
    EXPECT_THROW(game.tap("buyBtn"), Pilot::Failure) << "the unknown offer 102 has no button";
}

TEST(Market, TheBlackMarketClosesWhenItIsRefused) {
    MarketGame game(PalaceWheel);
    game.answer("activity", "blackShopEnter", "#refuse 1500801");
    // The refusal must close the popup and leave the wheel's page with its button, so that the
    // player is not stuck in an empty market.
    game.enter().tapAndWait("marketBtn");
    EXPECT_GT(game.timesSent("activity", "blackShopEnter"), 0);
    EXPECT_FALSE(game.sees("closeBtn"));
    EXPECT_TRUE(game.sees("marketBtn"));
}

TEST(Market, TheBlackMarketShowsItsNextGoodsWhenTheyAreDue) {
    const auto goods = [](int item) {
        // lastFlushTime is the time until the next goods, in milliseconds, so the client should
        // ask again after 3 seconds.
        return fmt::format(R"({{"rtnObj": {{"jifen": 5, "lastFlushTime": 3000, "blackShopList": [{{"id": 3,
            "itemId": {}, "type": 7, "num": 5, "price": 100}}]}}}})",
                           item);
    };
    MarketGame game(PalaceWheel);
    game.answer("activity", "blackShopEnter", goods(4007));
    game.enter().tapAndWait("marketBtn");
    game.answer("activity", "blackShopEnter", goods(4008));
    EXPECT_TRUE(game.reads("nameLabel", "体力丹"));
    // Long enough for the first renewal after about 3 seconds and too short for a second one after
    // about 6, hence exactly two requests.
    game.seconds(5).answered().seconds(0.5);
    EXPECT_TRUE(game.reads("nameLabel", "耐力丹"));
    EXPECT_EQ(game.timesSent("activity", "blackShopEnter"), 2);
}

TEST(Market, BlackMarketPurchasesCostWheelPoints) {
    const auto goods = [](int points, int left, int bought) {
        return fmt::format(
            R"({{"rtnObj": {{"jifen": {}, "blackShopList": [{{"id": 3, "itemId": 4007, "type": 7, "num": 5,
            "price": 100, "serverLast": {}, "serverLimit": 50, "selfBuy": {}, "selfLimit": 5}}]}}}})",
            points, left, bought);
    };
    // Each of the first three cases misses one condition: 99 points for a price of 100, no stock
    // left on the server, and 5 of 5 purchases used up. With 250 points the purchase dialog opens.
    const struct {
        int points, left, bought;
        const char* told;
    } cases[] = {
        {99, 10, 0, "积分不足"}, {900, 0, 0, "兑换次数已用完"}, {900, 9, 5, "兑换次数已用完"}, {250, 10, 0, nullptr}};
    for (const auto& c : cases) {
        MarketGame game(PalaceWheel);
        game.answer("activity", "blackShopEnter", goods(c.points, c.left, c.bought));
        // Matches the purchase of two at 100 each: 50 of 250 points remain, the stock falls from
        // 10 to 8, and 2 purchases are used.
        game.answer("activity", "buyBlackShopGoods", "[0, 50, 0, 8, 2]");
        game.enter();
        game.tapAndWait("marketBtn");
        game.choose();
        EXPECT_EQ(game.sees("stepper"), !c.told);
        if (c.told) {
            EXPECT_TRUE(game.sees(c.told));
            continue;
        }
        // Asks for ten more, but 250 points pay for two, as a third would need 300. The count
        // label then shows 10, because each purchase contains 5 pieces.
        game.tap("plus10");
        game.confirm();
        EXPECT_EQ(game.sent("activity", "buyBlackShopGoods")["num"].toInt(), 2)
            << "the count is limited to what the points can pay";
        EXPECT_TRUE(game.reads("countLabel", "数量：10"));
        game.confirm();
        EXPECT_TRUE(game.reads("leftLabel", "本批已兑换2/5次"));
        EXPECT_TRUE(game.reads("stockLabel", "全服本批限量 8/50"));
        game.tap("closeBtn").seconds(0.5);
        EXPECT_TRUE(game.reads("scoreLabel", "50")) << "the wheel shows the remaining points";
    }
}
