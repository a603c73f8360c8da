/*
 * Checks how the bag behaves when items are used, sold, won and stored. In the tests of the suite
 * Bag a TestGame holds prepared answers for the server's requests, opens a screen, taps nodes by
 * name or text, and the test then compares the visible texts, the counted requests and the values
 * in player() and bag(). An answer has to be set before the tap whose request it serves, so many
 * tests swap answers in the middle of a chain. The tests of BagServers have no screen: they change
 * a player's record, ask the server's handlers directly and check the replies or the record.
 */
#include "data/Player.h"
#include "data/Tables.h"
#include "engine/HttpClient.h"
#include "engine/TextField.h"
#include "game/Bag/BagScene.h"
#include "game/Core/Navigator.h"
#include "game/Player/Bag.h"
#include "game/Player/Gains.h"
#include "game/Setting/NewNamePopup.h"
#include "net/PlayerStatsRefetch.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"
#include "tests/UiStand.h"

using enum ScreenId;
using BagServers = ServerTest;

namespace {

// "1" holds the items, "3" the number of slots and "4" the gold price of the next extension. The
// extension tests build on these numbers: 80 slots and a price of 50 become 90 slots after one
// step of 10.
constexpr const char* emptyList = R"({"0": "", "1": [], "2": 0, "3": 80, "4": 50, "5": 10})";

// Fills the bag with these items and nothing else.
void setBagItems(TestGame& game, const std::string& items) {
    // The answer without a parameter serves the lists of the other kinds, so they arrive empty.
    // The answer for t=7 belongs to the props, the kind that an extension names as type "7".
    game.answer("packet", "list", emptyList);
    game.answer("packet", "list@t=7", R"({"0": "", "3": 80, "4": 50, "5": 10, "1": [)" + items + "]}");
}

// The doubled braces are literal braces for fmt: stack(4007, 9) gives {"itemId": 4007, "itemCnt":
// 9}.
std::string stack(int id, int count) {
    return fmt::format(R"({{"itemId": {}, "itemCnt": {}}})", id, count);
}

// A list of books with 60 slots. The price of -1 says that no further extension can be bought.
std::string books(const std::string& list) {
    return R"({"0": "", "3": 60, "4": -1, "5": 0, "1": [)" + list + "]}";
}

}  // namespace

// A tap on the use button either sends the request at once or first shows a text: a question, a
// choice or the reason why it is impossible. A chest is limited by its keys too: one chest with
// two keys is opened directly, while the last key brings up the popup with the count.
TEST(Bag, RequirementsOfAnItemAreCheckedBeforeItIsUsed) {
    const struct {
        const char* why;
        std::string carried;
        const char* seen;  // The text that appears instead of a request.
    } cases[] = {
        {"the last one", stack(198, 1), nullptr},
        {"opened one by one", stack(196, 3), nullptr},
        {"one of many", stack(4007, 9), "当前拥有：9"},
        {"a chest without a key", stack(4002, 1), "金钥匙数量不足"},
        {"a chest with many keys", stack(4002, 1) + "," + stack(4003, 2), nullptr},
        {"the last key", stack(4002, 1) + "," + stack(4003, 1), "当前拥有：1"},
        {"a new name", stack(4029, 1), "请输入2到9个字的名号"},
        {"a choice", stack(4204, 1), "刚烈罡气"},
        {"what closes all meridians", stack(58, 2), "是否重置"},
        {"for higher levels", stack(306, 1), "等级不足，暂时无法使用该物品"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.why);
        // Each case gets a game of its own, because the requests are counted from the start of the
        // game.
        TestGame game;
        setBagItems(game, c.carried);
        game.open(BagScreen).tap("useBtn").frames(5);
        EXPECT_EQ(game.timesSent("packet", "use"), c.seen ? 0 : 1);
        // The null check comes first, so a case without a text never hands a null pointer to sees.
        EXPECT_TRUE(!c.seen || game.sees(c.seen));
    }
}

// The item is marked by "idle": 1, and its button carries another text than that of a usable item.
TEST(Bag, ItemsWithoutAnEffectCannotBeUsed) {
    TestGame game;
    setBagItems(game, R"({"itemId": 4016, "itemCnt": 2, "idle": 1})");
    game.open(BagScreen);
    // This has to hold before the tap is tried. Otherwise the expected failure could just mean
    // that the text was not found.
    ASSERT_TRUE(game.sees("无需使用"));
    EXPECT_THROW(game.tap("无需使用"), Pilot::Failure) << "The button must be disabled.";
}

TEST(Bag, ItemsThatAreUsedElsewhereHaveNoUseButton) {
    TestGame game;
    // The item comes from the account's own bag here and not from a prepared list. Waiting for its
    // name makes sure that the row exists before its button is found hidden.
    game.account("bag7", Json::parse("[" + stack(4001, 1) + "]")).open(BagScreen).pilot.waitUntilVisible("招贤令", 2);
    EXPECT_FALSE(game.node("useBtn").isVisible());
}

// The smallest limit wins: 7 items allow 7, 120 items allow 50, and 20 chests with 3 keys allow 3.
// The text names the limit that was met, so missing keys are told differently from a reached
// maximum.
TEST(Bag, ItemsUsedAtOnceAreLimitedByStockKeysAndMaximum) {
    const struct {
        std::string carried;
        int most;
        const char* told;
    } cases[] = {
        {stack(4007, 7), 7, "已达到最大数量"},
        {stack(4007, 120), 50, "已达到最大数量"},
        {stack(4002, 120) + "," + stack(4003, 60), 50, "已达到最大数量"},
        {stack(4002, 20) + "," + stack(4003, 3), 3, "金钥匙数量不足"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.carried);
        TestGame game;
        setBagItems(game, c.carried);
        game.answer("packet", "use", R"({"0": "", "1": [[], [], []]})").open(BagScreen).tap("useBtn");
        // Six steps of ten ask for at least 60, which is beyond the largest limit of 50, so each
        // case runs into its limit.
        for (int i = 0; i < 6; ++i) game.tap("plus10");
        // The text is checked before the confirmation, while the popup with the number is still
        // open.
        EXPECT_TRUE(game.sees(c.told));
        game.tap("confirmBtn").frames(20);
        EXPECT_EQ(game.sent("packet", "use")["num"].toInt(), c.most);
    }
}

// Rewards are added to the money unless the reply states the new amount, which then wins. From 100
// gold and 1000 silver, winning 30 and 500 gives 130 and 1500. If the reply states 7 gold and no
// silver, the result is 7 and 1500. Lists whose contents the reply does not give are marked as
// outdated.
TEST(GainedItems, GainedItemsUpdateTheMoneyAndOutdateTheirLists) {
    using enum ItemKind;
    const ItemStack gold{{.kind = Prop, .id = 1}, 30}, silver{{.kind = Prop, .id = 2}, 500},
        pills{{.kind = Prop, .id = 56}, 2}, gift{{.kind = Gift, .id = 331}}, hero{{.kind = Hero, .id = 104}};
    const Json bags = Json::array({Json::array({}), Json::array({}), Json::array({})});
    const struct {
        std::vector<ItemStack> things;
        Player::MoneyUpdate told;  // The money that the reply states.
        // With the three lists of a bag in the reply, a won gift needs no new request, but a won
        // hero still does, because heroes are not among those lists.
        Json bag;
        long long gold, silver;
        std::vector<ItemKind> outdated;
    } cases[] = {
        {{gold, silver}, {}, {}, 130, 1500, {ItemKind::Prop, ItemKind::Gift}},
        {{gold, silver}, {.gold = 7, .silver = 8}, {}, 7, 8, {ItemKind::Prop}},
        {{gold, silver}, {.gold = 7}, {}, 7, 1500, {ItemKind::Prop}},
        {{gift, hero}, {}, bags, 100, 1000, {ItemKind::Hero}},
        {{pills}, {}, {}, 100, 1000, {ItemKind::Prop, ItemKind::Spirit}},
        {{}, {.silver = 5}, {}, 100, 5, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        TestGame game;
        game.open(HomeScreen);
        // An empty reply makes each of these lists known first. A list that was never loaded would
        // be requested anyway, and the check below could not tell that from an outdated one.
        for (const ItemKind kind : {ItemKind::Prop, ItemKind::Book, ItemKind::Gift, ItemKind::Hero, ItemKind::Spirit})
            player().loadBag(kind, Json::object({{"1", Json::array({})}}));
        player().updateMoney({.gold = 100, .silver = 1000});
        // The stated money is loaded before the gains are applied, as applyGains has to know which
        // amounts are already final.
        player().loadReplyMoney(c.told);
        applyGains(c.things, c.bag);
        EXPECT_EQ(player().gold(), c.gold);
        EXPECT_EQ(player().silver(), c.silver);
        for (const ItemKind kind : {ItemKind::Prop, ItemKind::Hero, ItemKind::Spirit}) {
            const bool old = std::ranges::find(c.outdated, kind) != c.outdated.end();
            // A list counts as outdated exactly when a request for it is due, so both directions
            // are checked: what must be loaded again and what must not.
            EXPECT_EQ(!outdatedListRequests({kind}).empty(), old) << int(kind);
        }
    }
}

// Follows one use through the whole screen: the popup for the number, the request, the popup with
// the rewards, the money, and the bag's pages. In the reply "1" holds the new lists, with props
// first and gifts third, "2" the rewards and "4" the silver.
TEST(Bag, UsingAnItemUpdatesBagAndMoneyAndShowsTheRewards) {
    TestGame game;
    setBagItems(game, stack(4002, 3) + "," + stack(4003, 2));
    game.answer(
        "packet", "use",
        R"({"0": "", "3": 5000, "4": 70000, "2": [{"id": 107, "t": 5, "n": 3}, {"id": 1014, "t": 1, "n": 1}, {"id": 3, "t": 0, "n": 25}],
        "1": [[{"itemId": 4002, "itemCnt": 1}], [], [{"itemId": 331, "itemCnt": 1}]]})");
    // Eleven more are asked for, but there are two keys for the three chests, so the number stops
    // at 2.
    game.open(BagScreen).tap("useBtn").tap("plus10").tap("plus1");
    game.account("silver", 70000);
    // The equipment is loaded beforehand, so that its outdated state further down is a result of
    // the rewards.
    player().loadEquipmentAndCostumes({});
    EXPECT_TRUE(game.sees("金钥匙数量不足")) << "Two keys must open only two chests.";
    game.tap("confirmBtn").frames(20);
    EXPECT_EQ(game.sent("packet", "use")["num"].toInt(), 2);
    EXPECT_TRUE(game.sees("恭喜获得"));
    EXPECT_TRUE(game.sees("赵云将魂"));
    EXPECT_TRUE(player().equipment().isOutdated());
    // The popup lies over the bag, so the test waits until it has gone before it reads the labels
    // and changes the page.
    game.tap("确定").gone("恭喜获得");
    EXPECT_TRUE(game.reads("silverLabel", "70000"));
    // The keys are missing from the list in the reply. That list replaces the old one, so their
    // count is 0 without another request.
    EXPECT_EQ(bag().propOrGiftCount(4003), 0);
    // The gift came with the third list of the reply, and its page has to show it.
    game.tap("礼物");
    EXPECT_TRUE(game.sees("新春礼包"));
}

// The reply to a use does not state all values of a won book.
TEST(Bag, WonBooksAreLoadedWhenTheirPageOpens) {
    TestGame game;
    setBagItems(game, stack(4204, 2));
    game.answer("packet", "use", R"({"0": "", "1": [[{"itemId": 4204, "itemCnt": 1}], [], []],
                                     "2": [{"id": 2021, "t": 4, "n": 1}]})");
    game.open(BagScreen).tap("useBtn").tap("刚烈罡气").tap("confirmBtn").tap("确定").gone("恭喜获得");
    // Opening the screen has already requested lists, so the requests are counted relative to this
    // number: one more for the failed attempt, a second for the repetition, and none after that.
    const int before = game.timesSent("packet", "list");
    // The first opening of the page runs into an error of the server. The books must stay marked
    // as not loaded, or the next visit would show the old list.
    game.answer("packet", "list@t=4", "#status 502").tap("武学").seconds(1);
    EXPECT_EQ(game.timesSent("packet", "list"), before + 1);
    // The page has to be left and opened again, because the request is made when the page opens.
    game.answer("packet", "list@t=4", books(R"({"_id": "a", "resId": 2021, "star": 4})"))
        .tap("道具")
        .tap("武学")
        .seconds(1);
    EXPECT_TRUE(game.sees("刚烈罡气")) << "After a failure the books must be requested again.";
    game.tap("道具").tap("武学").frames(5);
    EXPECT_EQ(game.timesSent("packet", "list"), before + 2) << "Known books must not be requested again.";
}

TEST(Bag, TheBagOpensBeforeItsHiddenPagesAreLoaded) {
    TestGame game;
    setBagItems(game, stack(4007, 9));
    // The delay is much longer than the one second that the test waits, so the bag has to appear
    // while this answer is still on its way.
    game.answer("packet", "list@t=4", "#delay 20\n" + books(R"({"_id": "a", "resId": 2021, "star": 4})"));
    game.open(BagScreen).seconds(1);
    EXPECT_TRUE(game.sees("useBtn"));
    EXPECT_TRUE(httpClient().hasPendingRequests()) << "The books must still be loading.";
    // This tap waits for the answer, and the page must then fill itself with the book.
    game.tapAndWait("武学");
    EXPECT_TRUE(game.sees("刚烈罡气"));
}

TEST(Bag, ABagPageThatFailedToLoadIsNotShownAsEmptyAndIsReloaded) {
    TestGame game;
    setBagItems(game, stack(4007, 9));
    // The books' reply is lost. The page then has no known contents, which is something else than
    // a page without items.
    game.answer("packet", "list@t=4", "#cut").open(BagScreen).answered().tapAndWait("武学");
    // None of the three may appear: the text for an empty page would be wrong, and the slots and
    // their price came with the lost list.
    for (const char* word : {"这里空空如也", "extendBtn", "curNumLabel"}) EXPECT_FALSE(game.sees(word)) << word;
    // No further tap follows. The open page has to request its list again by itself within this
    // time.
    game.answer("packet", "list@t=4", books(R"({"_id": "a", "resId": 2021, "star": 4})")).seconds(6).answered();
    for (const char* word : {"刚烈罡气", "extendBtn"}) EXPECT_TRUE(game.sees(word)) << word;
    EXPECT_TRUE(game.reads("curNumLabel", "1"));
    EXPECT_TRUE(game.reads("maxNumLabel", "/ 60"));
    game.tapAndWait("礼物");
    EXPECT_TRUE(game.sees("这里空空如也")) << "A page that is known to be empty must say so.";
}

// Runs through the ways in which an item can be used: directly, with a number, with a key, with a
// new name and with a choice. Each is tried with a refusal and with a lost reply, and the same
// taps must work a second time.
TEST(Bag, AFailedUseChangesNothingAndCanBeRepeated) {
    const std::pair<std::string, std::vector<const char*>> uses[] = {
        {stack(198, 1), {"tap useBtn"}},
        {stack(4007, 9), {"tap useBtn", "tap plus10", "tap confirmBtn"}},
        {stack(4002, 1) + "," + stack(4003, 1), {"tap useBtn", "tap confirmBtn"}},
        {stack(4029, 1), {"tap useBtn", "tap nameField", "type 云中仙", "tap confirmBtn", "tap 确定"}},
        {stack(4204, 1), {"tap useBtn", "tap 刚烈罡气", "tap confirmBtn"}},
    };
    for (const auto& [carried, commands] : uses)
        for (const char* failure : {"#refuse 300001", "#cut"}) {
            SCOPED_TRACE(carried + failure);
            TestGame game;
            setBagItems(game, carried);
            game.answer("packet", "use", failure).open(BagScreen);
            const auto use = [&] {
                // The taps are kept as commands in text form, so that the same sequence can be run
                // twice, including the popups it opens.
                for (const char* command : commands) game.pilot.runCommand(command);
                game.seconds(1);
            };
            use();
            // The item must still be there with its button, and the name must be the old one even
            // where a new one was entered.
            EXPECT_TRUE(game.sees("useBtn"));
            EXPECT_EQ(player().name(), "云中客");
            EXPECT_EQ(game.timesSent("usr", "playerInfo"), 1) << "The player's values may have been outdated.";
            // A refusal proves that nothing was used, so the three list requests suffice. A lost
            // reply leaves that open, and a fourth request fetches the list again.
            EXPECT_EQ(game.timesSent("packet", "list"), std::string(failure) == "#cut" ? 4 : 3)
                << "Without a reply the item may have been used.";
            // The reply to the second attempt holds three empty lists, so the item and its button
            // must vanish.
            game.answer("packet", "use", R"({"0": "", "1": [[], [], []]})");
            use();
            EXPECT_FALSE(game.sees("useBtn"));
            EXPECT_EQ(game.timesSent("packet", "use"), 2);
        }
}

TEST(Bag, ANewPlayerNameIsSentAfterItsConfirmation) {
    TestGame game;
    setBagItems(game, stack(4029, 1));
    // Cancelling the question leads back to the popup for the name, which keeps its text. The next
    // confirmation therefore needs no typing.
    game.open(BagScreen).tap("useBtn").tap("nameField").type("云中仙").tap("confirmBtn").tap("取消");
    EXPECT_EQ(game.timesSent("packet", "use"), 0);
    game.tap("confirmBtn").tap("确定").frames(20);
    EXPECT_EQ(game.sent("packet", "use")["name"].toString(), "云中仙");
    // The new name is taken over once the use has succeeded, without a request for the player's
    // values being prepared here.
    EXPECT_EQ(player().name(), "云中仙");
    EXPECT_FALSE(game.sees("nameField"));
}

TEST(Bag, AnItemChosenFromABoxIsSentByItsId) {
    TestGame game;
    setBagItems(game, stack(4204, 1));
    game.answer("packet", "use", R"({"0": "", "1": [[], [], []]})").open(BagScreen).tap("useBtn");
    // Confirming without a choice must give a hint and keep the box open, since the next taps go
    // on in it.
    game.tap("confirmBtn");
    EXPECT_TRUE(game.sees("请先选择一件"));
    // The second tap replaces the first choice. The id 2021 travels as text in the field "name",
    // which carries a new player name for other items.
    game.tap("神亭戟诀").tap("刚烈罡气").tap("confirmBtn").frames(10);
    EXPECT_EQ(game.sent("packet", "use")["name"].toString(), "2021");
}

// The first bag is still too full after one extension. After the next one only the second bag is too full.
TEST(Bag, FullBagsAreExtendedBeforeTheUseIsRepeated) {
    TestGame game;
    setBagItems(game, stack(198, 1));
    // With "5" set the use is not carried out, and "6" lists the bags that are too full: 65
    // entries of type 1 and 80 of type 7.
    game.answer("packet", "use", R"({"0": "", "5": 1, "6": [{"type": 1, "size": 5, "cost": 30, "curCnt": 65},
                                                             {"type": 7, "size": 10, "cost": 50, "curCnt": 80}]})");
    // 65 slots for 65 entries still leave none free, so the first bag has to be offered again.
    // After the next step there are 70, and the popup moves on to type 7, where 90 slots are
    // enough for 80 entries.
    game.answer("packet", "extend@type=1", R"({"0": "", "1": 65, "3": 5250, "4": 40, "5": 5})");
    game.answer("packet", "extend@type=7", R"({"0": "", "1": 90, "3": 5120, "4": 60, "5": 10})");
    game.open(BagScreen).tap("useBtn").tap("扩展空间").tap("确定").frames(20);
    EXPECT_TRUE(game.sees("装备、道具"));
    game.answer("packet", "extend@type=1", R"({"0": "", "1": 70, "3": 5210, "4": 50, "5": 5})");
    game.tap("扩展空间");
    // The price of 40 comes from "4" in the reply to the first extension, not from the list of
    // full bags, which said 30.
    EXPECT_TRUE(game.sees("花费  40\n")) << "The price of the next extension must be shown.";
    game.tap("确定").frames(20);
    EXPECT_FALSE(game.sees("装备、道具"));
    // The use is repeated by itself after the last extension, so its new answer has to be in place
    // before that tap.
    game.answer("packet", "use", R"({"0": "", "1": [[], [], []]})").tap("扩展空间").tap("确定").gone("烟花");
    // Two extensions of the first bag and one of the second make three; the refused use and its
    // repetition make two.
    EXPECT_EQ(game.timesSent("packet", "extend"), 3);
    EXPECT_EQ(game.timesSent("packet", "use"), 2);
    // The gold is the amount that the last reply states. It is not worked out from the prices.
    EXPECT_EQ(player().gold(), 5120);
    EXPECT_TRUE(game.reads("maxNumLabel", "/ 90"));
}

TEST(Bag, UsingAPresentOpensTheFavourScreen) {
    TestGame game;
    game.answer("packet", "list", emptyList);
    game.answer("packet", "list@t=14", R"({"0": "", "1": [{"itemId": 4901, "itemCnt": 3}]})");
    // The bag is opened on its page 3, which shows the gifts, the list with t=14. A present leads
    // to another screen, so nothing may be sent as a use.
    game.open(BagScreen, 3).tap("useBtn").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), FavourScreen);
    EXPECT_EQ(game.timesSent("packet", "use"), 0);
}

TEST(Bag, TidyingOpensTheBagThatIsFull) {
    TestGame game;
    setBagItems(game, stack(198, 1));
    // The full bag is of type 14, while the open page is that of the props. Tidying therefore has
    // to change the page, which the gift's name proves.
    game.answer("packet", "use", R"({"0": "", "5": 1, "6": [{"type": 14, "size": 5, "cost": 30, "curCnt": 50}]})");
    game.answer("packet", "list@t=14", R"({"0": "", "1": [{"itemId": 331, "itemCnt": 1}]})");
    game.open(BagScreen).tap("useBtn").tap("整理背包").seconds(1);
    EXPECT_TRUE(game.sees("新春礼包"));
}

TEST(Bag, BagExtensionsNeedEnoughGoldAndAFurtherStep) {
    TestGame game;
    game.open(BagScreen);
    // With 49 gold the extension cannot be paid, and the hint takes the place of the request.
    player().updateMoney({.gold = 49});
    game.tap("extendBtn").tap("确定");
    EXPECT_TRUE(game.sees("元宝不足"));
    // A price of -1 stands for a bag that has no further step. Here it is set directly in the
    // loaded bag.
    bag().capacity(BagKind::Prop).nextExtensionGoldPrice = -1;
    game.tap("extendBtn");
    EXPECT_TRUE(game.sees("道具背包空间已达上限"));
    EXPECT_EQ(game.timesSent("packet", "extend"), 0);
}

TEST(Bag, AFailedBagExtensionCanBeRepeated) {
    for (const char* failure : {"#refuse 300018", "#cut"}) {
        SCOPED_TRACE(failure);
        TestGame game;
        game.answer("packet", "extend", failure).open(BagScreen).tap("extendBtn").tap("确定").seconds(3);
        // Neither slots nor gold may change before a reply has confirmed the extension.
        EXPECT_TRUE(game.reads("maxNumLabel", "/ 80"));
        EXPECT_EQ(player().gold(), 5280);
        if (game.sees("确定")) game.tap("确定").seconds(0.5);  // The server's message stays until it is confirmed.
        // "1" is the new number of slots, "3" the gold that is left and "4" the next price.
        game.answer("packet", "extend", R"({"0": "", "1": 90, "3": 5230, "4": 60, "5": 10})");
        game.tap("extendBtn").tap("确定").frames(20);
        EXPECT_TRUE(game.reads("maxNumLabel", "/ 90"));
        EXPECT_EQ(game.sent("packet", "extend")["type"].toJson(), "\"7\"")
            << "The type must be text, as in the request for the list.";
    }
}

// Without a reply the request may have been carried out, so items, slots, prices and money are requested.
TEST(Bag, BagAndMoneyAreReloadedAfterALostReply) {
    TestGame game;
    setBagItems(game, stack(162, 10));
    game.answer("packet", "sell", "#cut").answer("packet", "extend", "#cut").open(BagScreen).tap("extendBtn");
    // The popup is already open, so these answers are used by the reload after the lost reply.
    // They show the state after an extension that was carried out: 90 slots, a next price of 60
    // and 5230 gold.
    game.answer("packet", "list@t=7", R"({"0": "", "3": 90, "4": 60, "5": 10, "1": [{"itemId": 162, "itemCnt": 10}]})");
    game.answer("usr", "playerInfo", R"({"1": {"gold": 5230}})").tap("确定").seconds(1);
    EXPECT_EQ(player().gold(), 5230);
    EXPECT_TRUE(game.reads("maxNumLabel", "/ 90"));
    game.tap("extendBtn");
    EXPECT_TRUE(game.sees("花费  60\n")) << "The price of the next extension must be shown.";

    // The same for a sale: the server has sold the item although its reply is lost, so the
    // reloaded list is empty and the silver has risen.
    game.tap("取消").tap("sellBtn").tap("checkSprite").answer("packet", "list@t=7", emptyList);
    game.answer("usr", "playerInfo", R"({"1": {"silver": 1500}})").tap("confirSellBtn").seconds(1);
    EXPECT_EQ(player().silver(), 1500);
    EXPECT_TRUE(game.sees("没有可以出售的东西"));
}

// The first answer, marked as used once, states 500 silver from before the sale. The level 39
// stands in the other answer, so its appearance shows that the values were requested again after
// the outdated reply.
TEST(Bag, ALateReplyDoesNotOverwriteNewerMoney) {
    TestGame game;
    game.answer("usr", "playerInfo@m=usr",
                "#once\n"
                R"({"1": {"silver": 500}})");
    game.answer("usr", "playerInfo", R"({"1": {"silver": 550, "level": 39}})").open(BagScreen);
    playerStatsRefetch().refetch();
    // The money changes while the request is under way, which is what makes the first answer too
    // old to be used.
    player().updateMoney({.silver = 550});  // Something was sold meanwhile.
    game.pilot.waitUntilVisible("LV.39", 5);
    EXPECT_EQ(player().silver(), 550);
}

TEST(Bag, TheSelectionForSaleSurvivesAResizedWindow) {
    TestGame game;
    setBagItems(game, stack(4001, 2) + "," + stack(162, 45) + "," + stack(163, 20));
    game.open(BagScreen).tap("sellBtn").tap("胡麻饼").tap("热馒头");
    app().resizeWindow(640, 1200);
    game.seconds(1);
    // The new height proves that the scene has really followed the window. Otherwise the kept
    // selection would mean nothing.
    EXPECT_EQ(scenes().topScene()->size().height, 1200);
    EXPECT_TRUE(game.reads("selectedLabel", "2"));
    game.tap("returnBtn").seconds(1);
    // Closing the sale must leave one scene, so the resize may not have stacked a second one.
    EXPECT_EQ(scenes().sceneCount(), 1);
}

TEST(Bag, ItemStacksAreSoldWhole) {
    TestGame game;
    setBagItems(game, stack(4001, 2) + "," + stack(162, 45) + "," + stack(163, 20));
    // Confirming without a selection gives a hint and sends nothing that could be refused.
    game.answer("packet", "sell", "#refuse 1407").open(BagScreen).tap("sellBtn").tap("confirSellBtn");
    EXPECT_TRUE(game.sees("请至少选择一件物品"));
    game.tap("胡麻饼").tap("热馒头");
    EXPECT_TRUE(game.reads("selectedLabel", "2"));
    // A second tap takes the item out of the selection again, so 45 pieces of item 162 remain.
    game.tap("胡麻饼");
    EXPECT_TRUE(game.reads("selectedLabel", "1"));
    game.tap("iconSprite", "胡麻饼").pilot.expectVisible("infoLabel");
    game.tap("closeBtn").gone("closeBtn");
    EXPECT_TRUE(game.reads("selectedLabel", "1")) << "A tap on the picture must only show details.";
    // The whole stack is counted: 45 pieces at 50 silver each make 2250.
    EXPECT_TRUE(game.reads("costMaxLabel", "2250"));
    game.tap("confirSellBtn").frames(10);
    EXPECT_TRUE(game.reads("costMaxLabel", "2250")) << "The selection must stay after a refusal.";
    game.answer("packet", "sell", "#cut").tap("confirSellBtn").frames(20);
    EXPECT_TRUE(game.reads("costMaxLabel", "2250")) << "The selection must stay after a lost connection.";
    game.answer("packet", "sell", R"({"0": "", "1": 2250, "2": 900000})").tap("confirSellBtn").frames(20);
    // The request names the id alone and no number, as a stack is always sold whole.
    EXPECT_EQ(game.sent("packet", "sell")["ids"].toString(), "162");
    // "2" in the reply is the player's new silver, which replaces the old amount; the 2250 in "1"
    // is not added to it.
    EXPECT_EQ(player().silver(), 900000);
    game.tap("returnBtn").gone("confirSellBtn");
    EXPECT_TRUE(game.sees("招贤令"));
    // No new list was prepared for the sold stack, so the bag has to remove it by itself.
    EXPECT_FALSE(game.sees("热馒头"));
}

// A book of the highest level is turned away without a request. Otherwise the server is asked, and
// its reply opens a popup or leads to a hint. After a refusal or an error the button must work
// again, so those cases tap twice and expect two requests.
TEST(Bag, TheServerDecidesWhetherABookCanBeUpgraded) {
    const struct {
        const char *button, *request;
        std::string book, reply;
        const char* seen;  // An empty text stands for a popup, which the back key closes.
        int asked = 1;
    } cases[] = {
        {"强化", "lvUp", R"("level": 44)", R"({"0": "", "1": {"lv": 44}, "2": 777})", ""},
        {"强化", "lvUp", R"("level": 45)", "", "该武学已强化至顶级", 0},
        {"精炼", "propUp", R"("level": 1)", R"({"0": "", "allow": 1})", ""},
        {"精炼", "propUp", R"("level": 1)", R"({"0": "", "allow": 0})", "该武学无法精炼"},
        {"强化", "lvUp", R"("level": 1)", "#refuse 1407", "强化", 2},
        {"精炼", "propUp", R"("level": 1)", "#status 502", "精炼", 2},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.request + c.book + c.reply);
        TestGame game;
        game.answer("packet", "list", emptyList).answer("gong", c.request, c.reply);
        game.answer("packet", "list@t=4", books(R"({"_id": "a", "resId": 2007, "star": 5, )" + c.book + "}"));
        game.open(BagScreen, 2).tap(c.button).seconds(0.5);
        if (c.asked > 1) game.tap(c.button).seconds(0.5);
        EXPECT_TRUE(!*c.seen || game.sees(c.seen));
        game.back().seconds(0.5);
        // The back key closes a popup and stays in the bag. If a hint was shown instead, no popup
        // is open and the key leads to the home screen.
        EXPECT_EQ(navigator().currentScreenId(), *c.seen ? HomeScreen : BagScreen);
        EXPECT_EQ(game.timesSent("gong", c.request), c.asked);
        // Without a request there is no "op" to read and the value is 0, so the comparison with
        // asked > 0 fits both cases.
        EXPECT_EQ(game.sent("gong", c.request)["op"].toInt(), c.asked > 0);
        // One reply carries 777 silver. The player may have that amount in this case and in no
        // other.
        EXPECT_EQ(player().silver() == 777, c.reply.ends_with("777}"));
    }
}

TEST(Bag, BooksSellForMoreAfterTheyWereTrained) {
    TestGame game;
    game.answer("packet", "list", emptyList);
    // Book c has a position and a wearer, so it is left out of the sale but still takes up a slot.
    game.answer("packet", "list@t=4", books(R"({"_id": "a", "resId": 2047, "level": 1, "star": 1, "curExp": 90},
        {"_id": "b", "resId": 2047, "level": 1, "star": 3, "curExp": 4}, {"_id": "c", "resId": 2047, "star": 1, "pos": 2, "cid": 107})"));
    game.answer("gong", "sell", R"({"0": "", "1": 1, "2": 2})").open(BagScreen, 2);
    const auto wares = bag().sellableItems(BagKind::Book);
    // The size is asserted, as the next lines read both entries.
    ASSERT_EQ(wares.size(), 2u) << "A worn book must not be for sale.";
    const long long alone = Item::fromItemTable(2047).row()["price"].toLong();
    EXPECT_EQ(wares[0].unitSilverOrExperience, alone);
    // Book b has spent 16 points on its level and holds 4 more, so (16 + 4) * 5 * 2 = 200 silver
    // are added. Book a, with one star, is worth no more than the price in the table in spite of
    // its points.
    EXPECT_EQ(wares[1].unitSilverOrExperience, alone + (16 + 4) * 5 * 2) << "16 points were needed for the level.";

    game.tap("sellBtn").tap("checkSprite").tap("confirSellBtn").frames(20);
    EXPECT_EQ(game.sent("gong", "sell")["cids"].toString(), "a");
    // Books b and c remain, and the worn one counts as well.
    EXPECT_EQ(bag().usedSlots(BagKind::Book), 2);
    EXPECT_EQ(player().silver(), 2);
}

// Counts the nodes of the whole scene for 20 and for 2000 entries. The difference may be at most
// 30, so rows cannot be created for entries outside the view.
TEST(Bag, ALongBagCreatesNoMoreRowsThanAShortOne) {
    const auto nodes = [](int entries) {
        std::string items;
        // The ids run through 4001 to 4008 again and again, while the numbers grow from 1, so no
        // two stacks are equal.
        for (int i = 0; i < entries; ++i) items += (i ? "," : "") + stack(4001 + i % 8, i + 1);
        TestGame game;
        setBagItems(game, items);
        game.open(BagScreen);
        EXPECT_TRUE(game.reads("curNumLabel", std::to_string(entries)));
        // A lambda cannot call itself by name, so it is handed to itself as the first argument.
        // Each node counts as one plus its descendants.
        const auto count = [](const auto& self, const Node& node) -> int {
            int all = 1;
            for (const auto& child : node.children()) all += self(self, *child);
            return all;
        };
        return count(count, *scenes().topScene());
    };
    EXPECT_NEAR(nodes(2000), nodes(20), 30);
}

TEST_F(BagServers, PlayersCannotTakeTheNameOfAnother) {
    constexpr int renames = 4029;
    // Two of the items are given, one for the refused attempt and one for the accepted one.
    player.addRewards(itemRecord(ItemKind::Prop, renames, 2));
    const auto rename = [&](const char* name) {
        const Json usualReply = Json::parse(R"({"0": "", "2": []})");
        return handleAsTransaction(player, "packet.use", Json::object({{"id", renames}, {"num", 1}, {"name", name}}),
                                   usualReply);
    };
    EXPECT_NE(rename("柳随风")["err"].toString(), "");
    EXPECT_EQ(rename("柳随云")["err"].toString(), "");
    // The name is read from the record itself, so a friendly reply alone is not enough.
    EXPECT_EQ(player["name"].toString(), "柳随云");
}

// Each effect is measured through the request that a player would feel it in, before and after the
// use. Two tokens are used at once, so 2 more attempts mean one for each token and 20 more energy
// mean ten.
TEST_F(BagServers, TokensHaveTheirStatedEffect) {
    const auto elite = [&] { return ask("actbattle.elite")["2"]["surplusCnt"].toInt(); };
    const auto ascents = [&] { return ask("swordfight.enterSword")["resetTimes"].toInt(); };
    const auto experience = [&] {
        // The reward list names its currencies by id, and the experience has the id 6.
        for (const Json& coin : ask("battle.pve", {{"id", 110101}, {"type", 1}})["4"])
            if (coin["id"].toInt() == 6) return coin["n"].toInt();
        return 0;
    };
    const auto tries = [&] { return ask("battle.field", {{"id", 1101}})["1"]["110101"]["cnt"].toInt(); };
    const auto energy = [&] { return ask("usr.playerInfo")["1"]["resisVal"][0].toInt(); };
    const struct {
        int token;
        std::function<int()> measure;
        std::function<int(int)> becomes;
    } cases[] = {{184, elite, [](int before) { return before + 2; }},
                 {185, energy, [](int before) { return before + 20; }},
                 {186, ascents, [](int before) { return before + 2; }},
                 {192, experience, [](int before) { return before * 2; }},
                 {4016, tries, [](int) { return 99; }}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.token);
        player.addRewards(itemRecord(7, one.token, 2));
        // Measured after the tokens were given and before they are used, so that the difference
        // comes from the use alone.
        const int before = one.measure();
        EXPECT_EQ(ask("packet.use", {{"id", one.token}, {"num", 2}})["0"].toString(), "");
        EXPECT_EQ(one.measure(), one.becomes(before));
    }
}

// Goes through the whole item table, so new boxes and chests are checked without a change here. A
// box lets the player choose one of its things, which the last one stands for, and a chest needs a
// key.
TEST_F(BagServers, BoxesChestsAndCharmsGiveTheirStatedItems) {
    int boxes = 0, chests = 0;
    for (const Json& item : designTable("data_item_item").rows()) {
        const bool chosen = item["effecttype"].toInt() == 9 || item["effecttype"].toInt() == 10;
        // The key is the first entry of "expend", and 0 means that none is needed.
        const int key = item["expend"][0].toInt();
        if (!chosen && !key) continue;
        SCOPED_TRACE(item["name"].toString());
        chosen ? ++boxes : ++chests;
        player.addRewards(itemRecord(7, item["id"], 1));
        if (key) player.addRewards(itemRecord(7, key, 1));
        // The keys are counted after one was added, so exactly one must be missing after the use.
        const int last = int(item["para2"].listSize()) - 1, keys = int(player.itemCount(key));
        const Json reply = ask("packet.use", {{"id", item["id"]}, {"num", 1}, {"name", item["para2"][last]}});
        ASSERT_GT(reply["2"].listSize(), 0u) << reply;
        EXPECT_EQ(key ? player.itemCount(key) : 0, key ? keys - 1 : 0);
        // What a chest gives is not compared with the table; it has to give something and to take
        // its key.
        if (!chosen) continue;
        EXPECT_EQ(reply["2"].listSize(), 1u);
        // The three lists belong together by position: kind, id and number of the same choice
        // stand at the same index.
        EXPECT_EQ(reply["2"][0]["t"].toInt(), item["para1"][last].toInt());
        EXPECT_EQ(reply["2"][0]["id"].toInt(), item["para2"][last].toInt());
        EXPECT_EQ(reply["2"][0]["n"].toInt(), item["para3"][last].toInt());
    }
    // If the filter above matched nothing, the loop would pass without having checked anything.
    EXPECT_GT(boxes, 0);
    EXPECT_GT(chests, 0);
    const auto petRoom = [&](int places) {
        player["room12"] = Json::object({{"places", places}, {"cost", 50}, {"more", 10}});
    };
    // With no places the reply sets "5", as it does for other full bags. With 50 places the same
    // charm gives a pet.
    petRoom(0);
    EXPECT_TRUE(ask("packet.use", {{"id", 9501}, {"num", 1}})["5"].toBool()) << "The pet bag has no free slot.";
    petRoom(50);
    const Json called = ask("packet.use", {{"id", 9501}, {"num", 1}});
    EXPECT_EQ(called["2"][0]["t"].toInt(), int(ItemKind::Pet)) << "A charm must give a pet: " << called;
}

TEST_F(BagServers, OnlyGiftPacksThatCanBeOpenedMarkTheBag) {
    // Item 4901 is a present that is not opened, 306 needs a higher level, and 331 can be opened
    // at once.
    constexpr int ofLevel40 = 306, ofNewYear = 331, cake = 4901;
    const auto marks = [&](int gift) {
        player.addRewards(itemRecord(ItemKind::Gift, gift, 1));
        return ask("usr.playerInfo")["2"][19].toInt();
    };
    // The bag starts empty and the gifts pile up in it from call to call, so the one that sets the
    // mark has to come last.
    player["bag14"] = Json::array({});
    EXPECT_EQ(marks(cake), 0);
    EXPECT_EQ(marks(ofLevel40), 0);
    EXPECT_EQ(marks(ofNewYear), 1);
}

TEST(Bag, InvalidPlayerNamesAreRejected) {
    TestGame game;
    player().updateStats({.name = "云中客"});
    Stand& stand = game.show<Stand>();
    std::string chosen;
    // The popup stands alone without a bag, and the callback writes the accepted name into chosen.
    auto& box = stand.open<NewNamePopup>({.onConfirm = [&](const std::string& name) { chosen = name; }});
    auto& field = box.ui.get<TextField>("nameField");
    // The blocked text is taken from the game's own table, so the case follows its contents.
    const std::string blocked = table("data_pingbi_pingbi").onlyRow()["words"].toString();
    const struct {
        std::string name;
        const char* seen;
        // Tells whether the entered text stays for correction. After blocked content the field is
        // emptied instead.
        bool stays = true;
    } cases[] = {{"", "名号不能为空"},
                 {"云", "名号须有2到9个字"},
                 {"一二三四五六七八九十", "名号须有2到9个字"},
                 {"  ", "内容含有敏感字", false},
                 {"云" + blocked, "内容含有敏感字", false},
                 {"云中客", "新名号不能与原名号相同"}};
    for (const auto& c : cases) {
        field.setText(c.name);
        game.tap("confirmBtn");
        EXPECT_TRUE(game.sees(c.seen)) << c.name;
        EXPECT_EQ(field.text(), c.stays ? c.name : "");
        // Two neighbouring cases expect the same text, so without this pause an earlier message
        // could satisfy the later check.
        game.seconds(2.5);
    }
    // Nine characters are the longest name allowed; ten were refused above.
    field.setText("一二三四五六七八九");
    game.tap("confirmBtn").tap("取消");
    EXPECT_EQ(chosen, "");
    EXPECT_EQ(field.text(), "一二三四五六七八九") << "cancelling keeps the entered name";
    game.tap("confirmBtn").tap("确定").seconds(0.3);
    EXPECT_EQ(chosen, "一二三四五六七八九");
    EXPECT_FALSE(game.sees("nameField"));
}
