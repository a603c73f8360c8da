#include <set>

#include "data/Activities.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "engine/Settings.h"
#include "game/Core/Navigator.h"
#include "game/Player/PlayerSettingsKey.h"
#include "game/Recharge/Pay.h"
#include "game/Recharge/RechargePopup.h"
#include "game/Shop/InnShop.h"
#include "game/Shop/RechargeMilestoneShopScene.h"
#include "net/ConnectionDetails.h"
#include "standin/Calendar.h"
#include "standin/Payments.h"
#include "start/SandboxShop.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using RechargeServers = ServerTest;

namespace {

// Puts the player on the home screen with the sandbox shop as platform. Server number and account
// are set by hand, because the tests go there without a login.
class RechargeTest : public testing::Test {
protected:
    RechargeTest() {
        game.open(ScreenId::HomeScreen).answered();
        setPlatform(std::make_unique<SandboxShop>());
        connectionDetails().gameServerId = 1;
        player().loginDetails.account = "yunzhong";
    }
    void openRechargePopup() {
        navigator().open(PopupId::Recharge);
        game.answered().seconds(0.5);
    }
    template <class P, class... A>
    void showPage(A&&... args) {
        // Shows a page alone in an empty scene. The page gets the size of the scene first and then
        // the given arguments.
        Scene& scene = game.show<Scene>();
        scene.makeChild<P>(scene.size(), std::forward<A>(args)...);
        game.answered().seconds(0.5);
    }

    TestGame game;
};

}  // namespace

TEST_F(RechargeTest, OnlySuccessfulPaymentsBringGold) {
    // The order of the cases matters: the first payment for this pack brings 30000 and the last
    // one 10000, and the cancelled and failed ones in between bring nothing.
    const struct {
        const char *button, *said;
        long long gold;
    } cases[] = {{"payBtn", "支付成功", 30000},
                 {"cancelBtn", "支付失败", 0},
                 {"failBtn", "支付失败", 0},
                 {"payBtn", "支付成功", 10000}};
    for (const auto& [button, said, gold] : cases) {
        SCOPED_TRACE(button);
        // The balance is read from the account on the servers, and the client's own figure is
        // compared with the same value below.
        const long long before = game.account("gold").toLong();
        openRechargePopup();
        game.tapAndWait("￥10").tap(button).pilot.waitUntilVisible(said, 60);
        game.answered().seconds(8).answered();
        EXPECT_EQ(game.account("gold").toLong() - before, gold);
        EXPECT_EQ(player().gold(), before + gold);
        // Only a successful payment leaves a message that must be confirmed before the popup can
        // be closed.
        if (gold) game.tap("confirmBtn").seconds(0.5);
        game.tap("closeBtn").seconds(0.5);
    }
}

TEST_F(RechargeTest, TheBonusForAFirstPurchaseIsAnnouncedOnce) {
    openRechargePopup();
    // Neither the cancelled nor the late payment may announce the bonus within its pause. The next
    // payment does, and the one after it for the same pack does not.
    const struct {
        const char* button;
        double pause;  // pause before the next purchase
        bool first;
    } cases[] = {{"cancelBtn", 3, false}, {"lateBtn", 6, false}, {"payBtn", 3, true}, {"payBtn", 3, false}};
    for (const auto& [button, pause, first] : cases) {
        SCOPED_TRACE(button);
        game.tapAndWait("￥10").tap(button);
        // The other buttons do not bring this message at once, so waiting for it would fail the
        // test.
        if (std::string_view(button) == "payBtn") game.pilot.waitUntilVisible("支付成功", 60);
        game.answered().seconds(pause).answered();
        // This must be checked before the loop below closes the messages, of which there may be
        // several.
        EXPECT_EQ(game.sees("首次购买此档"), first);
        while (game.sees("confirmBtn")) game.tap("confirmBtn").seconds(0.5);
    }
}

TEST_F(RechargeTest, RefusedShopPopupsDoNotStayOpenEmpty) {
    // Both popups need these replies for their contents. When they are refused, nothing may stay
    // on the screen.
    game.answer("iap", "main", "#refuse 5").answer("mall", "info", "#refuse 5");
    openRechargePopup();
    EXPECT_FALSE(game.sees("closeBtn"));
    navigator().open(PopupId::RechargeMilestoneShop);
    game.answered().seconds(0.5);
    EXPECT_FALSE(game.sees("payBtn"));
}

TEST_F(RechargeTest, LatePaymentsAreCreditedWhenTheyArrive) {
    const long long before = game.account("gold").toLong();
    openRechargePopup();
    game.tapAndWait("￥10").tap("lateBtn").answered().seconds(5).answered();
    // Five seconds after the order, neither a success nor a failure may be shown and the gold must
    // be unchanged.
    EXPECT_FALSE(game.sees("支付"));
    EXPECT_EQ(player().gold(), before);
    game.pilot.waitUntilVisible("支付成功", 60);
    game.answered();
    EXPECT_EQ(player().gold(), before + 30000);
}

TEST_F(RechargeTest, TheFirstRechargeGiftIsNotOfferedAfterALatePayment) {
    // Makes the account one that has not paid yet, as otherwise the gift would not be on offer.
    game.account("vip", 0).account("recharged", 0).account("packsPaid", Json()).open(ScreenId::HomeScreen).answered();
    openRechargePopup();
    EXPECT_TRUE(game.sees("首充礼包"));
    game.tapAndWait("￥10").tap("lateBtn");
    game.answered().seconds(0.5).tap("closeBtn").seconds(0.5);
    openRechargePopup();
    // The progress shows that the late payment has been counted, so from here on the gift must be
    // gone.
    game.pilot.waitUntilVisible("10/60", 90);
    game.answered();
    EXPECT_FALSE(game.sees("首充礼包"));
}

TEST_F(RechargeTest, PracticePaymentsAreLimitedPerDay) {
    openRechargePopup();
    // This pack alone exceeds the limit of 200 yuan, so the payment page must not open.
    game.tapAndWait("￥500");
    EXPECT_TRUE(game.sees("每日最多充值200元"));
    EXPECT_FALSE(game.sees("payBtn"));
}

TEST_F(RechargeTest, RechargingEnoughRaisesAndAnnouncesTheVipLevel) {
    openRechargePopup();
    EXPECT_TRUE(game.reads("needLabel", "再充值200元，升至VIP4"));
    // The 200 yuan are exactly what the label asked for, so reaching the limit must be enough to
    // rise.
    game.tapAndWait("￥200").tap("payBtn").pilot.waitUntilVisible("200,000元宝", 60);
    game.answered();
    game.tapAndWait("confirmBtn");
    EXPECT_TRUE(game.reads("titleLabel", "恭喜升至VIP4"));
    EXPECT_EQ(player().vipLevel(), 4);
}

TEST_F(RechargeTest, ALateVipLevelIsAnnouncedAndOpensTheMilestoneShop) {
    navigator().open(PopupId::RechargeMilestoneShop);
    // The recharge popup is opened from within the milestone shop, which is still there when the
    // late payment arrives.
    game.answered().seconds(0.5).tapAndWait("payBtn").tapAndWait("￥200").tap("lateBtn");
    game.answered().seconds(0.5).tap("closeBtn");
    game.pilot.waitUntilVisible("恭喜升至VIP4", 90);
    game.tapAndWait("恭喜升至VIP4");
    EXPECT_FALSE(game.sees("恭喜升至VIP4"));
    // The shop was not opened again, so its total must have been updated in place by the 200 yuan.
    EXPECT_TRUE(game.reads("chargeLabel", "500元"));
}

TEST_F(RechargeTest, AVipLevelGainedWhileAwayIsAnnounced) {
    // Pretends that the last level seen was one lower, as if the present one had been gained while
    // the game was closed.
    settings().set(playerSettingsKey("seenVip"), player().vipLevel() - 1);
    enableVipCelebrations();
    // The notice makes the client compare the levels, so the celebrations must be enabled before
    // it is posted.
    postNotice(NoticeKey::playerChanged);
    game.seconds(1);
    EXPECT_TRUE(game.sees(fmt::format("恭喜升至VIP{}", player().vipLevel())));
}

TEST_F(RechargeTest, ALatePaymentUnlocksTheRechargeGiftOfTheDay) {
    game.open(HubPageId::RechargeSignIn);
    game.tapAndWait("去充值").tapAndWait("￥10").tap("lateBtn");
    game.answered().seconds(0.5).tap("closeBtn");
    // The page stays open during the wait, so the button to take the gift must appear without
    // opening it again.
    game.pilot.waitUntilVisible("takeBtn", 90);
}

TEST_F(RechargeTest, OpenRechargePopupsUpdateWhenAPaymentArrives) {
    openRechargePopup();
    // The popup is closed while the payment is on its way. The one opened next begins with the old
    // total and must move from VIP4 to VIP5 by itself.
    game.tapAndWait("￥200").tapAndWait("lateBtn").tap("closeBtn").seconds(0.5);
    openRechargePopup();
    EXPECT_TRUE(game.sees("升至VIP4"));
    game.pilot.waitUntilVisible("升至VIP5", 90);
}

TEST_F(RechargeTest, AMonthCardThatArrivesLateIsNotOfferedAgain) {
    // Removes the month card, so that the page offers one.
    game.account("monthCardUntil", 0).open(ScreenId::HomeScreen).answered();
    game.open(HubPageId::MonthCard);
    game.tapAndWait("购买月卡").tapAndWait("lateBtn");
    // Leaving and returning builds the page again while the payment is under way. It must show no
    // days yet.
    game.open(HubPageId::VipDailyGifts).open(HubPageId::MonthCard);
    EXPECT_TRUE(game.reads("infoLabel", "剩余天数：0"));
    // The order must still block a second purchase after the payment page is gone and the page has
    // been rebuilt.
    game.seconds(6).tapAndWait("购买月卡");
    EXPECT_TRUE(game.sees("上一笔付款还没有完成"));
    EXPECT_FALSE(game.sees("payBtn")) << "a month card is being paid already";
    game.pilot.waitUntilVisible("剩余天数：3", 90);
    game.tap("购买月卡").seconds(0.2);
    EXPECT_TRUE(game.sees("月卡已生效")) << "an active month card cannot be bought again";
}

TEST_F(RechargeTest, EveryRechargePackIsShownInItsOrder) {
    // The packs come in the wrong order and with gaps between their numbers, and number 77 belongs
    // to no known pack. isCanBuy 0 stands for an active month card, and c_vipbtn 0 hides the VIP
    // button.
    game.answer("iap", "main", R"({"vipData": {"level": 15, "curExp": 200000, "curExpLimit": 200000}, "curGold": 5,
        "yueData": {"isCanBuy": 0}, "frist": 0, "extend": {"appstore": 1, "c_vipbtn": 0},
        "list": [{"index": 9, "type": 1, "cnt": 1, "coinnum": 5000}, {"index": 2, "type": 1, "cnt": 0, "coinnum": 30},
                 {"index": 77, "type": 1, "cnt": 0, "coinnum": 1}]})");
    openRechargePopup();
    const std::string screen = game.pilot.screenDescription();
    // The description names the texts in their order on the screen, so comparing the places found
    // compares the order of the packs.
    EXPECT_LT(screen.find("“￥30”"), screen.find("“￥5000”")) << "gaps in the order hide no packs";
    EXPECT_TRUE(game.sees("￥5000"));
    // The quotation marks belong to the search; without them, any price that begins with 1 would
    // match.
    EXPECT_EQ(screen.find("“￥1”"), screen.npos) << "unknown packs are not shown";
    EXPECT_FALSE(game.node("vipBtn").isVisible());
    EXPECT_TRUE(game.reads("needLabel", "已累计充值200000元"));
    game.tap("buyCardBtn").seconds(0.3);
    EXPECT_TRUE(game.sees("月卡已生效"));
    EXPECT_TRUE(player().serverSwitchOrDefault("qiandao")) << "server switches missing from the reply stay";
}

TEST_F(RechargeTest, RechargePacksWithAWrongPriceAreLeftOut) {
    std::string list;
    // All five entries claim to be the same pack, and only the last has its price. The entry added
    // below has no price at all, and the month card costs 0.
    for (const int price : {1, 0, -6, 30, 5000}) list += fmt::format(R"({{"index": 9, "coinnum": {}}},)", price);
    game.answer("iap", "main", R"({"yueData": {"isCanBuy": 1, "cost": 0}, "list": [)" + list + R"({"index": 9}]})");
    openRechargePopup();
    const std::string screen = game.pilot.screenDescription();
    // Searching from the front and from the back gives the same place only if the sign occurs once
    // or not at all. The next line rules out the latter.
    EXPECT_EQ(screen.find("￥"), screen.rfind("￥")) << "only the pack with its true price is shown";
    EXPECT_TRUE(game.reads("priceLabel", "￥5000"));
}

TEST_F(RechargeTest, ProductsWithoutAValidPriceAreNotOrdered) {
    Scope scope;
    // The purchase is started directly, without a popup, so the check must lie in the ordering
    // itself.
    buyWithRealMoney(scope, {.productId = "1_9", .priceYuan = -6, .goldAmount = 5000}, {});
    game.answered().seconds(0.5);
    EXPECT_TRUE(game.sees("没能下单"));
    EXPECT_FALSE(game.sees("payBtn"));
}

TEST_F(RechargeTest, ShopPricesRiseWithEachPurchaseOfTheDay) {
    game.account("gold", 1000).open(ScreenId::HomeScreen).answered();
    showPage<ShopPage>(innShopConfig());
    const std::string pill = Item::fromItemTable(4007).name();
    // The popup starts with one piece, so two taps make three.
    game.tap("buyBtn", pill).seconds(0.5).tap("plus1").tap("plus1");
    EXPECT_TRUE(game.reads("costLabel", " 90\n每多买一份，单价上涨10，最高100")) << "three pills cost 20, 30 and 40";
    game.tapAndWait("confirmBtn").tap("confirmBtn").seconds(0.5);
    EXPECT_EQ(player().gold(), 910);
    EXPECT_EQ(game.sent("shop", "buy")["coin"].toString(), "90");
    // The limit counts pieces and not purchases: 5 - 3 = 2.
    EXPECT_TRUE(game.reads("leftLabel", "今日剩余次数：2", pill)) << "VIP 3 may buy five a day, and three were bought";
    // Adding ten is cut down to the two pieces left. As the fourth and fifth of the day they cost
    // 50 and 60.
    game.tap("buyBtn", pill).seconds(0.5).tap("plus10").tapAndWait("confirmBtn").tap("confirmBtn").seconds(0.5);
    EXPECT_EQ(player().gold(), 910 - 50 - 60);
    // With all five bought, the tap must give this message instead of opening the purchase.
    game.tap("buyBtn", pill).seconds(0.5);
    EXPECT_TRUE(game.sees("今日购买次数已达上限"));
}

TEST_F(RechargeTest, VipPacksAreSoldOnceToPlayersOfTheirLevel) {
    // The gold is set on the servers and in the client alike, since the client checks it before it
    // asks for a purchase.
    game.account("gold", 88);
    player().updateMoney({.gold = 88});
    game.open(ScreenId::ShopScreen, 3).answered().seconds(0.5);
    game.tap("itemIcon", "VIP1及以上").seconds(0.5);
    EXPECT_TRUE(game.sees("数量：30000"));
    game.tap("closeBtn").seconds(0.5);
    game.drag({320, 300}, {320, 700}).seconds(1);
    game.tap("buyBtn", "VIP5").seconds(0.5).tap("confirmBtn").frames(5);
    // The level is checked before the gold: 88 would not pay for the VIP3 pack below either, yet
    // this message is about the level.
    EXPECT_TRUE(game.sees("VIP等级不足"));
    game.tap("cancelBtn").seconds(0.5).drag({320, 500}, {320, 900}).seconds(1);
    game.tap("buyBtn", "VIP3及以上").seconds(0.5).tap("confirmBtn").frames(5);
    EXPECT_TRUE(game.sees("元宝不足"));
    game.tap("cancelBtn").seconds(0.5);
    game.drag({320, 700}, {320, 300}).seconds(1);
    // A refused purchase must take no gold and leave the pack on sale, as the next one needs both.
    // The pack costs exactly the 88 gold that the player has.
    game.answer("iap", "vipLvGiftGet", "#refuse").tap("buyBtn", "VIP2及以上").seconds(0.5);
    game.tapAndWait("confirmBtn");
    game.answer("iap", "vipLvGiftGet", "").tap("buyBtn", "VIP2及以上").seconds(0.5).tapAndWait("confirmBtn");
    EXPECT_TRUE(game.sees("购买成功"));
    EXPECT_EQ(player().gold(), 0);
    // The pack can be bought once, so its button is gone and the tap throws.
    EXPECT_THROW(game.tap("buyBtn", "VIP2及以上"), Pilot::Failure);
}

TEST_F(RechargeTest, RechargingOpensTheMilestoneShop) {
    game.account("gold", 5000).open(ScreenId::HomeScreen).answered();
    navigator().open(PopupId::RechargeMilestoneShop);
    game.answered().seconds(0.5);
    // The total starts at 300 yuan, and the 200 paid below lift it to the 500 that this ware
    // needs.
    EXPECT_TRUE(game.reads("chargeLabel", "300元"));
    const std::string ware = Item::fromItemTable(4093).name();
    game.drag({320, 300}, {320, 560}).seconds(1);
    game.tap("buyBtn", ware).seconds(0.3);
    EXPECT_TRUE(game.sees("未达到购买条件"));
    game.tapAndWait("payBtn").tapAndWait("￥200").tap("payBtn");
    game.pilot.waitUntilVisible("成功购买", 60);
    game.answered().tapAndWait("confirmBtn").back().seconds(0.5).tapAndWait("closeBtn");
    EXPECT_TRUE(game.reads("chargeLabel", "500元"));
    game.tap("buyBtn", ware).seconds(0.5);
    EXPECT_TRUE(game.reads("noteLabel", "可获得：10"));
    // Read after the recharge, which has raised the gold itself; the difference below is then just
    // the price of 600.
    const long long gold = player().gold();
    game.tapAndWait("confirmBtn").tapAndWait("confirmBtn");
    EXPECT_EQ(game.sent("mall", "buy")["id"].toString(), "4093");
    EXPECT_EQ(player().gold(), gold - 600);
}

TEST_F(RechargeTest, BuyingSilverWithGoldUpdatesBothAtOnce) {
    // The offer sells 1000 silver, reward number 2, for 30 gold.
    game.answer("mall", "info", R"({"charge": 1, "list": [{"id": 5, "shopId": 9, "rewardIds": [2],
        "rewardNums": [1000], "price": 30, "num": 5, "coinType": 1, "status": 1, "description": ""}]})");
    // The reply carries no balances, so the client must work out both changes from the offer.
    game.answer("mall", "buy", R"({"0": ""})");
    game.account("gold", 5000).open(ScreenId::HomeScreen).answered();
    navigator().open(PopupId::RechargeMilestoneShop);
    game.answered().seconds(0.5);
    const long long gold = player().gold(), silver = player().silver();
    game.tap("buyBtn").seconds(0.5).tap("confirmBtn").answered();
    EXPECT_EQ(player().gold(), gold - 30);
    EXPECT_EQ(player().silver(), silver + 1000);
}

TEST_F(RechargeTest, MilestoneShopOffersWithTheSameShopIdAreToldApart) {
    // The two offers share everything but their id and their item, including the shopId.
    const auto pack = [](int id, int item) {
        return fmt::format(R"({{"id": {}, "shopId": 9, "rewardIds": [{}], "rewardNums": [1], "price": 30, "num": 5,
                               "coinType": 8, "status": 1, "description": ""}})",
                           id, item);
    };
    game.answer("mall", "info", fmt::format(R"({{"charge": 1, "list": [{}, {}]}})", pack(5, 4007), pack(6, 4008)));
    game.answer("mall", "buy", R"({"0": ""})");
    game.account("gold", 5000).open(ScreenId::HomeScreen).answered();
    navigator().open(PopupId::RechargeMilestoneShop);
    game.answered().seconds(0.5);
    game.tap("buyBtn", Item::fromItemTable(4008).name()).seconds(0.5).tapAndWait("confirmBtn");
    const Json sent = game.sent("mall", "buy");
    // The request names the item, 4008, and not the offer's own id of 6. The client must therefore
    // tell the offers apart by more than the shopId.
    EXPECT_EQ(sent["id"].toString() + " " + sent["shopType"].toString() + " " + sent["coinType"].toString(),
              "4008 9 8");
    EXPECT_EQ(sent["coin"].toString(), "30");
    game.tap("confirmBtn").seconds(0.5);
    // Only the offer that was bought may count down, from 5 to 4.
    EXPECT_TRUE(game.reads("leftLabel", "今日剩余次数：5", Item::fromItemTable(4007).name()));
    EXPECT_TRUE(game.reads("leftLabel", "今日剩余次数：4", Item::fromItemTable(4008).name()));
}

TEST_F(RechargeServers, PaymentsBringTheirGiftsAndRespectTheDailyLimit) {
    Account& newcomer = players.account("anna");
    // These are the types under which rewards are set aside for the player.
    constexpr int firstPayment = 11, vipLevel = 3;
    deliverPurchase(newcomer, "1_11");  // The month card counts like any other purchase.
    ASSERT_EQ(newcomer["setAside"].listSize(), 1u);
    EXPECT_EQ(newcomer["setAside"][0]["type"].toInt(), firstPayment);
    EXPECT_TRUE(hasEverPaid(newcomer)) << "the gift for the first payment is not offered again";
    deliverPurchase(newcomer, "1_2");
    EXPECT_EQ(newcomer["vip"].toInt(), 1);
    ASSERT_EQ(newcomer["setAside"].listSize(), 2u);
    // New rewards are put at the front, so the gift for the VIP level now comes before the one for
    // the first payment.
    EXPECT_EQ(newcomer["setAside"][0]["type"].toInt(), vipLevel);
    EXPECT_EQ(newcomer["setAside"][0]["otherData"][0].toInt(), 1) << "the gift belongs to the first VIP level";

    // Places an order for bert and returns its number, which is empty when the servers refuse.
    const auto ordered = [&](int pack) {
        const Json reply = ask("generateOrder.php", {{"account", "bert"}, {"payitem", pack}});
        return reply["rtnObj"]["orderId"].toString();
    };
    // The pack numbers, named after their price in yuan.
    constexpr int for10 = 1, for100 = 4, for200 = 5, for5000 = 9;
    EXPECT_EQ(ordered(for5000), "") << "the daily limit for practice payments is exceeded";
    const std::string open = ordered(for100);
    EXPECT_NE(open, "");
    // The 100 yuan still open and these 200 would make 300, above the limit of 200.
    EXPECT_EQ(ordered(for200), "") << "the open order counts towards the limit";
    // A failure reported by the shop frees the amount, so the next order for 200 goes through.
    ask("shopSays", {{"order", open}, {"outcome", "failed"}});
    const std::string left = ordered(for200);
    EXPECT_NE(left, "");
    // Here the client reports the end of the order; type 3 stands for a cancelled payment.
    ask("queryOrder", {{"token", left}, {"tokentype", 3}});
    EXPECT_NE(ordered(for200), "") << "a cancelled order no longer counts towards the limit";
    // The order placed just before is still open and fills the limit until these ten minutes have
    // passed.
    later(600);
    EXPECT_NE(ordered(for200), "") << "an order that was not paid in time no longer counts";
    later(86400);
    // A delivered payment of 200 yuan fills the limit of this day, so even 10 more are refused.
    deliverPurchase(players.account("bert"), "1_5");
    EXPECT_EQ(ordered(for10), "");
    later(86400);
    const std::string late = ordered(for10);
    EXPECT_NE(late, "");
    ask("shopSays", {{"order", late}, {"outcome", "late"}});
    later(60);
    // Read before the login, which is when the late payment should be credited.
    const long long gold = players.account("bert")["gold"].toLong();
    players.account("bert")["name"] = "贝特";
    askAs("bert", "usr.login");
    EXPECT_GT(players.account("bert")["gold"].toLong(), gold)
        << "the payment arrives although no client asked for the order";
}

// The shop reports the payment in the last seconds of the recharge gifts, and the player returns in another week.
TEST_F(RechargeServers, LatePaymentsCountForTheDayOfTheirOrder) {
    constexpr int forPayments = 12;
    // Jumps to ten seconds before the end of the recharge gifts. The difference is in
    // milliseconds, and later takes seconds.
    later(double(activitySeason(HubPageId::RechargeGifts).endsAtMs - nowMs()) / 1000 - 10);
    players.account("bert")["name"] = "贝特";
    askAs("bert", "usr.login");
    const Json order = ask("generateOrder.php", {{"account", "bert"}, {"payitem", 4}})["rtnObj"]["orderId"];
    ask("shopSays", {{"order", order}, {"outcome", "late"}});
    // The day must be noted before the clock moves on, since the payment is expected under the day
    // of its order.
    const long long day = currentDay();
    later(3 * 86400);
    askAs("bert", "usr.login");
    // Pack 4 costs 100 yuan, and the full amount must be booked on the earlier day although the
    // login comes three days later.
    EXPECT_EQ(players.account("bert").deedCount("pay", day, day), 100);
    std::set<std::string> why;
    // The first value in otherData tells what a reward is for. The set drops repetitions, so its
    // size counts different reasons and not rewards.
    for (const Json& reward : waitingRewards(players.account("bert"), forPayments))
        why.insert(reward["otherData"][0].toString());
    EXPECT_GT(why.size(), 1u) << "both the gift of the day and the recharge gifts are waiting";
}

TEST_F(RechargeServers, RechargeRewardsOfTheLastDayWaitForReturningPlayers) {
    constexpr int forPayments = 12;
    ask("usr.playerInfo");
    deliverPurchase(player, "1_5");
    // Long enough for the recharge gifts of that time to have ended before the player returns.
    later(45 * 86'400);
    // The first request after the absence; by then the rewards must be waiting, without any
    // further payment.
    ask("usr.playerInfo");
    EXPECT_GE(waitingRewards(player, forPayments).size(), 1u);
}
