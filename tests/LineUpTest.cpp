#include "data/Player.h"
#include "game/LineUp/OwnLineUp.h"
#include "net/Renew.h"
#include "tests/TestGame.h"

namespace {

// 吕布 and the player; what they wear is told with the objects' ids.
const char* twoHeroes = R"({"0": "", "1": [{"objId": "h1", "resId": 1, "pos": 4, "level": 30, "name": "云中客"},
                                           {"objId": "h2", "resId": 107, "pos": 1, "level": 20}],
    "2": [[{"objId": "e1", "resId": 1017, "subpos": 2, "cid": 1}, {"objId": "b1", "resId": 2007, "subpos": 5, "cid": 0}],
          []],
    "3": [[], [{"_id": "s1", "resId": 3010, "subpos": 9}]], "5": [[{"pos": 2, "cls": 3}], []],
    "6": [[{"_id": "p1", "resId": 1}], []], "7": [[], [{"objId": "m1", "resId": 1, "subpos": 18, "cid": 1}]]})";

struct OwnLineUpTest : testing::Test {
    TestGame game;

    void SetUp() override {
        player().heroes().load(Value::parse(R"([{"_id": "h1", "resId": 1}, {"_id": "h2", "resId": 107},
                                                {"_id": "h3", "resId": 104, "pos": 2}])"));
        player().loadEquipment(Value::parse(R"([{"_id": "e1", "resId": 1017, "subpos": 2},
                                                {"_id": "e2", "resId": 1018, "subpos": 4, "pos": 1, "cid": 1}])"));
        player().books().load(Value::parse(R"([{"_id": "b1", "resId": 2007, "subpos": 5}])"));
        player().spirits().load(Value::parse(R"([{"_id": "s1", "resId": 3010}])"));
        player().pets().load(Value::parse(R"([{"_id": "p1", "resId": 1}])"));
        player().manuals().load(Value::parse(R"([{"id": "m1", "resId": 1}])"));
        ownLineUp().install(Value::parse(twoHeroes));
    }
};

}  // namespace

TEST_F(OwnLineUpTest, WhateverEntersTellsAllListsWhoWearsWhat) {
    const auto isWorn = [](ITEM_TYPE kind, const char* object, int place, int slot, int wearer) {
        const Owned& thing = *player().belongings(kind)->find(object);
        EXPECT_EQ(std::tuple(thing.place, thing.slot, thing.wearer), std::tuple(place, slot, wearer)) << object;
    };
    using enum ITEM_TYPE;
    isWorn(xiake, "h1", 1, 0, 0);
    isWorn(xiake, "h3", 0, 0, 0);
    isWorn(zhuangbei, "e1", 1, 2, 1);
    isWorn(zhuangbei, "e2", 0, 4, 0);  // still tells where it fits
    isWorn(wuxue, "b1", 1, 5, 1);
    isWorn(zhenqi, "s1", 2, 9, 107);
    isWorn(chongwu, "p1", 1, 15, 1);
    isWorn(cheats, "m1", 2, 18, 107);
    EXPECT_EQ(player().badge(Badge::BetterEquipment), 1) << "manuals do not count";

    player().equipment().update(Value::parse(R"({"_id": "e1", "level": 9})"));
    isWorn(zhuangbei, "e1", 1, 2, 1);  // no later change of the record brings the old marks back

    ownLineUp().install(Value::parse(R"({"0": "", "1": [{"objId": "h3", "resId": 104}], "2": [[]], "3": [[]]})"));
    isWorn(xiake, "h1", 0, 0, 0);
    isWorn(zhenqi, "s1", 0, 0, 0);
    isWorn(chongwu, "p1", 1, 15, 104);  // an answer without pets leaves them as they were
    EXPECT_EQ(player().badge(Badge::BetterEquipment), 0);
}

TEST_F(OwnLineUpTest, APlaceInTheRowIsNotThatInBattle) {
    const LineUpHero* first = ownLineUp().at(1);
    ASSERT_TRUE(first);
    EXPECT_EQ(first->place, 1);
    EXPECT_EQ(first->cell, 4);
    EXPECT_EQ(first->tempered[1], 3);
    EXPECT_TRUE(first->worn(ITEM_TYPE::zhuangbei, 2)->better);
    EXPECT_FALSE(first->worn(ITEM_TYPE::zhuangbei, 1));
    EXPECT_FALSE(ownLineUp().at(3));
}

TEST_F(OwnLineUpTest, RenewingAsksForNoMoreThanWhatIsOutdated) {
    struct Stand : Scene {};
    Scene& stand = game.show<Stand>();
    int renewed = 0;
    const auto renew = [&] { ownLineUp().renew(stand, {ITEM_TYPE::chongwu}, [&] { ++renewed; }); };
    renew();
    EXPECT_EQ(renewed, 1);
    EXPECT_EQ(game.timesSent("fmt", "list") + game.timesSent("packet", "list"), 0);
    ownLineUp().outdate();
    player().outdate(ITEM_TYPE::chongwu);
    game.answer("fmt", "list", twoHeroes);
    renew();
    game.seconds(1);
    EXPECT_EQ(renewed, 2);
    EXPECT_EQ(game.timesSent("fmt", "list"), 1);
    EXPECT_EQ(game.timesSent("packet", "list"), 1);
    EXPECT_FALSE(ownLineUp().outdated());
}

TEST_F(OwnLineUpTest, AnAnswerKnowsNothingOfWhatHappenedAfterItsQuestion) {
    struct Stand : Scene {};
    Scene& stand = game.show<Stand>();
    game.answer("packet", "list", R"({"0": "", "1": [{"_id": "h1", "resId": 1}, {"_id": "h2", "resId": 107}]})");
    for (const bool changes : {false, true}) {
        player().heroes().outdate();
        renew(stand, {ITEM_TYPE::xiake}, [] {});
        if (changes) player().heroes().remove("h2");
        game.seconds(1);
        EXPECT_EQ(player().heroes().outdated(), changes) << "it has brought back what was gone";
    }
}

TEST_F(OwnLineUpTest, FiguresOfOthersKeepTheirNames) {
    player().set({.name = "我"});
    EXPECT_EQ(LineUp(Value::parse(twoHeroes)).at(1)->name(), "云中客");
    EXPECT_EQ(Thing::hero(1).name(), "我");
}
