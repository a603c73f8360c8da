/*
 * Tests price sums, the shop page and the popup for extra tries. Most shop tests show a ShopPage
 * built from the arena's configuration, often with fixed offers in place of the server's list, and
 * set the reply to the exchange request where the outcome matters. They then tap through the popup
 * and check the texts, the amounts and how many requests were sent. A purchase that the player
 * cannot afford must be stopped before any request leaves.
 */
#include "data/Player.h"
#include "engine/ListView.h"
#include "game/Trade/ExchangeShops.h"
#include "net/requests/Contest.h"
#include "tests/TestGame.h"
#include "ui/ExtraTries.h"

namespace {

constexpr const char* pill = "体力丹";

// Shows the page alone in a new scene and waits for the answer to its list request, so the offers
// are there when this returns.
void openShop(TestGame& game, ShopConfig shop) {
    Scene& scene = game.show<Scene>();
    scene.makeChild<ShopPage>(scene.size(), std::move(shop));
    game.answered().seconds(0.2);
}

// A shop with these offers, whose servers accept every purchase.
ShopConfig shopOf(std::vector<ShopOffer> wares) {
    // The arena's requests stay in use, so tests can count and answer them as "exchange" and
    // "excList". The list reply itself is ignored in favour of the given wares, and without a
    // result reader no reply is understood as a refusal.
    ShopConfig shop = exchangeShopConfig(ExchangeShopKind::Arena);
    shop.readOffers = [wares](const Json&) { return wares; };
    shop.readResultAndCorrectOffer = {};
    return shop;
}

}  // namespace

TEST(Trade, PricesCanRiseWithEveryPurchase) {
    // With a base of 10, a rise of 5 and at most 3 rises, the prices run 10, 15, 20, 25, 25, 25,
    // so four cost 70 and six cost 120. Purchases already made move the start: after 2 without a
    // limit, the next three cost 20 + 25 + 30 = 75. The last case would overflow and must end at
    // the cap of 10^15 instead.
    const struct {
        Price price;
        int count;
        long long cost;
    } cases[] = {
        {{.basePrice = 10}, 3, 30},
        {{.basePrice = 10, .increasePerPurchase = 5}, 1, 10},
        {{.basePrice = 10, .increasePerPurchase = 5, .alreadyBoughtCount = 2}, 3, 75},
        {{.basePrice = 10, .increasePerPurchase = 5, .maxIncreases = 3}, 4, 70},
        {{.basePrice = 10, .increasePerPurchase = 5, .maxIncreases = 3}, 6, 120},
        {{.basePrice = 10, .increasePerPurchase = 5, .maxIncreases = 3, .alreadyBoughtCount = 3}, 2, 50},
        {{.basePrice = 10, .increasePerPurchase = 5, .maxIncreases = 3, .alreadyBoughtCount = 90}, 2, 50},
        {{.basePrice = std::numeric_limits<long long>::max()}, 8, 1'000'000'000'000'000},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.price.totalForNext(c.count), c.cost) << c.count << " after " << c.price.alreadyBoughtCount;
}

TEST(Trade, PayingLeavesAnUnknownAmountUnknown) {
    TestGame game;
    const Price price{.currency = Currency::Prestige, .basePrice = 20};
    // No amount of prestige has been set yet. Paying must not turn the unknown amount into a
    // number, or the next check would see a shortage.
    price.deductFromPurse();
    EXPECT_TRUE(price.hasNoKnownShortage()) << "the player could not buy anything more";
    purse().setAmount(Currency::Prestige, 30);
    price.deductFromPurse();
    // Once the amount is known, paying works as usual: 30 - 20 leaves 10, which is too little for
    // another purchase at 20.
    EXPECT_EQ(purse()[Currency::Prestige], 10);
    EXPECT_FALSE(price.hasNoKnownShortage());
}

TEST(Trade, ShopsSellOnlyWhatIsAffordableAndShowWhatIsLeft) {
    TestGame game;
    game.open(ScreenId::HomeScreen).account("prestige", 110).answered();
    openShop(game, exchangeShopConfig(ExchangeShopKind::Arena));
    EXPECT_TRUE(game.reads("purseLabel", " 声望 110"));
    game.tap("buyBtn", pill).seconds(0.5);
    // The count starts at 1, so this asks for three pills at 40 each. That is 120 with 110
    // prestige at hand, so nothing may be sent. After one step down, two cost 80 and leave 30.
    game.tap("plus1").tap("plus1").tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("声望不足"));
    EXPECT_EQ(game.timesSent("arena", "exchange"), 0);
    game.tap("minus1").tapAndWait("confirmBtn");
    EXPECT_EQ(game.account("prestige").toInt(), 30);
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.reads("leftLabel", "今日可兑换6次", pill));
    // The non-empty list under "2" reports a full bag. The account holds ample prestige this time,
    // so a shortage cannot be what prevents the purchase.
    game.answer("arena", "exchange", R"({"0": "", "2": [{"type": 7, "curCnt": 80, "cost": 20, "size": 5}]})");
    game.account("prestige", 500);
    openShop(game, exchangeShopConfig(ExchangeShopKind::Arena));
    game.tap("buyBtn", pill).seconds(0.5).tapAndWait("confirmBtn");
    EXPECT_TRUE(game.sees("扩展空间")) << "the bag is full, and nothing was bought";
    EXPECT_TRUE(game.reads("purseLabel", " 声望 500"));
}

TEST(Trade, SoldOutOffersLeaveTheShop) {
    TestGame game;
    game.open(ScreenId::HomeScreen).answered();
    // The reply says that offer 1 has none left and that the player now owns 8 of the item.
    game.answer("arena", "exchange", R"({"0": "", "1": {"id": 1, "num1": 0, "had": 8}, "2": [], "3": 10})");
    const auto ware = [](int id, int thing, int left) {
        return ShopOffer{.id = id,
                         .itemStack = {Item::fromItemTable(thing), 10},
                         .stackPrice = {.currency = Currency::Prestige, .basePrice = 10},
                         .ownedCount = 5,
                         .remainingPurchases = left,
                         .limitPeriod = ShopOffer::Total,
                         .isRemovedAtPurchaseLimit = true};
    };
    // The offers have one purchase left, no limit, and none left. The last is still listed when
    // the shop opens but cannot be bought; after the first purchase both used-up offers are gone.
    ShopConfig shop = shopOf({ware(1, 4007, 1), ware(2, 4007, ShopOffer::unlimited), ware(3, 4008, 0)});
    // shopOf() has removed the reader of results. The arena's own is put back, since this test
    // depends on what the reply says about stock and ownership.
    shop.readResultAndCorrectOffer = exchangeShopConfig(ExchangeShopKind::Arena).readResultAndCorrectOffer;
    purse().setAmount(Currency::Prestige, 500);
    openShop(game, shop);
    const auto offerCount = [] { return findNode<ListView>(*scenes().topScene())->rowCount(); };
    EXPECT_EQ(offerCount(), 3);
    EXPECT_THROW(game.tap("buyBtn", Item::fromItemTable(4008).name()), Pilot::Failure)
        << "a sold-out offer cannot be bought";
    game.tap("buyBtn").seconds(0.5).tapAndWait("confirmBtn");
    EXPECT_TRUE(game.reads("titleLabel", "兑换成功"));
    EXPECT_TRUE(game.reads("countLabel", "数量：10")) << "one exchange brings ten items";
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_EQ(offerCount(), 1) << "only the unlimited offer is left";
    game.tap("buyBtn", pill).seconds(0.5);
    EXPECT_TRUE(game.sees("当前拥有：8")) << "other offers of the same item show the new count";
    // Eleven exchanges cost 110 and one costs 10. Both checks can hold only if the purse has
    // between 10 and 109 by now, so it cannot simply be the 500 from the start minus one price.
    game.tap("plus10").tapAndWait("confirmBtn");
    EXPECT_EQ(game.timesSent("arena", "exchange"), 1) << "eleven exchanges cost more than the player has";
    game.tap("minus10").tapAndWait("confirmBtn");
    EXPECT_EQ(game.timesSent("arena", "exchange"), 2) << "an affordable count is accepted";
}

TEST(Trade, HugeItemCountsAreStillShownInShops) {
    TestGame game;
    game.open(ScreenId::HomeScreen).answered();
    purse().setAmount(Currency::Prestige, 500);
    openShop(game, shopOf({{.id = 1,
                            .itemStack = {Item::fromItemTable(4007), 4'000'000'000'000'000'000},
                            .stackPrice = {.currency = Currency::Prestige, .basePrice = 10}}}));
    // Three taps make four exchanges. Four times 4 * 10^18 is beyond the range of a long long, so
    // the page must limit the amount before it multiplies, and it shows 4 * 10^12.
    game.tap("buyBtn").seconds(0.5).tap("plus1").tap("plus1").tap("plus1").seconds(0.2);
    EXPECT_TRUE(game.reads("noteLabel", "可获得：4000000000000"));
}

TEST(Trade, ShopOffersHaveTheirOwnPriceStockAndRequirement) {
    TestGame game;
    game.open(ScreenId::HomeScreen).answer("arena", "exchange", "{}").answered().seconds(0.5);
    // Level and VIP level are each one below what two of the offers demand, and the gold is one
    // short of the 25 that two pieces of the first offer cost.
    player().updateStats({.level = 30, .vipLevel = 2});
    player().updateMoney({.gold = 24, .silver = 1000});
    const auto ware = [](int thing, Price price) {
        return ShopOffer{.id = thing, .itemStack = {Item::fromItemTable(thing), 2}, .stackPrice = price};
    };
    ShopOffer rising = ware(4001, {.basePrice = 10, .increasePerPurchase = 5}),
              silver = ware(4002, {Currency::Silver, 600}), rare = ware(4003, {}), noble = ware(4004, {}),
              shut = ware(4006, {});
    rising.remainingStock = 2;
    rare.minLevel = 31;
    noble.minVipLevel = 3;
    shut.otherObstacleText = "累计充值不足";
    openShop(game, shopOf({rising, silver, rare, noble, shut}));

    // The stock of 2 limits the jump by ten. Each piece of the offer holds two items, hence four
    // in the note.
    game.tap("buyBtn", Item::fromItemTable(4001).name()).seconds(0.5).tap("plus10");
    EXPECT_TRUE(game.reads("costLabel", " 25\n每多买一份，单价上涨5")) << "the two that are left cost 10 and 15";
    EXPECT_TRUE(game.reads("noteLabel", "可获得：4"));
    game.tap("confirmBtn").frames(2);
    EXPECT_TRUE(game.sees("元宝不足"));
    // The popup is still open, so it must use the new amount of gold without being opened again.
    player().updateMoney({.gold = 25});
    game.tapAndWait("confirmBtn").tap("confirmBtn").seconds(0.5);
    EXPECT_EQ(game.sent("arena", "exchange")["num"].toInt(), 2);
    EXPECT_THROW(game.tap("buyBtn", Item::fromItemTable(4001).name()), Pilot::Failure) << "the stock is used up";

    player().updateMoney({.silver = 1000});
    // Two pieces cost 1200 silver, and the player has 1000.
    game.tap("buyBtn", Item::fromItemTable(4002).name()).seconds(0.5).tap("plus1").tap("confirmBtn").frames(2);
    EXPECT_TRUE(game.sees("银币不足"));
    game.tap("cancelBtn").seconds(0.5);
    player().updateStats({.level = 30, .vipLevel = 2});  // The last reply has changed these values.
    // Each of these offers shows its own obstacle in its row, and tapping its button must not open
    // the popup.
    for (const auto& [thing, condition] :
         {std::pair{4003, "需要达到31级才能兑换"}, {4004, "需要达到VIP3"}, {4006, "累计充值不足"}}) {
        const std::string name = Item::fromItemTable(thing).name();
        EXPECT_TRUE(game.reads("gateLabel", condition, name));
        game.tap("buyBtn", name).seconds(0.5);
        EXPECT_FALSE(game.sees("confirmBtn")) << condition;
    }
}

TEST(Trade, SinglePurchasesAskForConfirmationOnlyIfTheyCostGold) {
    TestGame game;
    game.open(ScreenId::HomeScreen).answer("arena", "exchange", "{}").answered().seconds(0.5);
    player().updateMoney({.gold = 20, .silver = 20});
    ShopConfig shop =
        shopOf({{.id = 1, .itemStack = {Item::fromItemTable(4001)}, .stackPrice = {.basePrice = 15}},
                {.id = 2, .itemStack = {Item::fromItemTable(4002)}, .stackPrice = {Currency::Silver, 15}}});
    shop.buysOneAtATime = true;
    openShop(game, shop);
    game.tap("buyBtn", Item::fromItemTable(4001).name()).seconds(0.5);
    // The tap on the gold offer has only opened a question. The request leaves after its
    // confirmation, whereas the silver offer below is bought at once, which makes two in all.
    EXPECT_EQ(game.timesSent("arena", "exchange"), 0);
    game.tap("确定").seconds(1).tap("confirmBtn").seconds(0.5);
    game.tapAndWait("buyBtn", Item::fromItemTable(4002).name());
    EXPECT_EQ(game.timesSent("arena", "exchange"), 2);
}

TEST(Trade, ShopsReloadWhenTheServersHaveChangedTheirOffers) {
    TestGame game;
    game.open(ScreenId::HomeScreen).answer("arena", "exchange", "{}").answered();
    ShopConfig shop = shopOf({{.id = 1, .itemStack = {Item::fromItemTable(4001)}}});
    // Every reply is read as a refusal whose text says that the goods have changed.
    shop.readResultAndCorrectOffer = [](const Json&, ShopOffer&) {
        return ShopConfig::RefusalOrNewList{.refusalText = "商品已刷新"};
    };
    openShop(game, shop);
    // Opening the shop has already asked for the list, so the reload is measured against this
    // count.
    const int asked = game.timesSent("arena", "excList");
    game.tap("buyBtn").seconds(0.5).tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("商品已刷新"));
    EXPECT_EQ(game.timesSent("arena", "excList"), asked + 1);
}

TEST(Trade, ThePopupForExtraTriesStaysOpenOnlyAfterARefusal) {
    // The popup may stay open after a clear refusal, so that the player can try again. After an
    // accepted purchase or a cut connection it must close.
    const struct {
        const char* answer;
        bool asksOn;
    } cases[] = {{"{}", false}, {"#refuse", true}, {"#cut", false}};
    for (const auto& [answer, asksOn] : cases) {
        // A new game for each case keeps replies and request counts from carrying over.
        TestGame game;
        game.open(ScreenId::HomeScreen).answer("arena", "exchange", answer).answered().seconds(0.5);
        player().updateMoney({.gold = 50});
        int refusals = 0, bought = 0;
        ExtraTries tries{.triesName = "比武",
                         .price = {.basePrice = 20, .increasePerPurchase = 20},
                         .purchasableCount = 3,
                         .requirement = Requirement::none()};
        // The count is captured by value because the callback runs after this function has
        // returned. The two counters live until the end of the case, so references to them are
        // enough.
        tries.buyRequest = [&](int count) {
            return Request{request::buyInExchangeShop,
                           {{"num", count}},
                           {.then = [&, count](const Json&) { bought = count; },
                            .onFailure = [&](const RequestError&) { ++refusals; }}};
        };
        confirmBuyingTries(*scenes().topScene(), tries);
        // The jump by ten stops at the three purchasable tries, which cost 20 + 40 + 60 = 120
        // against 50 gold. Going back to one try costs 20, and that request is sent.
        game.seconds(0.5).tap("plus10").tap("confirmBtn").frames(2);
        EXPECT_EQ(game.timesSent("arena", "exchange"), 0) << "three tries cost 120";
        game.tap("minus10").tapAndWait("confirmBtn");
        EXPECT_EQ(game.sees("stepper"), asksOn) << answer;
        // Exactly one of the two callbacks must run, whatever the reply.
        EXPECT_EQ(bought + refusals, 1) << answer;
    }
}

TEST(Trade, PlayersReadWhyTheyCannotChooseANumberOfExtraTries) {
    TestGame game;
    game.open(ScreenId::HomeScreen).answered();
    // With nothing left to buy, the popup gives the message for that case, which tells the player
    // to come back tomorrow.
    confirmBuyingTries(
        *scenes().topScene(),
        {.triesName = "比武", .purchasableCount = 0, .soldOutMessage = "明日再来", .requirement = Requirement::none()});
    game.frames(2);
    EXPECT_TRUE(game.sees("明日再来"));
}
