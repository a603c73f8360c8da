/*
 * Plays the timed exchange and the mystery shop through their screens, with scripted replies to
 * the requests exch and shenmi. A test sets replies, opens the one activity, taps buttons by node
 * name and compares what is shown, what the player's data hold and how often a request was sent. A
 * reply must be set before the opening or tap that asks for it, and may be replaced midway to let
 * the servers change their mind. Requests without a script are carried out on the test's own
 * account.
 */
#include "data/Activities.h"
#include "data/Player.h"
#include "data/Price.h"
#include "net/Refetch.h"
#include "tests/TestGame.h"

using enum HubPageId;
using enum ScreenId;

namespace {

constexpr double week = 7 * 86400;  // The exchange begins a week after the date of the tests.

// Returns one offer that takes these items and gives pills.
std::string offer(const std::string& takes, int left = 2,
                  const std::string& gives = R"({"id": 4007, "type": 7, "num": 3})", int id = 5) {
    // The items are pasted between the brackets as they stand, so one string can hold several,
    // divided by commas. exchNum is what is left, not what was done: 2 left of 3 is shown as 1/3.
    return fmt::format(R"({{"id": {}, "type": 1, "tagName": "以物易物", "totalNum": 3, "exchNum": {}, "isRefresh": 0,
        "refGold": 0, "refFreeNum": 0, "exchExp": {{"exchItem": [{}], "exchRst": [{}]}}}})",
                       id, left, takes, gives);
}
std::string offers(const std::string& offer, long long left = 86'400'000) {
    return fmt::format(R"({{"list": [{}], "start": 0, "end": {}, "now": 0}})", offer, left);
}

// num is what the offer takes and had what the servers count in the bag; the screen shows them as
// had/num.
constexpr const char* iron = R"({"id": 201, "type": 12, "num": 2, "had": 9})";

}  // namespace

// An offer can take any kind of item, and may have changed since it was shown.
TEST(Exchange, ExchangedItemsOutdateTheirLists) {
    TestGame game({.startUnixSecondsOverride = TestGame::date + week});
    const struct {
        int id;  // The id of the offer on the servers.
        const char* brings;
        std::vector<ItemKind> takes;
    } cases[] = {{2, "西凉重铠", {ItemKind::Equipment, ItemKind::EquipmentFragment}},
                 {3, "张飞将魂", {ItemKind::Hero, ItemKind::Soul, ItemKind::Gift}},
                 {4, "灵玉", {ItemKind::Pet, ItemKind::PetFragment, ItemKind::Material}},
                 {5, "长青真气", {ItemKind::Spirit}},
                 {6, "内功真解", {ItemKind::Book, ItemKind::InnerBookFragment, ItemKind::TalentManualFragment}}};
    for (const auto& [id, brings, takes] : cases) {
        // Only the list is scripted here. The exchange itself is carried out by the id, so what
        // arrives, such as 西凉重铠 for id 2, differs from the iron and pills on the screen.
        game.answer("exch", "list", offers(offer(iron, 2, R"({"id": 4007, "type": 7, "num": 3})", id)));
        // One game runs through all the cases, so each goes home first to make the activity open
        // anew with the list just scripted.
        game.open(HomeScreen);
        game.openOnlyActivity(TimedExchange);
        bool known = false;
        // The lists must be fresh before the exchange. Otherwise one left outdated by an earlier
        // case would pass the check below although this exchange had not touched it.
        refetch(*scenes().topScene(), outdatedListRequests(takes), [&] { known = true; });
        game.answered();
        ASSERT_TRUE(known);
        game.tapAndWait("exchangeBtn");
        EXPECT_TRUE(game.sees(brings)) << brings;
        for (const ItemKind kind : takes)
            for (const Freshness* list : player().freshnessOfBagWith(kind))
                EXPECT_TRUE(list->isOutdated()) << brings << int(kind);
        game.tap("confirmBtn").seconds(0.3);
    }
    EXPECT_EQ(game.account("petSoul").toInt(), 55);
}

TEST(Exchange, ExchangesWithMissingItemsAreNotSent) {
    // Needs for the same item add up: twice 2 makes 4, which a stock of 2 does not cover, though
    // the first entry alone would pass. For item 1 of type 7, which is gold, the player's own 100
    // count and had is ignored: 100 goes although had is 0, and 101 does not although had is 500.
    const struct {
        const char* takes;
        int left;
        bool goes;
    } cases[] = {
        {R"({"id": 201, "type": 12, "num": 2, "had": 2})", 1, true},
        {R"({"id": 201, "type": 12, "num": 2, "had": 2}, {"id": 201, "type": 12, "num": 2, "had": 1})", 1, false},
        {R"({"id": 3001, "type": 6, "num": 1, "had": 0})", 1, false},
        {R"({"id": 5, "type": 7, "num": 100, "had": 99})", 1, false},
        {R"({"id": 1, "type": 7, "num": 100, "had": 0})", 1, true},
        {R"({"id": 1, "type": 7, "num": 101, "had": 500})", 1, false},
        {R"({"id": 201, "type": 12, "num": 2, "had": 2})", 0, false}};
    for (const auto& [takes, left, goes] : cases) {
        TestGame game;
        // The refusal keeps an exchange that is sent from changing anything, as only the sending
        // is of interest.
        game.account("gold", 100).answer("exch", "list", offers(offer(takes, left))).answer("exch", "exch", "#refuse");
        game.openOnlyActivity(TimedExchange);
        if (left > 0) {
            game.tap("exchangeBtn").answered().frames(2);
            EXPECT_EQ(game.sees("材料不足"), !goes) << takes;
        } else {
            // With nothing left there is no button to tap, and the pilot throws.
            EXPECT_THROW(game.tap("exchangeBtn"), Pilot::Failure);
        }
        EXPECT_EQ(game.timesSent("exch", "exch"), int(goes)) << takes;
    }
}

TEST(Exchange, ExchangingATrainedPetNeedsAConfirmation) {
    TestGame game({.startUnixSecondsOverride = TestGame::date + week});
    // The only pet is of the kind that the offer takes. Its level of 45 is what the question must
    // show before it is given away.
    game.account("bag12", Json::parse(R"([{"_id": "a", "resId": 10004, "level": 45, "star": 3}])"));
    game.answer("exch", "list",
                offers(offer(R"({"id": 10004, "type": 14, "num": 1, "had": 1})", 2,
                             R"({"id": 4007, "type": 7, "num": 3})", 4)));
    game.openOnlyActivity(TimedExchange).tapAndWait("exchangeBtn");
    EXPECT_TRUE(game.sees("LV.45"));
    game.tap("取消").seconds(0.5);
    EXPECT_EQ(game.timesSent("exch", "exch"), 0);
    // Cancelling must leave the button usable, so the same offer is tried a second time.
    game.tap("exchangeBtn").seconds(0.5);
    game.tap("确定").answered();
    EXPECT_EQ(game.account("bag12").listSize(), 0u);
}

TEST(Exchange, TheExchangeShowsOffersAndRewardsAsTheServersStateThem) {
    TestGame game;
    game.answer("exch", "list", offers(offer(iron)));
    // The refusal and the changed list are set only after the first offer has loaded. The tap then
    // meets the refusal, and the list asked for afterwards brings item 202, with 7 held and 4
    // needed.
    game.openOnlyActivity(TimedExchange).answer("exch", "exch", "#refuse 2400003");
    game.answer("exch", "list", offers(offer(R"({"id": 202, "type": 12, "num": 4, "had": 7})")));
    game.tapAndWait("exchangeBtn");
    EXPECT_TRUE(game.reads("take10Count", "7/4")) << "After a refusal the changed offer must be shown.";

    // The reply decides what was received.
    game.answer("exch", "exch",
                fmt::format(R"({{"exchNum": 1, "exchExp": {{"exchItem": [{}], "exchRst": [
                    {{"id": 4008, "type": 7, "num": 6}}, {{"id": 2, "type": 7, "num": 5000}}]}}}})",
                            iron));
    const long long silver = player().silver();
    game.tap("exchangeBtn").frames(1).answered().seconds(0.5);
    EXPECT_TRUE(game.sees("恭喜获得"));
    EXPECT_TRUE(game.sees("耐力丹"));
    // The quotation marks make this match a whole text, not a longer number that contains 5000.
    EXPECT_NE(game.pilot.screenDescription().find("“5000”"), std::string::npos);
    EXPECT_EQ(game.sent("exch", "exch")["exchId"].toInt(), 5);
    EXPECT_EQ(player().silver(), silver) << "The servers gave no silver, and their amount was requested.";
}

TEST(Exchange, AnExchangeWithALostReplyIsLookedUp) {
    TestGame game({.startUnixSecondsOverride = TestGame::date + week});
    // The exchange is carried out but its reply never arrives. The screen has to ask again to
    // learn that one of five exchanges is done and the silver is paid.
    game.answer("exch", "exch", "#lost");
    game.openOnlyActivity(TimedExchange);
    const long long silver = player().silver();
    game.tapAndWait("exchangeBtn");
    game.answered().seconds(0.5);
    // The third argument ties the label to the offer with that text.
    EXPECT_TRUE(game.reads("timesLabel", "已兑换1/5次", "军粮换丹药"));
    EXPECT_TRUE(game.reads("take00Count", "310/10", "军粮换丹药"));
    EXPECT_EQ(player().silver(), silver - 20'000);
}

TEST(Exchange, FullBagsPreventAnExchange) {
    TestGame game;
    game.answer("exch", "list", offers(offer(iron)));
    // A reply with checkBag in place of exchNum means that nothing was exchanged, so the label
    // must stay at 1/3.
    game.answer("exch", "exch", R"({"checkBag": [{"type": 7, "curCnt": 80, "cost": 20, "size": 5}]})");
    game.openOnlyActivity(TimedExchange).tapAndWait("exchangeBtn");
    EXPECT_TRUE(game.sees("扩展空间"));
    EXPECT_FALSE(game.sees("恭喜获得"));
    EXPECT_TRUE(game.reads("timesLabel", "已兑换1/3次")) << "The number of exchanges must not change.";
}

TEST(Exchange, TheExchangePreviewOpensOnlyWithContent) {
    TestGame game;
    game.answer("exch", "list", offers(offer(iron))).answer("exch", "award", "#refuse");
    game.openOnlyActivity(TimedExchange).tapAndWait("previewBtn");
    EXPECT_FALSE(game.sees("兑换预览"));
    // The screen has stayed open since the refusal, so the same button has to ask again.
    game.answer("exch", "award", R"({"list": [{"tagName": "奇珍", "view": "7;4007;8;107;6"}]})");
    game.tapAndWait("previewBtn");
    for (const char* text : {"兑换预览", "奇珍", "体力丹", "赵云"}) EXPECT_TRUE(game.sees(text)) << text;
}

TEST(MysteryShop, TheFirstShopRerollIsFreeAndLaterOnesCostGold) {
    TestGame game;
    game.account("gold", 45);
    game.openOnlyActivity(MysteryShop);
    EXPECT_TRUE(game.reads("changePrice", "免费1次"));
    game.tap("changeBtn").answered().frames(2);
    EXPECT_TRUE(game.sees("再次刷新将消耗元宝"));
    // Each later reroll costs 20: 45 falls to 25 and then to 5, which does not pay for another.
    for (const int left : {25, 5}) {
        game.tapAndWait("changeBtn");
        EXPECT_EQ(player().gold(), left);
        EXPECT_EQ(game.account("gold").toInt(), left);
    }
    // Counted before the tap, because missing gold must be noticed without asking the servers.
    const int asked = game.timesSent("shenmi", "list");
    game.tap("changeBtn").answered().frames(2);
    EXPECT_TRUE(game.sees("元宝不足"));
    EXPECT_EQ(game.timesSent("shenmi", "list"), asked);
}

TEST(MysteryShop, ARefusedShopRerollCostsNothing) {
    constexpr const char* lot =
        R"({"0": "", "1": [], "2": 100, "3": 5, "4": 50, "5": 3, "6": 20, "7": 2, "8": 1, "9": 0})";
    TestGame game;
    game.account("gold", 50).answer("shenmi", "list", lot);
    game.openOnlyActivity(MysteryShop).answer("shenmi", "list", "#refuse");
    game.tapAndWait("changeBtn");
    EXPECT_EQ(player().gold(), 50);
    EXPECT_TRUE(game.reads("leftLabel", "今日还可用元宝刷新1次"));
    // Here 4 is the gold left, 50 less 20. The reply has no 8, yet the label must fall from 1 to 0
    // and the next tap be turned down.
    game.answer("shenmi", "list", R"({"0": "", "1": [], "2": 100, "3": 5, "4": 30, "5": 3, "6": 20, "7": 2, "9": 0})");
    game.tapAndWait("changeBtn");
    EXPECT_EQ(player().gold(), 30);
    EXPECT_TRUE(game.reads("leftLabel", "今日还可用元宝刷新0次"));
    game.tap("changeBtn").answered().frames(2);
    EXPECT_TRUE(game.sees("刷新次数已用完"));
}

TEST(MysteryShop, TheServersDecideHowManyShopRerollsAreLeft) {
    TestGame game;
    // Without an 8 in the first reply the screen knows no limit. It must not take this for zero
    // but send the request.
    game.account("gold", 50)
        .answer("shenmi", "list", R"({"0": "", "1": [], "2": 100, "3": 5, "4": 50, "5": 3, "6": 20, "7": 2, "9": 0})");
    game.openOnlyActivity(MysteryShop);
    const int asked = game.timesSent("shenmi", "list");
    game.tap("changeBtn").answered().frames(2);
    EXPECT_EQ(game.timesSent("shenmi", "list"), asked + 1);
}

TEST(MysteryShop, TheMysteryShopAsksUntilItKnowsTheNextFreeReroll) {
    TestGame game;
    game.answer("shenmi", "list", R"({"0": "", "1": [], "2": 3, "3": 5, "4": 50, "5": 3, "6": 20, "7": 2, "8": 1})");
    game.answer("shenmi", "verify", "#refuse");
    game.openOnlyActivity(MysteryShop).seconds(8).answered();
    // While verify is refused the shop has to keep asking, but with pauses: at least once and at
    // most four times in these eight seconds.
    const int asked = game.timesSent("shenmi", "verify");
    EXPECT_GE(asked, 1);
    EXPECT_LE(asked, 4);
    game.answer("shenmi", "verify", R"({"0": "", "1": 1, "2": 0})");
    game.seconds(16).answered().seconds(0.3);
    EXPECT_TRUE(game.reads("changePrice", "20")) << "There is no free reroll yet, so the price must be shown.";
    game.answer("shenmi", "verify", R"({"0": "", "1": 0, "2": 2})");
    game.seconds(6).answered().seconds(0.3);
    EXPECT_TRUE(game.reads("changePrice", "免费2次"));
    EXPECT_TRUE(game.reads("leftLabel", "免费次数已满"));
    // Once the free rerolls are full there is nothing to wait for, so ten more seconds must pass
    // without a request.
    const int known = game.timesSent("shenmi", "verify");
    game.seconds(10);
    EXPECT_EQ(game.timesSent("shenmi", "verify"), known);
}

TEST(MysteryShop, TheMysteryShopTakesFourCurrencies) {
    const struct {
        int money, price;
        const char* tooLittle;
    } cases[] = {{1, 50, "元宝不足"}, {2, 500, "银币不足"}, {10, 30, "魂玉不足"}, {16, 7, "灵玉不足"}};
    for (const auto& [money, price, tooLittle] : cases) {
        // Builds a shop with a single item. Its 3 and 9 state what the player has of currencies 10
        // and 16, the 30 and 7 that equal their prices below.
        const auto lot = [money](int each) {
            return fmt::format(R"({{"0": "", "1": [{{"id": 9, "itemId": 107, "type": 8, "num": 1, "money": {},
                "price": {}, "upLimit": 1}}], "2": 100, "3": 30, "4": 1, "5": 1, "6": 20, "7": 2, "9": 7}})",
                               money, each);
        };
        TestGame game;
        // One more than the player has, such as 51 with 50 gold, must be turned down before
        // anything is sent.
        game.account("gold", 50).account("silver", 500).answer("shenmi", "list", lot(price + 1));
        game.answer("shenmi", "exchange",
                    fmt::format(R"({{"0": "", "1": [], "2": {}, "3": 0, "4": {}}})", money == 10 ? 0 : 30,
                                money == 16 ? 0 : 7));
        game.openOnlyActivity(MysteryShop).tap("buyBtn").seconds(0.5);
        // Only a purchase for gold asks for confirmation first.
        if (money == 1) game.tap("确定");
        game.frames(2);
        EXPECT_TRUE(game.sees(tooLittle));
        EXPECT_EQ(game.timesSent("shenmi", "exchange"), 0);

        game.answer("shenmi", "list", lot(price));
        game.open(HomeScreen);
        // The scripted purchase books nothing, so gold and silver are set to 0 by hand. This comes
        // after the shop has opened, while the player's data still hold enough to buy.
        game.openOnlyActivity(MysteryShop).account("gold", 0).account("silver", 0).tap("buyBtn").seconds(0.5);
        if (money == 1) game.tap("确定");
        game.answered().seconds(0.5);
        EXPECT_EQ(game.sent("shenmi", "exchange")["id"].toInt(), 9);
        EXPECT_EQ(purse()[Currency(money)], 0) << tooLittle;
        game.tap("confirmBtn").seconds(0.5);
        EXPECT_THROW(game.tap("buyBtn"), Pilot::Failure) << "The item must be sold out until the next reroll.";
    }
}
