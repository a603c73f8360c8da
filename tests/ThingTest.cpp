/*
 * Reads names, qualities, pictures, rewards and counts of things in the game and compares them
 * with known values. The fixture starts a Context on a temporary data folder and the program's own
 * tables, so a change in those tables can change what is expected here. Things are described by
 * kind and id and look up the rest. The player is reached through a global function, and tests
 * that depend on the own figure log in first.
 */
#include <gtest/gtest.h>

#include "data/HeroCard.h"
#include "data/Item.h"
#include "data/Player.h"
#include "engine/Log.h"
#include "tests/TemporaryFolder.h"

namespace {

using enum ITEM_TYPE;

// With the tables that come with the program; docs/world.md tells which number is what.
class ThingTest : public testing::Test {
protected:
    // Logs in through the same kind of data as a login reply, with a single card that becomes the
    // player's own figure. A costume of 0 means that none is worn.
    void logIn(int card, int cls, int costume) {
        player().login(Value::object(
            {{"1", Value::object({{"name", "阿飞"}, {"resId", card}, {"cls", cls}, {"fashionId", costume}})}}));
    }

    // The folder must be declared before the Context: members are created in this order and
    // destroyed in reverse, so the folder exists as long as the Context uses it.
    const TemporaryFolder own;
    const Context run{Options{.data = own, .offscreen = true}};
};

}  // namespace

TEST_F(ThingTest, EveryKindHasItsTableAndFolders) {
    const struct {
        Thing thing;
        const char* name;
        int quality;
        const char *icon, *large;
    } cases[] = {
        {{.kind = daoju, .id = 2}, "银币", 4, "items/icon/yinbi.png", "items/large/yinbi.png"},
        {{.kind = ITEM_TYPE(0), .id = 2}, "银币", 4, "items/icon/yinbi.png", "items/large/yinbi.png"},
        {{.kind = zhuangbei, .id = 1001}, "劈柴刀", 1, "equip/icon/pichaidao.png", "equip/large/pichaidao.png"},
        {{.kind = zhuangbei, .id = 1001, .star = 5},
         "劈柴刀",
         5,
         "equip/icon/pichaidao.png",
         "equip/large/pichaidao.png"},
        {{.kind = xiake, .id = 104}, "关羽", 6, "hero/icon/icon_hero_guanyu.png", "hero/large/hero_guanyu.png"},
        {{.kind = canhun, .id = 104}, "关羽将魂", 6, "hero/icon/icon_hero_guanyu.png", "hero/large/hero_guanyu.png"},
        {{.kind = zhenshen, .id = 7104}, "关羽真身", 6, "hero/icon/icon_hero_guanyu.png", "hero/large/hero_guanyu.png"},
        {{.kind = chongwu, .id = 10002}, "灵猴", 3, "pet/icon/pet_icon_01.png", "pet/large/pet_large_01.png"},
        {{.kind = chongwu_suipian, .id = 10002},
         "灵猴兽魂",
         3,
         "pet/icon/pet_icon_01.png",
         "pet/large/pet_large_01.png"},
        {{.kind = cheats, .id = 9001}, "周天星斗图", 5, "cheats/icon/xinfa_9001.png", "cheats/large/xinfa1.png"},
        {{.kind = chongwu_jineng, .id = 1}, "厚生", 4, "pet/skill/pet_skill_21.png", "pet/skill/pet_skill_21.png"},
    };
    // Kind 0 gives the same results as daoju for id 2, and five stars raise the quality of 1001
    // from 1 to 5. Heroes, their souls and their true forms share the same pictures and differ in
    // name.
    for (const auto& c : cases) {
        EXPECT_EQ(c.thing.name(), c.name);
        EXPECT_EQ(c.thing.quality(), c.quality) << c.name;
        EXPECT_EQ(c.thing.icon(), c.icon);
        EXPECT_EQ(c.thing.large(), c.large);
    }
    // Here the kind follows from the id alone. 104 is also the id of a hero, but as an item it
    // means that hero's soul.
    EXPECT_EQ(Thing::item(1001).kind, zhuangbei);
    EXPECT_EQ(Thing::item(104).kind, canhun);
}

TEST_F(ThingTest, AnUnknownOneIsAPlaceholderAndSaidOnce) {
    for (const ITEM_TYPE kind : {daoju, xiake, cheats, canhun}) {
        const Thing thing{.kind = kind, .id = 999999};
        // Counted anew for each kind, because the log keeps the lines of the kinds before.
        const std::size_t lines = theLog().lines().size();
        for (int i = 0; i < 2; ++i) {
            EXPECT_EQ(thing.name(), "未知之物");
            // Joining the four texts checks at once that all of them are empty.
            EXPECT_EQ(thing.describe() + thing.icon() + thing.large() + thing.half(), "");
            EXPECT_EQ(thing.quality(), 1);
        }
        // One line is the most that ten calls may add. A kind that adds none passes too, so the
        // check after the loop makes sure that the id was logged at all.
        EXPECT_LE(theLog().lines().size(), lines + 1);
    }
    EXPECT_TRUE(theLog().has("999999"));
}

TEST_F(ThingTest, TheOwnFigureIsThePlayer) {
    logIn(2, 6, 0);
    // Made once and kept: the expectations below change with the player's costume, so the figure
    // reads the player's state when it is asked and not when it is made.
    const Thing self = Thing::hero(2);
    EXPECT_EQ(self.name(), "阿飞");
    EXPECT_EQ(self.quality(), 5) << "of class 6";
    EXPECT_EQ(self.icon(), "hero/icon/icon_hero_nvzhujue3.png");
    EXPECT_EQ(self.large(), "hero/large/hero_nvzhujue3.png");
    EXPECT_EQ(self.half(), "ccs/cardHeros/card_nvzhujue30.png");
    EXPECT_EQ(Thing::hero(104).icon(), "hero/icon/icon_hero_guanyu.png") << "others keep their own class";

    // The costume takes the place of the pictures that belonged to class 6.
    player().set({.costume = 1202});
    EXPECT_EQ(self.large(), "hero/large/shizhuang_01_nv_body.png");
    EXPECT_EQ(self.half(), "ccs/cardHeros/shizhuang_01_nv0.png");
    // Class and costume are given here, so they are not taken from the player, who wears 1202 at
    // this moment.
    const Thing somebodyElse{.kind = xiake, .id = 1, .cls = 0, .costume = 0};
    EXPECT_EQ(somebodyElse.large(), "hero/large/hero_nanzhujue.png") << "never in the player's clothes";
    // While the player is card 2, costume 1201 shows the same picture as 1202 above.
    EXPECT_EQ((Thing{.kind = shizhuang, .id = 1201}).half(), "ccs/cardHeros/shizhuang_01_nv0.png");
}

TEST_F(ThingTest, CardsOfEnemiesAndOfHighClasses) {
    const HeroCard enemy("31011", 7);
    EXPECT_EQ(enemy["name"].toString(), "青州兵");
    // The enemy has class 7, but its list has a single entry, so the class cannot simply be used
    // as an index.
    EXPECT_EQ(enemy.ofClass("skill").toInt(), 102) << "one entry serves every class";
    EXPECT_FALSE(enemy.describe().empty());
    const HeroCard hero(101, 10);
    // Class 10 would be the eleventh entry, one past the end of the list; the lookup must still
    // find a skill.
    EXPECT_GT(hero.ofClass("skill").toInt(), 0) << "ten entries for eleven classes";
    EXPECT_EQ(hero.quality(), 6);
    EXPECT_FALSE(HeroCard(8).known());
    // A card without a row answers with null or an empty list, so callers need not ask known()
    // first.
    EXPECT_TRUE(HeroCard(8).ofClass("skill").isNull());
    EXPECT_TRUE(HeroCard(8).fates().empty());
}

TEST_F(ThingTest, TheStarsOfACostumeAreThoseOfItsKind) {
    // The same field is read by kind: one star gives quality 3 for this costume, while five stars
    // give quality 5 for the equipment below.
    EXPECT_EQ((Thing{.kind = shizhuang, .id = 1201, .star = 1}).quality(), 3);
    EXPECT_EQ((Thing{.kind = zhuangbei, .id = 1001, .star = 5}).quality(), 5);
}

TEST_F(ThingTest, RewardsAreReadFromEveryForm) {
    const Reward silver{{.kind = daoju, .id = 2}, 500}, sword{{.kind = zhuangbei, .id = 1001}, 1};
    // The forms are lists of objects, single objects and parallel lists, with numbers that may be
    // texts. Where no type is given, it follows from the id, and a missing count means 1, as for
    // {"itemId": 1001}. In rows with an id of their own, such as 9, the reward fields win over it.
    // Entries without a usable id are left out, but a negative count is kept.
    const struct {
        const char* json;
        std::vector<Reward> rewards;
    } cases[] = {
        {R"([{"id": 2, "t": 7, "n": 500}, {"id": 1001, "t": 1, "n": 1}])", {silver, sword}},
        {R"([{"id": "2", "type": "7", "num": "500"}])", {silver}},
        {R"({"id": 2, "type": 7, "num": 500})", {silver}},
        {R"([{"itemId": 2, "itemCnt": 500}, {"itemId": 1001}])", {silver, sword}},
        {R"({"itemType": [7, 1], "itemId": [2, 1001], "itemCnt": [500, 1]})", {silver, sword}},
        {R"({"id": 9, "type": 3, "rewardTypes": 7, "rewardIds": 2, "rewardNums": 500})", {silver}},
        {R"({"id": 9, "num": 2, "arr_type": [7, 1], "arr_item": [2, 1001], "arr_num": [500, 1]})", {silver, sword}},
        {R"([{"id": 0, "t": 7, "n": 5}, {}, null, "x"])", {}},
        {R"([{"id": 2, "t": 7, "n": -3}])", {{{.kind = daoju, .id = 2}, -3}}},
        {"[]", {}},
        {"{}", {}},
        {"null", {}},
    };
    for (const auto& c : cases) EXPECT_EQ(rewardsFrom(Value::parse(c.json)), c.rewards) << c.json;

    // The lists differ in length: the single kind 7 serves both items, while the only count, 500,
    // belongs to the first.
    const Value row = Value::parse(R"({"arr_type2": 7, "arr_item2": [2, 2], "arr_num2": [500], "drops": [1001]})");
    EXPECT_EQ(rewardsOf(row, {"arr_type2", "arr_item2", "arr_num2"}).size(), 2u);
    EXPECT_EQ(rewardsOf(row, {"arr_type2", "arr_item2", "arr_num2"})[1].count, 0) << "a missing entry is none";
    // The field `kinds` does not exist and no field for counts is named, so the kind comes from
    // the id and the count is 1.
    EXPECT_EQ(rewardsOf(row, {"kinds", "drops"}), std::vector{sword});
}

TEST_F(ThingTest, WhatNoServerCanMeanIsAddedUpWithoutHarm) {
    // This is the largest long long, so adding just two such counts would already overflow.
    const Value most = Value::parse(R"({"id": 2, "t": 7, "n": 9223372036854775807})");
    std::vector<Reward> all = rewardsFrom(std::vector<Value>(10'000, most));
    ASSERT_EQ(all.size(), 10'000u);
    // Added without rewardsFrom, so that the sum also meets a count that was not limited on
    // reading.
    all.push_back({Thing::item(2), std::numeric_limits<long long>::max()});
    ASSERT_EQ(summed(all).size(), 1u);
    // The sum can exceed the first count only if reading has limited that count below the largest
    // long long. A sum that wrapped around to a negative number would fail here too.
    EXPECT_GT(summed(all)[0].count, all[0].count);

    Items items;
    items.load(Value::parse(R"([{"itemId": 2, "itemCnt": 9223372036854775807}])"));
    // The stock is loaded at the limit and then increased, which must not turn it negative.
    items.add(2, all[0].count);
    EXPECT_GT(items.count(2), 0);
}

TEST_F(ThingTest, CountsAreToldInFullUpToFiveDigits) {
    // Decimals are cut off, not rounded: 123,456 is 12.3456万 and is shown as 12.34万. Rounding
    // would turn 99,999,999 into 10000万.
    const std::pair<long long, const char*> cases[] = {
        {0, "0"},
        {10'817, "10817"},
        {99'999, "99999"},
        {100'000, "10万"},
        {123'456, "12.34万"},
        {99'999'999, "9999.99万"},
        {150'000'000, "1.5亿"},
    };
    for (const auto& [count, text] : cases) EXPECT_EQ(countText(count), text);
}

TEST_F(ThingTest, CountsOnIconsHaveAtMostFourDigitsInFull) {
    // The short form changes to 万 at 10,000 already and shows one decimal for 亿, so 123,456,789
    // becomes 1.2亿. Exact values lose their trailing zeros, as in 1万 for 10,000, but 10,050 is cut
    // from 1.005 to 1.00 and keeps them.
    const std::pair<long long, const char*> cases[] = {
        {0, "0"},
        {9'999, "9999"},
        {10'000, "1万"},
        {15'000, "1.5万"},
        {12'345, "1.23万"},
        {10'050, "1.00万"},
        {10'500, "1.05万"},
        {99'999'999, "9999.99万"},
        {100'000'000, "1亿"},
        {150'000'000, "1.5亿"},
        {123'456'789, "1.2亿"},
    };
    for (const auto& [count, text] : cases) EXPECT_EQ(shortCountText(count), text);
}

TEST_F(ThingTest, FragmentsKnowWhatTheyMake) {
    // The login matters for the costume below: what its fragments make depends on the player's
    // figure.
    logIn(2, 0, 0);
    EXPECT_EQ(Item(101).whole(), Thing::hero(101));
    EXPECT_EQ(Item(101).needed(), 80);
    EXPECT_EQ(Item(2101).whole(), (Thing{.kind = wuxue, .id = 2001}));
    const Thing costume = Item(1181).whole();
    EXPECT_EQ(costume.kind, shizhuang);
    EXPECT_EQ(costume.id % 2, 0) << "one for a woman";
    // An item that makes nothing gives a default Thing, and is not complete even with 99 pieces.
    EXPECT_EQ(Item(2).whole(), Thing());
    EXPECT_FALSE(Item(2, 99).complete());
    EXPECT_EQ(Item(301).contents().size(), 3u);
    EXPECT_TRUE(Item(2).contents().empty());
}

TEST_F(ThingTest, UsedUpItemsAreGoneAndWholeFragmentsComeFirst) {
    Items souls;
    // Soul 147 has more than enough pieces. Soul 101 has 79 and needs 80, so it is still
    // incomplete and comes after 147.
    souls.load(Value::parse(
        R"([{"itemId": 159, "itemCnt": 1}, {"itemId": 101, "itemCnt": 79}, {"itemId": 147, "itemCnt": 500}])"));
    std::vector<int> order;
    for (const Item& soul : souls.fragments()) order.push_back(soul.id);
    EXPECT_EQ(order, (std::vector{147, 101, 159}));

    // The 80th piece completes 101, which now comes before 147.
    souls.add(101, 1);
    EXPECT_EQ(souls.fragments()[0].id, 101);
    // This uses up all 80 pieces, so the entry disappears. Taking one of 103, which was never
    // there, must not create an entry either. What remains is 159, 147 and 102.
    souls.add(101, -80);
    souls.add(102, 3);
    souls.add(103, -1);
    EXPECT_EQ(souls.count(101), 0);
    EXPECT_EQ(souls.count(102), 3);
    EXPECT_EQ(souls.all().size(), 3u);
}
