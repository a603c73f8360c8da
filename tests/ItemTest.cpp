/*
 * Checks how items are looked up, shown, read from JSON and counted. An Item is little more than a
 * kind and an id; its name, quality and pictures come from tables, and for the player's own figure
 * from the logged-in role. Reward JSON becomes item stacks, which can be merged, while BagContents
 * keeps counts by id and BagItem tells what fragments make. The player and the log are shared
 * state, so tests that depend on the role call logIn first, and the log test compares against the
 * number of lines before its lookups.
 */
#include <gtest/gtest.h>

#include "data/BagItem.h"
#include "data/FighterDefinition.h"
#include "data/Player.h"
#include "engine/Log.h"
#include "tests/TemporaryFolder.h"

namespace {

using enum ItemKind;

// Uses the tables of the program; docs/world.md explains the ids.
class ItemTest : public testing::Test {
protected:
    // Replaces the role of the shared player. The three numbers are the hero card, the rank and
    // the costume, where 0 means that none is worn.
    void logIn(int card, int cls, int costume) {
        player().clearModelsAndLoadRole(Json::object(
            {{"1", Json::object({{"name", "阿飞"}, {"resId", card}, {"cls", cls}, {"fashionId", costume}})}}));
    }

    // Must stay before the context, which takes it as its data folder and is destroyed first.
    const TemporaryFolder own;
    const Context run{LaunchOptions{.dataFolder = own, .isOffscreen = true}};
};

}  // namespace

TEST_F(ItemTest, EveryKindOfItemHasItsTableAndPictures) {
    // Kind 0 with id 2 gives the same as a Prop. An override changes the quality, here from 1 to
    // 5, but not the name or pictures. Souls and pet fragments borrow the pictures of the hero or
    // pet and add a suffix to its name.
    const struct {
        Item thing;
        const char* name;
        int quality;
        const char *icon, *large;
    } cases[] = {
        {{.kind = Prop, .id = 2}, "银币", 4, "items/icon/yinbi.png", "items/large/yinbi.png"},
        {{.kind = ItemKind(0), .id = 2}, "银币", 4, "items/icon/yinbi.png", "items/large/yinbi.png"},
        {{.kind = Equipment, .id = 1001}, "劈柴刀", 1, "equip/icon/pichaidao.png", "equip/large/pichaidao.png"},
        {{.kind = Equipment, .id = 1001, .qualityOverride = 5},
         "劈柴刀",
         5,
         "equip/icon/pichaidao.png",
         "equip/large/pichaidao.png"},
        {{.kind = Hero, .id = 104}, "关羽", 6, "hero/icon/icon_hero_guanyu.png", "hero/large/hero_guanyu.png"},
        {{.kind = Soul, .id = 104}, "关羽将魂", 6, "hero/icon/icon_hero_guanyu.png", "hero/large/hero_guanyu.png"},
        {{.kind = TrueBody, .id = 7104}, "关羽真身", 6, "hero/icon/icon_hero_guanyu.png", "hero/large/hero_guanyu.png"},
        {{.kind = Pet, .id = 10002}, "灵猴", 3, "pet/icon/pet_icon_01.png", "pet/large/pet_large_01.png"},
        {{.kind = PetFragment, .id = 10002}, "灵猴兽魂", 3, "pet/icon/pet_icon_01.png", "pet/large/pet_large_01.png"},
        {{.kind = Manual, .id = 9001}, "周天星斗图", 5, "cheats/icon/xinfa_9001.png", "cheats/large/xinfa1.png"},
        {{.kind = PetSkill, .id = 1}, "厚生", 4, "pet/skill/pet_skill_21.png", "pet/skill/pet_skill_21.png"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.thing.name(), c.name);
        EXPECT_EQ(c.thing.quality(), c.quality) << c.name;
        EXPECT_EQ(c.thing.iconName(), c.icon);
        EXPECT_EQ(c.thing.largePictureName(), c.large);
    }
    // The id alone decides the kind here: 1001 is equipment, and 104 is the soul of the hero and
    // not the hero.
    EXPECT_EQ(Item::fromItemTable(1001).kind, Equipment);
    EXPECT_EQ(Item::fromItemTable(104).kind, Soul);
}

TEST_F(ItemTest, UnknownItemsArePlaceholdersAndLoggedOnce) {
    for (const ItemKind kind : {Prop, Hero, Manual, Soul}) {
        const Item thing{.kind = kind, .id = 999999};
        // Taken before the first lookup of this kind. The two rounds below make twelve lookups,
        // which together may add one line at most.
        const std::size_t lines = theLog().recentLines().size();
        for (int i = 0; i < 2; ++i) {
            EXPECT_EQ(thing.name(), "未知之物");
            // Joined into one string, so a single comparison shows that all four are empty.
            EXPECT_EQ(thing.description() + thing.iconName() + thing.largePictureName() + thing.halfLengthPictureName(),
                      "");
            EXPECT_EQ(thing.quality(), 1);
        }
        EXPECT_LE(theLog().recentLines().size(), lines + 1);
    }
    EXPECT_TRUE(theLog().recentLinesContain("999999"));
}

TEST_F(ItemTest, ThePlayersFigureHasTheNameAndLooksOfThePlayer) {
    logIn(2, 6, 0);
    // Made once and kept through the costume change below. Its looks are read from the player at
    // each call and not stored in the item.
    const Item self = Item::hero(2);
    EXPECT_EQ(self.name(), "阿飞");
    EXPECT_EQ(self.quality(), 5) << "rank 6 has quality 5";
    EXPECT_EQ(self.iconName(), "hero/icon/icon_hero_nvzhujue3.png");
    EXPECT_EQ(self.largePictureName(), "hero/large/hero_nvzhujue3.png");
    EXPECT_EQ(self.halfLengthPictureName(), "ccs/cardHeros/card_nvzhujue30.png");
    EXPECT_EQ(Item::hero(104).iconName(), "hero/icon/icon_hero_guanyu.png") << "other heroes keep their own rank";

    // Changes the costume alone; card 2 and rank 6 stay as logged in.
    player().updateStats({.costumeId = 1202});
    EXPECT_EQ(self.largePictureName(), "hero/large/shizhuang_01_nv_body.png");
    EXPECT_EQ(self.halfLengthPictureName(), "ccs/cardHeros/shizhuang_01_nv0.png");
    // Carries its own rank and costume, so the lookup has no need of the player's. Costume 0 here
    // means none, although the player wears 1202 at this moment.
    const Item somebodyElse{.kind = Hero, .id = 1, .rank = 0, .costumeId = 0};
    EXPECT_EQ(somebodyElse.largePictureName(), "hero/large/hero_nanzhujue.png")
        << "other players' figures never wear the player's costume";
    // The id is odd, yet the picture is the female one, because the logged-in player has card 2.
    EXPECT_EQ((Item{.kind = Costume, .id = 1201}).halfLengthPictureName(), "ccs/cardHeros/shizhuang_01_nv0.png");
}

TEST_F(ItemTest, FighterDefinitionsAreCompleteForEnemiesAndHighRanks) {
    const FighterDefinition enemy("31011", 7);
    EXPECT_EQ(enemy["name"].toString(), "青州兵");
    EXPECT_EQ(enemy.valueAtRank("skill").toInt(), 102) << "a single entry counts for every rank";
    EXPECT_FALSE(enemy.description().empty());
    // Rank 10 lies past the end of the skill list, which must not give null or read beyond it.
    const FighterDefinition hero(101, 10);
    EXPECT_GT(hero.valueAtRank("skill").toInt(), 0) << "ranks beyond the list use its last entry";
    EXPECT_EQ(hero.quality(), 6);
    // An unknown id gives a definition that answers with null and empty values, so callers can ask
    // without checking first.
    EXPECT_FALSE(FighterDefinition(8).isKnown());
    EXPECT_TRUE(FighterDefinition(8).valueAtRank("skill").isNull());
    EXPECT_TRUE(FighterDefinition(8).possibleFateIds().empty());
}

TEST_F(ItemTest, CostumesHaveTheQualityOfTheirKind) {
    // The override of 1 is ignored for a costume, while equipment takes its override of 5.
    EXPECT_EQ((Item{.kind = Costume, .id = 1201, .qualityOverride = 1}).quality(), 3);
    EXPECT_EQ((Item{.kind = Equipment, .id = 1001, .qualityOverride = 5}).quality(), 5);
}

TEST_F(ItemTest, RewardsAreReadFromEveryForm) {
    const ItemStack silver{{.kind = Prop, .id = 2}, 500}, sword{{.kind = Equipment, .id = 1001}, 1};
    // Field names vary and numbers may be strings. Without a type, the item table decides, and
    // without a count it is 1, so {"itemId": 1001} is one sword. Where a row has reward lists, its
    // own id 9 is not a reward. Entries with id 0, empty objects, null and plain strings are
    // skipped, but a negative count is kept.
    const struct {
        const char* json;
        std::vector<ItemStack> rewards;
    } cases[] = {
        {R"([{"id": 2, "t": 7, "n": 500}, {"id": 1001, "t": 1, "n": 1}])", {silver, sword}},
        {R"([{"id": "2", "type": "7", "num": "500"}])", {silver}},
        {R"({"id": 2, "type": 7, "num": 500})", {silver}},
        {R"([{"itemId": 2, "itemCnt": 500}, {"itemId": 1001}])", {silver, sword}},
        {R"({"itemType": [7, 1], "itemId": [2, 1001], "itemCnt": [500, 1]})", {silver, sword}},
        {R"({"id": 9, "type": 3, "rewardTypes": 7, "rewardIds": 2, "rewardNums": 500})", {silver}},
        {R"({"id": 9, "num": 2, "arr_type": [7, 1], "arr_item": [2, 1001], "arr_num": [500, 1]})", {silver, sword}},
        {R"([{"id": 0, "t": 7, "n": 5}, {}, null, "x"])", {}},
        {R"([{"id": 2, "t": 7, "n": -3}])", {{{.kind = Prop, .id = 2}, -3}}},
        {"[]", {}},
        {"{}", {}},
        {"null", {}},
    };
    for (const auto& c : cases) EXPECT_EQ(itemStacksFrom(Json::parse(c.json)), c.rewards) << c.json;

    // The single type 7 serves both ids, while the count list covers just the first.
    const Json row = Json::parse(R"({"arr_type2": 7, "arr_item2": [2, 2], "arr_num2": [500], "drops": [1001]})");
    EXPECT_EQ(itemStacksInRow(row, {"arr_type2", "arr_item2", "arr_num2"}).size(), 2u);
    EXPECT_EQ(itemStacksInRow(row, {"arr_type2", "arr_item2", "arr_num2"})[1].count, 0) << "a missing count is 0";
    // No count column is named here, so the count is 1, unlike the 0 for a list that is too short.
    // The row has no "kinds" either, so the item table makes 1001 a sword.
    EXPECT_EQ(itemStacksInRow(row, {"kinds", "drops"}), std::vector{sword});
}

TEST_F(ItemTest, HugeItemCountsAreAddedWithoutOverflow) {
    // The count is the largest long long; adding even 1 to it would overflow.
    const Json most = Json::parse(R"({"id": 2, "t": 7, "n": 9223372036854775807})");
    std::vector<ItemStack> all = itemStacksFrom(std::vector<Json>(10'000, most));
    ASSERT_EQ(all.size(), 10'000u);
    // Built directly and not read from JSON, so the full maximum reaches mergedStacks without
    // passing through the parser.
    all.push_back({Item::fromItemTable(2), std::numeric_limits<long long>::max()});
    ASSERT_EQ(mergedStacks(all).size(), 1u);
    // Can hold only if the parser lowers huge counts, since no sum could exceed the largest long
    // long. The sum of 10,001 stacks must not wrap to a negative number either.
    EXPECT_GT(mergedStacks(all)[0].count, all[0].count);

    BagContents items;
    items.load(Json::parse(R"([{"itemId": 2, "itemCnt": 9223372036854775807}])"));
    // Adds a second huge count to the one loaded; a sum that wrapped would be negative.
    items.changeCount(2, all[0].count);
    EXPECT_GT(items.count(2), 0);
}

TEST_F(ItemTest, LongCountsAreAbbreviatedAndEarlierOnIcons) {
    // 万 is 10,000 with two decimals and 亿 is 100,000,000 with one. Digits are cut off, not
    // rounded: 12,345 gives 1.23万 and 99,999,999 stays at 9999.99万. Exact multiples show no
    // decimals, but 10,050 keeps its zeros as 1.00万.
    const struct {
        long long count;
        const char *text, *onIcon;
    } cases[] = {
        {0, "0", "0"},
        {9'999, "9999", "9999"},
        {10'000, "10000", "1万"},
        {10'050, "10050", "1.00万"},
        {10'500, "10500", "1.05万"},
        {12'345, "12345", "1.23万"},
        {99'999, "99999", "9.99万"},
        {100'000, "10万", "10万"},
        {123'456, "12.34万", "12.34万"},
        {99'999'999, "9999.99万", "9999.99万"},
        {100'000'000, "1亿", "1亿"},
        {150'000'000, "1.5亿", "1.5亿"},
        {123'456'789, "1.2亿", "1.2亿"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(abbreviateAboveFiveDigits(c.count), c.text);
        EXPECT_EQ(abbreviateAboveFourDigits(c.count), c.onIcon);
    }
}

TEST_F(ItemTest, FragmentsKnowWhatTheyMake) {
    // The player's figure matters below, because a costume has one id for each figure and card 2
    // takes the even one.
    logIn(2, 0, 0);
    EXPECT_EQ(BagItem(101).assembledItem(), Item::hero(101));
    EXPECT_EQ(BagItem(101).fragmentsPerAssembly(), 80);
    EXPECT_EQ(BagItem(2101).assembledItem(), (Item{.kind = Book, .id = 2001}));
    const Item costume = BagItem(1181).assembledItem();
    EXPECT_EQ(costume.kind, Costume);
    EXPECT_EQ(costume.id % 2, 0) << "the costume fits the player's female figure";
    // Item 2 is no fragment, so it makes the default Item, and no number of them is enough, not
    // even 99.
    EXPECT_EQ(BagItem(2).assembledItem(), Item());
    EXPECT_FALSE(BagItem(2, 99).hasEnoughFragments());
    EXPECT_EQ(BagItem(301).contentsOrChoices().size(), 3u);
    EXPECT_TRUE(BagItem(2).contentsOrChoices().empty());
}

TEST_F(ItemTest, UsedUpItemsDisappearAndCompleteFragmentsComeFirst) {
    BagContents souls;
    souls.load(Json::parse(
        R"([{"itemId": 159, "itemCnt": 1}, {"itemId": 101, "itemCnt": 79}, {"itemId": 147, "itemCnt": 500}])"));
    std::vector<int> order;
    for (const BagItem& soul : souls.fragmentsReadyFirst()) order.push_back(soul.id);
    // With 500, soul 147 can be assembled and leads. Soul 101 has 79 of the 80 it needs and waits
    // behind it.
    EXPECT_EQ(order, (std::vector{147, 101, 159}));

    // The eightieth fragment completes 101, which now comes even before 147.
    souls.changeCount(101, 1);
    EXPECT_EQ(souls.fragmentsReadyFirst()[0].id, 101);
    // Takes 80 from 80, which removes the entry instead of leaving it at 0.
    souls.changeCount(101, -80);
    // An id that the bag does not hold yet gets a new entry.
    souls.changeCount(102, 3);
    // Taking from an id that is not held must not create an entry with a negative count.
    souls.changeCount(103, -1);
    EXPECT_EQ(souls.count(101), 0);
    EXPECT_EQ(souls.count(102), 3);
    // Left are 159, 147 and the new 102; neither 101 nor 103 has an entry.
    EXPECT_EQ(souls.all().size(), 3u);
}
