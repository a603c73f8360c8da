/*
 * Checks the rules for strengthening, tempering, reforging, selling and composing equipment and
 * costumes. The tests with EquipTest drive a simulated game: they tap nodes by name, let game time
 * pass, then compare the visible texts with player(), which is the game's view, and with
 * game.account(), which is what the servers hold. Some tests call the price and property functions
 * directly. Those with EquipServers send requests straight to the servers, and there player is the
 * account's record. Prepared replies have to be set before the tap that sends the request.
 */
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Equip/Costumes.h"
#include "game/Equip/Equipment.h"
#include "game/Equip/EquipmentInfoPopup.h"
#include "game/Equip/StrengthenEquipmentPopup.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"
#include "tests/UiStand.h"
#include "ui/NetworkFeedback.h"

using enum ScreenId;
using EquipServers = ServerTest;

namespace {

// The player has progressed far and opens the equipment. The sword 松纹古剑 has three stars and level 30.
struct EquipTest : testing::Test {
    // The equipment screen is already open when a test body begins. A test that changes the
    // account afterwards opens a screen again, so that the game works with the new amounts.
    EquipTest() { game.open(EquipmentScreen); }

    // The key must exist, since the result of find is dereferenced unchecked. The result is a
    // reference to the player's own piece and not a copy, so tests save a level or price before
    // the tap that changes it, and may compare addresses.
    const OwnedItem& piece(const char* object) { return *player().equipment().find(object); }
    // The popup has a button with the same name as the one in the list. After this call, another
    // tap on qianghuaBtn therefore strengthens the piece.
    void openStrengthenPopup() { game.tap("qianghuaBtn").seconds(0.5); }

    TestGame game;
};

OwnedItem owned(ItemKind kind, const char* record) {
    return {kind, Json::parse(record)};
}

}  // namespace

TEST_F(EquipTest, StrengtheningCostsDependOnStarsAndPiece) {
    // Piece 1040 costs 113 at level 0 with five stars and with six, so the sixth star must not
    // raise the price.
    const struct {
        int id, star, level;
        long long cost;
    } cases[] = {{1001, 1, 0, 10}, {1040, 5, 0, 113}, {1040, 6, 0, 113}, {1040, 1, 18, 447}};
    for (const auto& c : cases) {
        OwnedItem one;
        one.kind = ItemKind::Equipment;
        one.id = c.id;
        one.qualityOverride = c.star;
        EXPECT_EQ(strengthenCostSilver(one, c.level), c.cost) << c.id << ' ' << c.star;
    }
}

TEST_F(EquipTest, TemperedSlotsRaiseTheValuesOfWornEquipment) {
    // The base values belong to properties by position: 1001 is read as property 21, 550 as
    // property 24 and 7 as property 78.
    const OwnedItem helmet =
        owned(ItemKind::Equipment, R"({"resId": 1004, "pos": 1, "subpos": 1, "base": [1001, 0, 0, 550, 0, 7]})");
    const auto valueOf = [&](int tempered, int property) {
        for (const PropertyChange& value : currentEquipmentProperties(helmet, tempered))
            if (value.propertyId == property) return value.before;
        // A property that is not listed counts as 0, so the check of property 22 holds whether the
        // list leaves it out or shows it with 0.
        return 0.0;
    };
    EXPECT_EQ(valueOf(0, 21), 1001);
    // Each tempering level adds 6 percent, and a fraction of the bonus is rounded up: 1001 gives
    // 60.06, which becomes 61, and 1001 + 61 = 1062.
    EXPECT_EQ(valueOf(1, 21), 1062);
    // Two levels add 12 percent of 550, which is exactly 66. A careless rounding up of a
    // floating-point result could make it 67.
    EXPECT_EQ(valueOf(2, 24), 616) << "The bonus must not be rounded up.";
    EXPECT_EQ(valueOf(10, 78), 7) << "Tempering must not change this property.";
    EXPECT_EQ(valueOf(10, 22), 0);

    LineUpHero wearer;
    // The levels are stored by slot, and subpos counts from 1, so the helmet with subpos 1 takes
    // the first entry.
    wearer.temperingLevels = {4, 0, 0, 0};
    EXPECT_EQ(temperingLevelOf(helmet, &wearer), 4);
    // This record has the same slot but no pos, so the wearer's tempering must not count.
    EXPECT_EQ(temperingLevelOf(owned(ItemKind::Equipment, R"({"resId": 1004, "subpos": 1})"), &wearer), 0)
        << "Nobody wears this piece.";
}

TEST_F(EquipTest, EquipmentCanBeStrengthenedRepeatedlyFromItsList) {
    const int before = piece("equip1").level;
    const long long silver = player().silver(), most = maxAutoStrengthenCostSilver(piece("equip1"), before);
    EXPECT_TRUE(game.reads("rowCostLabel", tr("@AtMost", groupedDigits(most)), "LV.30 品级5"))
        << "The row must show the highest possible price.";
    game.tapAndWait("autoBtn");
    EXPECT_EQ(game.timesSent("equip", "lvUp"), 1);
    // A single request must raise the piece by at least two levels, otherwise it would do no more
    // than the ordinary button.
    EXPECT_GT(piece("equip1").level, before + 1);
    EXPECT_LE(silver - player().silver(), most);
    EXPECT_GT(silver - player().silver(), most / 2) << "The stated price must not be much too high.";
}

TEST_F(EquipTest, EquipmentAtItsHighestLevelShowsNoNextLevelAndNoPrice) {
    OwnedItem sword = piece("equip1");
    // The first pass is one level below the maximum, where a next level and a price still exist.
    // The second is at the maximum, where both must be gone. Only the local copy of the sword is
    // changed.
    for (const int missing : {1, 0}) {
        sword.level = maxStrengthenLevel() - missing;
        game.open(HomeScreen);
        openPopup<StrengthenEquipmentPopup>({.piece = sword});
        game.seconds(0.5);
        EXPECT_EQ(game.sees("至多"), missing > 0);
        EXPECT_EQ(game.node("autoBtn").isGreyscale(), missing == 0);
        EXPECT_EQ(game.sees("afterLabel"), missing > 0);
        if (missing > 0) {
            EXPECT_TRUE(game.reads("afterLabel", std::to_string(sword.level + 1), tr("@LevelInfo")));
        }
        // The price function is called even at the highest level. Whatever it returns there must
        // not appear in the popup.
        EXPECT_EQ(game.sees(abbreviateAboveFiveDigits(strengthenCostSilver(sword, sword.level))), missing > 0);
    }
}

TEST_F(EquipTest, StrengtheningGivesWhatItShows) {
    game.account("blows", 3);  // The next one counts double.
    // All three values are read before the tap. The cost is that of one step from level 30, and it
    // stays the full charge although the double blow leads to level 32.
    const long long silver = player().silver(), power = player().power(),
                    cost = strengthenCostSilver(piece("equip1"), 30);
    openStrengthenPopup();
    // The popup promises a single level, which adds 28 to the attack of 1116. The double blow then
    // gives 1116 + 2 * 28 = 1172, which the list shows after closing.
    EXPECT_TRUE(game.reads("afterLabel", "1144")) << "The attack of the next level must be shown.";
    game.tap("qianghuaBtn").seconds(0.6);
    EXPECT_EQ(piece("equip1").level, 32);
    EXPECT_EQ(player().silver(), silver - cost);
    EXPECT_TRUE(game.sees("暴击×2"));
    game.seconds(1);
    EXPECT_GT(player().power(), power);
    game.tap("closeBtn").seconds(0.5);
    EXPECT_TRUE(game.reads("propLabel", "攻击+1172", "LV.32 品级5"));
}

TEST_F(EquipTest, RepeatedStrengtheningCountsAtOnceAndItsAnimationEnds) {
    openStrengthenPopup();
    game.tap("autoBtn").answered();
    // The player's piece has its new level as soon as the reply is there, while the label still
    // counts up. Closing the popup early must therefore lose nothing.
    const int level = piece("equip1").level;
    EXPECT_GE(level, 40);
    const std::string shown = std::to_string(level);
    EXPECT_FALSE(game.reads("nowLabel", shown, tr("@LevelInfo"))) << "The animation must still be running.";
    game.seconds(11);
    EXPECT_TRUE(game.reads("nowLabel", shown, tr("@LevelInfo")));
    // A second request can only be counted if the button accepts taps again after the animation.
    game.tap("autoBtn").answered();
    EXPECT_EQ(game.timesSent("equip", "lvUp"), 2) << "The buttons must work again.";
    game.tap("closeBtn").seconds(0.5);
    EXPECT_TRUE(game.sees(fmt::format("LV.{} 品级5", piece("equip1").level)));
}

TEST_F(EquipTest, StrengtheningIsNotRequestedWithoutSilverOrLevel) {
    // The cases lie on both sides of two limits. The step from level 30 costs 4624 silver, so 4623
    // is one too few. A piece may reach twice the player's level: at player level 15 the limit is
    // 30 and already reached, at level 16 it is 32.
    const struct {
        int silver, level;
        const char* told;
    } cases[] = {{4623, 38, "银币不足"}, {4624, 38, nullptr}, {836000, 15, "强化等级已达上限"}, {836000, 16, nullptr}};
    for (const auto& c : cases) {
        // Each case gets a game of its own, so that requests and messages of the previous case are
        // not counted.
        TestGame other;
        other.open(EquipmentScreen);
        player().updateMoney({.silver = c.silver});
        player().updateStats({.level = c.level});
        // The first tap opens the popup and the second asks for the strengthening. Only a few
        // frames pass afterwards, because a refusal comes from the game itself without waiting for
        // a reply.
        other.tap("qianghuaBtn").seconds(0.5).tap("qianghuaBtn").frames(5);
        EXPECT_EQ(other.timesSent("equip", "lvUp"), c.told ? 0 : 1) << c.silver << ' ' << c.level;
        EXPECT_EQ(other.sees(c.told ? c.told : "银币不足"), c.told != nullptr);
    }
}

// Players who keep strengthening their first equipment fall behind.
TEST_F(EquipTest, ABetterUnwornPieceIsSuggestedAtTheLevelLimit) {
    // The new piece has five stars and goes into the same slot as the sword. Its level is 0, so it
    // can only be suggested for what it may become, not for its present values.
    const Json finer = Json::parse(R"({"_id":"new","resId":1037,"subpos":2,"level":0,"star":5})");
    player().equipment().addOrUpdate(finer.with({{"pos", 1}}));
    EXPECT_FALSE(unwornPieceWithMorePotential(piece("equip1")) == &piece("new")) << "A hero wears this piece.";
    // The same _id is written again with pos 0, which turns the worn piece into an unworn one.
    player().equipment().addOrUpdate(finer.with({{"pos", 0}}));
    ASSERT_TRUE(unwornPieceWithMorePotential(piece("equip1")) == &piece("new"));
    EXPECT_FALSE(unwornPieceWithMorePotential(piece("new")));
    // Player level 15 allows pieces up to level 30, which the sword has. The tap below is refused
    // for that reason, and the message then names the better piece.
    player().updateStats({.level = 15});
    openStrengthenPopup();
    game.tap("qianghuaBtn").frames(5);
    EXPECT_TRUE(game.sees(Item::fromItemTable(1037).name() + "品质更好"));
}

TEST_F(EquipTest, StrengtheningWithALostReplyIsLookedUp) {
    openStrengthenPopup();
    // The servers carry out this request and only the reply is missing. The game must find out the
    // new level by itself instead of keeping level 30 or strengthening twice.
    game.answer("equip", "lvUp", "#lost").tap("qianghuaBtn").seconds(2);
    // The servers count the blows, so after one blow the expected level is 1 + 30 = 31.
    EXPECT_EQ(piece("equip1").level, game.account("blows").toInt() + 30)
        << "The piece was strengthened although the reply was lost.";
    EXPECT_TRUE(game.reads("nowLabel", "1144")) << "The popup must show the attack of level 31.";
    game.answer("equip", "lvUp", "#refuse 500009").tap("qianghuaBtn").seconds(1);
    EXPECT_TRUE(game.reads("nowLabel", "1144")) << "A refusal must leave the popup open.";
    EXPECT_EQ(piece("equip1").level, 31);
}

TEST_F(EquipTest, ReforgedValuesAreKeptOnlyIfThePlayerConfirms) {
    game.tap("jinglianBtn").seconds(0.5);
    EXPECT_TRUE(game.reads("changeLabel2", "洗炼上限 368")) << "The limit of attack at level 30 must be shown.";
    // The button ti_huan_btn takes over the new values. It must be visible only while there are
    // values that were not taken yet.
    EXPECT_FALSE(game.sees("ti_huan_btn"));
    // The values are kept as text, so that the comparison after the first try covers the whole
    // list and does not depend on the piece changing meanwhile.
    const std::string before = piece("equip1").record["base"].toJson();
    game.tap("xi_lian_btn").seconds(1.5);
    EXPECT_TRUE(game.sees("ti_huan_btn"));
    EXPECT_EQ(piece("equip1").record["base"].toJson(), before);
    game.tap("xi_lian_btn").seconds(0.3);
    EXPECT_TRUE(game.sees("尚未替换")) << "Another try would discard the new values, so it needs a confirmation.";
    // Cancelling the question must keep the waiting values, so that they can still be taken
    // afterwards.
    game.tap("取消").seconds(0.3).tap("ti_huan_btn").seconds(1.5);
    EXPECT_FALSE(game.sees("ti_huan_btn"));
    // The second base value is the attack. It has to exceed the 1116 from before, and one more
    // level must add its usual 28 on top of the reforged number.
    const double attack = piece("equip1").record["base"][1].toDouble();
    EXPECT_GT(attack, 1116);
    game.tap("closeBtn").seconds(0.5);
    EXPECT_TRUE(game.sees(fmt::format("攻击+{:.0f}　", attack)));
    openStrengthenPopup();
    game.tap("qianghuaBtn").seconds(2);
    EXPECT_EQ(piece("equip1").record["base"][1].toDouble(), attack + 28)
        << "Strengthening must keep the reforged values.";
}

TEST_F(EquipTest, EquipmentWithoutKnownPropertiesCanBeReforged) {
    // The lists of properties are empty here, so code that reads a first entry without checking
    // would fail.
    game.answer("equip", "propState", R"({"0": "", "1": [], "2": [], "3": [], "4": [], "5": 99})");
    game.tap("jinglianBtn").seconds(0.5).tap("xi_lian_btn").seconds(1.5);
    EXPECT_TRUE(game.sees("ti_huan_btn"));
}

TEST_F(EquipTest, ReforgingForMuchGoldNeedsAConfirmation) {
    game.account("gold", 20'000).give(Json::parse(R"({"t": 12, "id": 4011, "n": 99})")).open(EquipmentScreen);
    game.tap("jinglianBtn").seconds(0.5).tap("tab3").seconds(0.3).tap("xi_lian_10_btn").seconds(0.5);
    // Ten tries of this kind cost up to 5000 gold, or 500 each. Nothing may be sent while the
    // question is open, and confirming it sends one request for all ten.
    EXPECT_TRUE(game.sees("至多花费5000元宝"));
    EXPECT_EQ(game.timesSent("equip", "prop"), 0);
    game.tapAndWait("确定");
    EXPECT_EQ(game.timesSent("equip", "prop"), 1);
}

TEST_F(EquipTest, TenReforgingsEndWhenTheGoldIsSpent) {
    game.account("gold", 2600).give(Json::parse(R"({"t": 12, "id": 4011, "n": 99})")).open(HomeScreen);
    game.open(EquipmentScreen).tap("jinglianBtn").seconds(0.5).tap("tab3").seconds(0.3);
    game.tap("xi_lian_10_btn").seconds(0.5);
    // The stated price is limited by what the player owns: ten tries would cost 5000, but only
    // 2600 is there.
    EXPECT_TRUE(game.sees("至多花费2600元宝"));
    game.tapAndWait("确定");
    // Five tries at 500 use 2500 of the 2600 gold. The remaining 100 does not pay for a sixth, and
    // the results of the five must still be offered.
    EXPECT_EQ(game.account("gold").toInt(), 100);
    EXPECT_TRUE(game.sees("ti_huan_btn"));
}

TEST_F(EquipTest, ReforgingWithoutGoldOrStonesIsExplainedWithoutAQuestion) {
    // Five gold is less than the 500 for one try, and in the second case there is plenty of gold
    // but no stone. Each lack must be named by its own message.
    const struct {
        int gold, stones;
        const char* said;
    } cases[] = {{5, 99, "元宝不足"}, {20'000, 0, "洗炼石数量不足"}};
    setRequestFeedback(std::make_unique<NetworkFeedback>([] {}));  // It shows why a request is refused.
    for (const auto& [gold, stones, said] : cases) {
        // The bag is emptied first, so that stones given in an earlier pass cannot hide the lack
        // of them.
        game.account("gold", gold).account("bag7", Json::array({})).open(HomeScreen);
        if (stones > 0) game.give(Json::object({{"t", 12}, {"id", 4011}, {"n", stones}}));
        // The number of stones also comes with this reply, so it has to agree with the bag. The
        // doubled braces are those of the JSON text, because fmt treats single ones as
        // placeholders.
        game.answer("equip", "propState",
                    fmt::format(R"({{"0": "", "1": [22], "2": [1116], "3": [0], "4": [9], "5": {}}})", stones));
        game.open(EquipmentScreen).tap("jinglianBtn").seconds(0.5).tap("tab3").seconds(0.3);
        game.tapAndWait("xi_lian_10_btn");
        EXPECT_TRUE(game.sees(said)) << game.pilot.screenDescription();
        // A cancel button would mean that the player was asked to pay for something that cannot be
        // done.
        EXPECT_FALSE(game.sees("取消")) << said;
        EXPECT_EQ(game.account("gold").toInt(), gold);
        game.tap("closeBtn").seconds(3);
    }
}

TEST_F(EquipTest, ReforgingIsRequestedEvenIfAllValuesSeemToBeAtTheirLimit) {
    game.answer("equip", "propState", R"({"0": "", "1": [22], "2": [1116], "3": [368], "4": [0], "5": 99})");
    game.tap("jinglianBtn").seconds(0.5).tap("xi_lian_btn").seconds(1);
    EXPECT_EQ(game.timesSent("equip", "prop"), 1);
}

TEST_F(EquipTest, ARefusedRequestLeavesNoEmptyPopup) {
    game.answer("equip", "propState", "#refuse -2").tap("jinglianBtn").seconds(0.5);
    EXPECT_FALSE(game.sees("xi_lian_btn"));
    // The costume popup depends on another request than the reforging popup, so its refusal is
    // checked separately. The next tap on checkBtn must work again.
    game.answer("fashion", "listFashion", "#refuse -2").tap("tab2").seconds(0.5).tap("checkBtn").seconds(0.5);
    EXPECT_FALSE(game.sees("nowLabel"));
    game.answer("fashion", "listFashion", "").tap("checkBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("nowLabel"));
}

TEST_F(EquipTest, WornEquipmentIsNotForSale) {
    game.tap("sellBtn").seconds(0.5);
    EXPECT_FALSE(game.sees("松纹古剑"));
    EXPECT_TRUE(game.reads("propLabel", "攻击+372", "西凉破阵刀")) << "The list must show what the player would lose.";
    // Nothing is selected yet, so the tap must only lead to a hint.
    game.tap("confirSellBtn").frames(3);
    EXPECT_TRUE(game.sees("请选择要出售的装备"));
    // The worth has to be read before the sale, since the piece is gone afterwards.
    const long long silver = player().silver(), worth = piece("equip7").record["silver"].toLong();
    game.tap("西凉破阵刀").tap("confirSellBtn").seconds(1);
    EXPECT_EQ(player().silver(), silver + worth);
    game.tap("returnBtn").seconds(0.5);
    EXPECT_FALSE(game.sees("西凉破阵刀"));
    EXPECT_TRUE(game.sees("松纹古剑"));
}

TEST_F(EquipTest, CostumeUpgradesCostMoreAtHigherLevels) {
    // The required player level is one above the costume's level, for example 13 for the step from
    // level 12. The first cost is silver and the second is tassels, at 1000 silver for each
    // tassel.
    const struct {
        int id, level, silver, tassels, playerLevel;
    } cases[] = {{1201, 0, 2000, 2, 1}, {1220, 0, 2000, 2, 1}, {1213, 4, 5000, 5, 5}, {1201, 12, 6000, 6, 13}};
    for (const auto& c : cases) {
        OwnedItem costume;
        costume.kind = ItemKind::Costume;
        costume.id = c.id;
        costume.level = c.level;
        const CostumeLevelRequirements step(costume);
        EXPECT_EQ(step.costs[0].neededCount, c.silver) << c.id;
        EXPECT_EQ(step.costs[1].neededCount, c.tassels) << c.id;
        EXPECT_EQ(step.minPlayerLevel, c.playerLevel) << c.id;
        EXPECT_FALSE(step.isMaxLevel);
    }
}

TEST_F(EquipTest, ACostumeAtItsHighestLevelShowsNoNextLevel) {
    game.tap("tab2").seconds(0.5);
    // Only the game's own record is raised to level 59, after the tab has been opened. At least
    // one costume must exist, since front() is undefined for an empty list.
    player().costumes().addOrUpdate(
        Json::object({{"_id", player().costumes().all().front().instanceId}, {"level", 59}}));
    game.tap("checkBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("nowLabel"));
    EXPECT_FALSE(game.sees("afterLabel"));
}

TEST_F(EquipTest, CostumesCanBeStrengthenedWhileThereAreTassels) {
    game.give(Json::object({{"t", 12}, {"id", 4091}, {"n", 2}})).tap("tab2").seconds(0.5).tap("checkBtn").seconds(0.5);
    const long long held = game.account("silver").toLong();
    // The loop ends with the message about missing tassels. The limit of twelve taps keeps the
    // test from running forever if that message never comes.
    for (int i = 0; i < 12 && !game.sees("翠云流苏不足"); ++i) game.tap("qianghuaBtn").seconds(1.5);
    EXPECT_TRUE(game.sees("翠云流苏不足"));
    const int steps = game.timesSent("fashion", "lvUp");
    EXPECT_GT(steps, 0);
    // Each request must have raised the costume by one level. A request sent without enough
    // tassels would make the count larger than the level.
    EXPECT_EQ(player().costumes().all().front().level, steps);
    EXPECT_LT(player().silver(), held);
    game.tap("closeBtn").seconds(0.5);
    EXPECT_TRUE(game.reads("lvLabel", fmt::format("LV.{}", steps)));
}

TEST_F(EquipTest, EnoughFragmentsMakeAPieceOfEquipment) {
    // The bag gets exactly one more place than there are pieces. The first composing fits and the
    // second finds the bag full.
    const std::size_t pieces = player().equipment().all().size();
    // Costumes take no slot.
    game.account("room1", Json::object({{"places", pieces + 1}, {"cost", 50}, {"more", 10}}));
    game.tap("tab3").seconds(0.5);
    EXPECT_TRUE(game.sees("checkBtn")) << "It shows where missing fragments can be found.";
    game.tap("hechengBtn").seconds(1);
    EXPECT_TRUE(game.sees("合成成功"));
    game.tap("确定").seconds(0.5);
    EXPECT_TRUE(game.reads("curNumLabel", "7", "劈柴刀碎片")) << "Seven of twelve fragments must be left.";
    game.tap("tab1").seconds(0.5);
    EXPECT_EQ(player().equipment().all().size(), pieces + 1);

    game.tap("tab3").seconds(0.5).tap("hechengBtn").seconds(1);
    EXPECT_TRUE(game.sees("扩展空间")) << "The bag is full.";
    game.tap("closeBtn").answer("packet", "use", R"({"0": "", "5": true})").tap("hechengBtn").seconds(1);
    EXPECT_TRUE(game.sees("您的装备背包已满"));
}

TEST_F(EquipTest, ReforgedPropertiesAreListedOnce) {
    // Attack is in both lists, and the base value of 400 is shown alone, neither repeated nor
    // added up to 440. Life has a base value of 0, so its 30 comes from the props.
    const OwnedItem sword = owned(ItemKind::Equipment, R"({"resId": 1017, "base": [0, 400, 0, 0, 0, 0],
                                                        "props": [{"idx": 22, "val": 40}, {"idx": 21, "val": 30}]})");
    EXPECT_EQ(sword.propertyTexts(), (List<std::string>{"攻击+400", "生命+30"}));
}

// The equipment of other players can only be looked at.
TEST_F(EquipTest, EquipmentDetailsOfferOnlyWhatTheirScreenAllows) {
    Stand& stand = game.show<Stand>();
    const OwnedItem sword =
        owned(ItemKind::Equipment,
              R"({"_id": "x", "resId": 1017, "level": 3, "star": 3, "pos": 1, "subpos": 2, "cid": 104,
                                  "base": [0, 360, 0, 0, 0, 0], "props": [{"idx": 21, "val": 40}]})");
    LineUpHero wearer;
    wearer.kind = ItemKind::Hero;
    wearer.id = 104;
    wearer.level = 20;
    // The sword has subpos 2, so the second entry applies and its tempering level is 3.
    wearer.temperingLevels = {0, 3, 0, 0};
    Popup& foreign = stand.open<EquipmentInfoPopup>({.piece = sword, .wearer = wearer, .otherPlayerLevel = 25});
    game.seconds(0.5);
    // The level limit is twice the other player's level, 2 * 25 = 50, and not derived from the
    // hero's level 20. Tempering adds 3 * 6 = 18 percent: 360 gives 64.8, rounded up to 65, which
    // makes 425.
    for (const char* shown : {"LV.3/50", "LV.3/10", "攻击+18%", "攻击+425", "生命+40", "松纹古剑 +3"})
        EXPECT_TRUE(game.sees(shown)) << shown;
    for (const char* hidden : {"qiangHuBtn", "xiLianBtn", "takeOffBtn", "changeBtn"})
        EXPECT_FALSE(game.node(hidden).isVisible()) << hidden;
    foreign.close();
}

TEST(Equip, ASuitIsShownOnceTheWornPiecesAreKnown) {
    // This test has its own game, because the fixture would open the screen before the refusal
    // could be prepared.
    TestGame game;
    game.answer("fmt", "list", "#refuse 6 no").open(EquipmentScreen);
    game.tap("iconSprite").seconds(0.5);
    ASSERT_TRUE(game.sees("装备信息")) << game.pilot.screenDescription();
    EXPECT_FALSE(game.sees("suitLabel")) << "The worn pieces of the suit would be grey.";
    // The popup stays open and nothing is tapped, so the label can only appear if the game asks
    // again by itself and updates the open popup.
    game.answer("fmt", "list", "").seconds(6).answered().seconds(0.5);
    EXPECT_TRUE(game.sees("suitLabel")) << game.pilot.screenDescription();
}

TEST_F(EquipServers, TenReforgingTriesGainSevenTimesAsMuchAsOne) {
    player["gold"] = player["silver"] = 100'000'000;
    player.addRewards(itemRecord(ItemKind::Material, 4011, 100'000));
    player.changeItem(BagKind::Equipment, "equip1", {{"level", 100}});
    // The counter is reset before each measurement, so that one try and ten tries start from the
    // same state.
    const auto tried = [&](int times) {
        player["reforged"] = 0;
        return ask("equip.prop", {{"id", "equip1"}, {"t", 1}, {"n", times}})["4"][0].toDouble();
    };
    const double once = tried(1);
    // Without a gain from one try, the comparison below would also accept no gain from ten.
    ASSERT_GT(once, 0);
    EXPECT_NEAR(tried(10), once * 7, 1) << "some of the ten tries fail";
}

TEST_F(EquipServers, ReforgingBeyondTheLimitCostsNothing) {
    constexpr int stone = 4011, best = 3, perTry = 1;
    player["gold"] = player["silver"] = 1'000'000;
    player.addRewards(itemRecord(ItemKind::Material, stone, 1000));
    const auto press = [&] {
        const long long stones = player.itemCount(stone);
        ask("equip.prop", {{"id", "equip1"}, {"t", best}, {"n", 10}});
        return stones - player.itemCount(stone);
    };
    long long last = 0;
    // Each result is taken over, which brings the value closer to its limit, until a press uses no
    // more stones. Without propRepl the value would not rise. The bound of 20 presses ends the
    // loop if the limit is never noticed.
    for (int presses = 0; presses < 20; ++presses) {
        const long long taken = press();
        if (taken == 0) break;
        // This comes after the check for 0, so it keeps the count of the last press that still
        // cost something.
        last = taken;
        ask("equip.propRepl", {{"id", "equip1"}});
    }
    EXPECT_LT(last, 10 * perTry) << "the last tries are not charged once the limit is reached";
    const Json gold = player["gold"];
    EXPECT_EQ(press(), 0);
    EXPECT_EQ(player["gold"].toLong(), gold.toLong());
}

TEST_F(EquipServers, EquipmentHasTheSameValuesInBagFurnaceAndUpgradeReplies) {
    // The furnace lists pieces by id and the bag by _id. A piece that the furnace leaves out gets
    // an empty text from the map and fails the comparison too.
    std::map<std::string, std::string> inFurnace;
    for (const Json& piece : askAs("gaoshan", "furnace.flist")["2"])
        inFurnace[piece["id"].toString()] = piece["base"].toJson();
    for (const Json& piece : askAs("gaoshan", "packet.list", {{"t", 1}})["1"]) {
        if (ItemKind(piece["type"].toInt()) == ItemKind::Costume) continue;
        EXPECT_EQ(inFurnace[piece["_id"].toString()], piece["base"].toJson()) << piece["resId"].toInt();
        const Json anvil = askAs("gaoshan", "equip.propState", {{"id", piece["_id"]}});
        // The comparison below relies on this order, as it takes the first value of both replies
        // for the same property.
        ASSERT_EQ(anvil["1"][0].toInt(), 21) << "The first property must be life.";
        EXPECT_EQ(piece["base"][0].toLong(), anvil["2"][0].toLong()) << piece["resId"].toInt();
    }
}
