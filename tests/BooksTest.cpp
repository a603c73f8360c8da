/*
 * Checks how books gain levels, are refined and are worn, partly by calling the calculating
 * functions directly and partly by tapping through the screens. The state exists twice: in the
 * servers' account, which tests read and change through the game object, and in the player's own
 * copy, which the screens show. A UI test prepares the account or a canned answer, taps, lets time
 * pass and then compares the copies. Unless a test changes it, book1 starts with 310 experience in
 * its level and a propsN of 7.
 */
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "game/Skill/BookGrowth.h"
#include "game/Skill/Books.h"
#include "net/RequestFeedback.h"
#include "tests/TestGame.h"
#include "ui/NetworkFeedback.h"

namespace {

// The player has progressed far and opens the books. 百鸟朝凤枪, which the second hero wears, has level 24.
struct BooksTest : testing::Test {
    BooksTest() { game.open(ScreenId::BagScreen, 2).seconds(0.5); }

    // The result of find is dereferenced unchecked, so the book must exist. For a book that may be
    // gone, compare find with nullptr instead, as the feeding test does.
    const OwnedItem& book(const char* object) { return *player().books().find(object); }
    void openStrengthenPopup() { game.tap("qianghuaBtn").seconds(1); }

    TestGame game;
};

// The record has no _id and joins no inventory, so it suits functions that need nothing but the
// book itself.
OwnedItem bookWith(const char* record) {
    return {ItemKind::Book, Json::parse(record)};
}

}  // namespace

// In the first case 100 + 1000 experience leaves 444 at level 6, so the step from level 5 takes
// 656. Silver is charged per point gained, 10 there and 20 in the third case, where the full ten
// million points are paid for although the book stops at level 45.
TEST_F(BooksTest, ExperienceRaisesABookUpToItsHighestLevel) {
    const struct {
        const char* book;
        long long gained;
        int level;
        double exp;  // -1 accepts any remainder.
        long long silver;
    } cases[] = {
        {R"({"resId": 2031, "star": 3, "level": 5, "curExp": 100})", 1000, 6, 444, 10000},
        {R"({"resId": 2031, "star": 3, "level": 5, "curExp": 100})", 0, 5, 100, 0},
        {R"({"resId": 2007, "star": 5, "level": 44, "curExp": 0})", 10'000'000, 45, -1, 200'000'000},
        {R"({"resId": 2047, "star": 1, "level": 3, "curExp": 0})", 0, 3, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.book);
        const OwnedItem one = bookWith(c.book);
        const LevelProgress next = bookProgress(one, c.gained);
        EXPECT_EQ(next.level, c.level);
        if (c.exp >= 0) {
            EXPECT_EQ(next.experienceInLevel, c.exp);
        }
        EXPECT_EQ(bookFeedingCostSilver(one, c.gained), c.silver);
    }
}

TEST_F(BooksTest, OnlyBooksThatNobodyNeedsAreOfferedAsFood) {
    // The plain, worn and refined books share resId and star, so only the wearer or the refining
    // can rule out the latter two. The book to be fed is in the list as well and must not be
    // offered to itself.
    player().books().load(Json::parse(R"([
        {"_id": "self", "resId": 2047, "star": 1},
        {"_id": "plain", "resId": 2049, "star": 2},
        {"_id": "worn", "resId": 2049, "star": 2, "cid": 107, "pos": 2},
        {"_id": "refined", "resId": 2049, "star": 2, "propsN": 1},
        {"_id": "inner", "resId": 2045, "star": 2},
        {"_id": "precious", "resId": 2007, "star": 5},
        {"_id": "notes", "resId": 5843, "star": 2},
        {"_id": "innerNotes", "resId": 5842, "star": 2}])"));
    std::vector<std::string> foods;
    for (const OwnedItem& food : bookFoodFor(book("self"))) foods.push_back(food.instanceId.text());
    EXPECT_EQ(foods, (std::vector<std::string>{"plain", "notes"}));
}

TEST_F(BooksTest, FeedingABookRaisesItsLevelAndThePlayersPower) {
    game.account("bag4", Json::parse(R"([
        {"_id": "book1", "resId": 2007, "star": 5, "level": 3, "curExp": 0, "cid": 107, "pos": 2, "subpos": 6, "propsN": 0,
         "baseRate": [0, 1700, 0, 0]},
        {"_id": "b", "resId": 5845, "star": 4, "level": 0, "curExp": 0, "subpos": 102, "baseRate": [0, 0, 0, 0]}])"));
    // The line above changes the account alone. Without this mark the popup could still work with
    // the books loaded earlier.
    player().markItemsOutdated(ItemKind::Book);
    const long long silver = player().silver(), power = game.account("attack").toLong();
    openStrengthenPopup();
    game.tap("autoBtn").seconds(0.5).tap("feedBtn").seconds(3);
    EXPECT_GT(book("book1").level, 3);
    // The property grows by 100 a level: at level 3 it is 1400 + 300 = 1700, the value given in
    // the record above.
    EXPECT_EQ(book("book1").record["baseRate"][1].toInt(), 1400 + 100 * book("book1").level);
    EXPECT_EQ(player().books().find("b"), nullptr);
    // The eaten book is worth 2000 experience, at 20 silver a point for this book, so 40000 silver
    // is taken.
    EXPECT_EQ(player().silver(), silver - 2000 * 20);
    EXPECT_GT(game.account("attack").toLong(), power);
    EXPECT_EQ(player().power(), game.account("attack").toLong());

    EXPECT_EQ(game.storedItem(BagKind::Book, "book1")["level"].toInt(), book("book1").level)
        << "The servers must have the same level.";
}

// Both failures happen before the servers feed anything: the first is a refusal with a message to
// close, the second a cut connection. The 390 experience of the selection must survive both, and
// the book must stay at 310.
TEST_F(BooksTest, AFailedFeedingKeepsTheSelectedBooks) {
    openStrengthenPopup();
    game.tap("autoBtn").seconds(0.5);
    game.answer("gong", "lvUp", "#refuse 100005").tap("feedBtn").seconds(1);
    EXPECT_TRUE(game.sees("银币不足"));
    game.tap("确定").seconds(0.5);
    EXPECT_TRUE(game.reads("gainLabel", "经验值：390"));
    game.answer("gong", "lvUp", "#cut").tap("feedBtn").seconds(2);
    EXPECT_TRUE(game.reads("gainLabel", "经验值：390")) << "Nothing was fed, so the selection must stay.";
    EXPECT_EQ(book("book1").experienceSinceLevelUp, 310);
}

TEST_F(BooksTest, FedBooksAreGoneEvenIfTheReplyIsLost) {
    openStrengthenPopup();
    game.tap("autoBtn").seconds(0.5);
    // Unlike a cut request, a lost one is carried out and only its reply is missing. The client
    // has to find out that the book now has 310 + 390 = 700 experience, and must clear the
    // selection because those books no longer exist.
    game.answer("gong", "lvUp", "#lost").tap("feedBtn").seconds(2);
    EXPECT_TRUE(game.reads("gainLabel", "经验值：0"));
    EXPECT_EQ(book("book1").experienceSinceLevelUp, 310 + 390);
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
}

// The book was fed and refined on another device.
TEST_F(BooksTest, BooksChangedOnAnotherDeviceAreUpdated) {
    // Only the stored item changes and nothing is marked as outdated, so opening the popup itself
    // has to bring the new level.
    game.changeStoredItem(BagKind::Book, "book1", {{"level", 30}, {"propsN", 9}});
    openStrengthenPopup();
    EXPECT_TRUE(game.reads("levelLabel", "LV.30"));
    game.tap("closeBtn").seconds(0.5);
    EXPECT_TRUE(game.reads("lvLabel", "LV.30 品级50", "百鸟朝凤枪"));
    game.tap("jinglianBtn").seconds(1).tap("closeBtn").seconds(0.5);
    EXPECT_EQ(book("book1").record["propsN"].toInt(), 9);
}

TEST_F(BooksTest, TheSimplestBooksCannotBeStrengthened) {
    game.account("bag4", Json::parse(R"([{"_id": "plain", "resId": 2047, "level": 1, "star": 1, "subpos": 6}])"));
    player().books().markOutdated();
    // Leaving for the home screen and returning builds the bag anew from the replaced list.
    game.open(ScreenId::HomeScreen).open(ScreenId::BagScreen, 2).seconds(0.5);
    EXPECT_FALSE(canGainLevels(book("plain")));
    openStrengthenPopup();
    EXPECT_TRUE(game.sees("该武学过于粗浅，无法强化"));
    EXPECT_EQ(game.timesSent("gong", "lvUp"), 0);
}

// Going back drops the ticked book, so the gain stays 0. After confirming, only the second choice
// counts, with 50 experience.
TEST_F(BooksTest, OnlyAConfirmedSelectionOfFoodCounts) {
    openStrengthenPopup();
    game.tap("food1").seconds(0.7).tap("checkSprite").frames(2);
    game.back().seconds(0.5);
    EXPECT_TRUE(game.reads("gainLabel", "经验值：0"));
    game.tap("food2").seconds(0.7).tap("checkSprite").frames(2).tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.reads("gainLabel", "经验值：50"));
}

// Refinings go round the three properties. A count of 4 gives 2, 1 and 1, the next is index 4 % 3
// = 1, and one gem is lit for the round begun. A finished round shows no gems, except at the limit
// of 30, where all three stay lit and nothing is next.
TEST_F(BooksTest, RefiningRaisesThePropertiesOfABookInTurn) {
    const struct {
        int count;
        std::vector<int> times;
        int next, gems;
    } cases[] = {{0, {0, 0, 0}, 0, 0}, {2, {1, 1, 0}, 2, 2},    {3, {1, 1, 1}, 0, 0},
                 {4, {2, 1, 1}, 1, 1}, {29, {10, 10, 9}, 2, 2}, {30, {10, 10, 10}, -1, 3}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.count);
        const auto all = refinedProperties(bookWith(R"({"resId": 2007, "star": 5})"), c.count);
        ASSERT_EQ(all.size(), c.times.size());
        int gems = 0;
        for (int i = 0; i < int(all.size()); ++i) {
            EXPECT_EQ(all[std::size_t(i)].refineCount, c.times[std::size_t(i)]) << i;
            // A next of -1 matches no index, so at the limit every property must deny being next.
            EXPECT_EQ(all[std::size_t(i)].isNext, i == c.next) << i;
            gems += all[std::size_t(i)].wasRaisedThisCycle;
        }
        EXPECT_EQ(gems, c.gems);
    }
    EXPECT_TRUE(refinedProperties(bookWith(R"({"resId": 2035, "star": 3})"), 0).empty())
        << "This book cannot be refined.";
}

TEST_F(BooksTest, RefiningABookTakesItsPriceUntilTheMaterialIsSpent) {
    game.account("bag7", Json::parse(R"([{"itemId": 4077, "itemCnt": 7}])"));
    const long long silver = player().silver();
    game.tap("jinglianBtn").seconds(1);
    // The first tap opened the popup; this one hits the button of the same name inside it and
    // refines.
    game.tap("jinglianBtn").seconds(2);
    EXPECT_EQ(book("book1").record["propsN"].toInt(), 8);
    EXPECT_EQ(player().silver(), silver - 6000);
    game.tapAndWait("jinglianBtn");
    // One request came from opening the popup and two from refining. The last is sent although the
    // material is short, and it changes neither the book nor the silver.
    EXPECT_EQ(game.timesSent("gong", "propUp"), 3) << "The servers must decide whether there is enough.";
    EXPECT_EQ(game.storedItem(BagKind::Book, "book1")["propsN"].toInt(), 8);
    EXPECT_EQ(game.account("silver").toLong(), silver - 6000);
}

// Compendiums replace missing material, and the player sees how many are taken.
TEST_F(BooksTest, CompendiumsReplaceMissingMaterial) {
    game.account("bag7", Json::parse(R"([{"itemId": 4077, "itemCnt": 2}, {"itemId": 5849, "itemCnt": 5}])"));
    game.tap("jinglianBtn").seconds(1);
    EXPECT_TRUE(game.sees("2/2"));
    EXPECT_TRUE(game.sees("5/4"));
    game.tap("jinglianBtn").seconds(2);
    EXPECT_EQ(book("book1").record["propsN"].toInt(), 8);
    // All 2 pieces of material and 4 of the 5 compendiums are used. One compendium is left, and
    // the used-up material has no entry with a count of 0.
    EXPECT_EQ(game.account("bag7").toJson(), R"([{"itemId":5849,"itemCnt":1}])");
}

TEST_F(BooksTest, ARefusedRefiningChangesNothing) {
    setRequestFeedback(std::make_unique<NetworkFeedback>([] {}));
    game.tap("jinglianBtn").seconds(1);
    // The canned answer applies to requests with op=2 only, so the request that opens the popup is
    // still answered normally.
    game.answer("gong", "propUp@op=2", R"({"err": "", "errCode": 1000011, "errmsg": "今日不宜精炼"})");
    game.tap("jinglianBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("今日不宜精炼"));
    EXPECT_TRUE(game.sees("百鸟朝凤枪 +2"));
    EXPECT_EQ(book("book1").record["propsN"].toInt(), 7);
}

TEST_F(BooksTest, ARefiningWithALostReplyIsLookedUp) {
    game.tap("jinglianBtn").seconds(1);
    game.answer("gong", "propUp@op=2", "#cut").tap("jinglianBtn").seconds(2);
    // Opening, the cut refining and the lookup make three. The cut request never took effect, so
    // the lookup finds propsN still at 7.
    EXPECT_EQ(game.timesSent("gong", "propUp"), 3) << "The state of the book must be requested.";
    game.tap("closeBtn").gone("closeBtn");
    EXPECT_EQ(book("book1").record["propsN"].toInt(), 7);
}

TEST_F(BooksTest, TheLineUpShowsABookAndTakesItOff) {
    game.open(ScreenId::LineUpScreen, Json::object({{"pos", 2}})).seconds(1);
    game.tap("百鸟朝凤枪").seconds(0.7);
    EXPECT_TRUE(game.sees("武学信息"));
    EXPECT_EQ(game.node("heroLabel").displayedText(), "赵云") << "This hero has a fate with the book.";
    game.tap("qiangHuBtn").seconds(1);
    EXPECT_TRUE(game.sees("武学强化"));
    game.tap("closeBtn").seconds(0.7);
    EXPECT_FALSE(game.sees("武学信息")) << "The details were outdated, so they must be closed.";
    game.tap("百鸟朝凤枪").seconds(0.7).tap("takeOffBtn").seconds(1);
    // A wearerCardId of 0 means that nobody wears the book. It stays in the inventory, so looking
    // it up is still valid here.
    EXPECT_EQ(book("book1").wearerCardId, 0);
    EXPECT_FALSE(game.sees("武学信息"));
    EXPECT_FALSE(game.sees("百鸟朝凤枪")) << "The slot must be empty.";
}
