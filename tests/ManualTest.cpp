/*
 * Checks how manuals are studied point by point and floor by floor, what that costs, and how the
 * manual list, the line-up and the popups show it. The fixture opens the manual screen with a
 * prepared account, and setManuals replaces the manuals where a test needs an exact state. Most
 * tests then tap yanxiBtn to open the study popup and jingLianBtn to take a step. They compare the
 * label, the client's manual and the account, since a step has to reach them all.
 */
#include "data/Manual.h"
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "game/Manual/ManualInfoPopup.h"
#include "tests/TestGame.h"
#include "tests/UiStand.h"

using enum ScreenId;

namespace {

constexpr int stars = 9001;  // This manual has five floors of seven points.

// Shows the player's manuals. 周天星斗图, worn by the player's own hero, is on its second floor with three points.
struct ManualTest : testing::Test {
    ManualTest() { game.account("level", 60).open(ManualsScreen).seconds(0.5); }

    // Looks the manual up at each call, so a test reads its present state. The id must exist,
    // because the result is dereferenced unchecked.
    const OwnedItem& manual(const char* object) { return *player().manuals().find(object); }
    // Writes the manuals into the account, then leaves the manual screen and enters it again so
    // that the page is set up from the new data. Changes to the account that a test makes
    // afterwards do not pass through this reopening.
    ManualTest& setManuals(const std::string& manuals) {
        game.account("bag15", Json::parse(manuals));
        game.open(HomeScreen).open(ManualsScreen).seconds(0.5);
        return *this;
    }

    // Declared after the constructor that uses it, which is fine: members are initialised before
    // the constructor's body runs.
    TestGame game;
};

}  // namespace

TEST_F(ManualTest, ManualsAreStudiedFloorByFloor) {
    using enum ManualAction;
    // Seven points fill a floor and call for a breakthrough, after which counting starts again at
    // 0. On floor 5 there is no further floor, so level 7 leaves nothing to do.
    const struct {
        int floor, level;
        ManualAction next;
    } cases[] = {{1, 0, Study},        {1, 7, BreakThrough}, {3, 0, Study},
                 {2, 7, BreakThrough}, {5, 6, Study},        {5, 7, NothingLeft}};
    for (const auto& c : cases)
        EXPECT_EQ(nextManualAction(stars, c.floor, c.level), c.next) << c.floor << ' ' << c.level;

    using Gives = std::vector<std::pair<int, double>>;
    // Pairs of a property and its amount, ordered by property; the vectors are compared in that
    // order. Amounts add up over the floors: from floor 1 to floor 2, both with two points,
    // property 65 grows from 100 to 200 and property 78 from 105 to 300.
    EXPECT_EQ(manualProperties(stars, 1, 0), Gives());
    EXPECT_EQ(manualProperties(stars, 1, 2), (Gives{{65, 100}, {78, 105}}));
    EXPECT_EQ(manualProperties(stars, 2, 2),
              (Gives{{11, 1}, {61, 100}, {64, 100}, {65, 200}, {74, 200}, {76, 500}, {78, 300}}));
    EXPECT_EQ(fullManualProperties(stars), manualProperties(stars, 5, 7));
}

TEST_F(ManualTest, StudyingAManualPointIsPaidAndSaved) {
    setManuals(
        R"([{"_id": "manual1", "id": "manual1", "resId": 9003, "floor": 1, "level": 3, "pos": 1, "subpos": 16, "cid": 1}])");
    game.account("xiuwei", 9000);
    // Taken after setManuals, because replacing the manuals can itself change the power. The later
    // comparison then measures just the studied point.
    const long long power = player().power();
    game.tap("yanxiBtn").seconds(0.7);
    EXPECT_TRUE(game.sees("秘籍研习"));
    EXPECT_EQ(game.account("xiuwei").toLong(), 9000) << "opening the popup costs nothing";
    game.tap("jingLianBtn").seconds(2);
    EXPECT_EQ(manual("manual1").level, 4);
    EXPECT_TRUE(game.reads("floorLabel", "层数 1/5　星位 4/7"));
    EXPECT_LT(game.account("xiuwei").toLong(), 9000);
    EXPECT_GT(player().power(), power) << "the manual is worn and this point adds to the attack";
    // The client's copy was checked above; this reads the stored item, so a step that changed only
    // the screen would fail here.
    EXPECT_EQ(game.storedItem(BagKind::Manual, "manual1")["level"].toInt(), 4);
    game.tap("closeBtn").seconds(0.5);
    EXPECT_FALSE(game.sees("秘籍研习"));
}

TEST_F(ManualTest, ManualFloorsEndWithABreakthroughUntilTheLast) {
    // One point short of a full floor: the first step gives level 7, the second breaks through to
    // floor 5 with no points, and seven more complete the manual.
    setManuals(R"([{"_id": "a", "id": "a", "resId": 9008, "floor": 4, "level": 6, "pos": 0, "cid": 0}])");
    game.account("xiuwei", 100000);
    // Enough material for the whole way, so that no step of the test stops for lack of it.
    game.give(Json::parse(R"([{"t": 12, "id": 4441, "n": 99}, {"t": 12, "id": 4442, "n": 999}])"));
    game.tap("yanxiBtn").seconds(0.7).tap("jingLianBtn").seconds(2);
    EXPECT_EQ(game.node<Button>("jingLianBtn").title(Button::Normal), "突破");
    EXPECT_TRUE(game.sees("突破后：" + manualAbilityAt(9008, 5).titleWithSkillKind()))
        << "the effect of the breakthrough shows before it is paid";
    game.tap("jingLianBtn").seconds(3);
    EXPECT_EQ(manual("a").record["floor"].toInt(), 5);
    EXPECT_TRUE(game.reads("floorLabel", "层数 5/5　星位 0/7"));
    for (int i = 0; i < 7; ++i) game.tap("jingLianBtn").seconds(2);
    EXPECT_EQ(manual("a").level, 7);
    // A complete manual has no step to offer, so opening it again gives a message instead of the
    // popup.
    game.tap("closeBtn").seconds(0.5).tap("yanxiBtn").frames(5);
    EXPECT_TRUE(game.sees("该秘籍已研习圆满"));
    EXPECT_FALSE(game.sees("秘籍研习"));
}

TEST_F(ManualTest, MissingStudyCostsAreReportedWithoutARequest) {
    // In each cost entry n1 is what the player has and n2 what the step takes: 5 of 6 is too
    // little, 5 of 5 is enough. The same holds for xiuwei against costXiuwei, where 99 of 100
    // fails and 100 passes.
    const struct {
        const char* reply;
        const char* told;
    } cases[] = {{R"("xiuwei": 100, "costXiuwei": 100, "cost": [{"id": 4442, "t": 12, "n1": 5, "n2": 6}])", "材料不足"},
                 {R"("xiuwei": 99, "costXiuwei": 100, "cost": [{"id": 4442, "t": 12, "n1": 5, "n2": 5}])", "修为不足"},
                 {R"("xiuwei": 100, "costXiuwei": 100, "cost": [{"id": 4442, "t": 12, "n1": 5, "n2": 5}])", nullptr}};
    for (const auto& c : cases) {
        // A study request with op=1 asks for the state and costs when the popup opens, while op=2
        // carries out a step. Scripting the first one decides what the client believes it can pay.
        game.answer("cheats", "study@op=1", fmt::format(R"({{"floor": 2, "level": 3, "props": [], {}}})", c.reply));
        const int before = game.timesSent("cheats", "study");
        game.tap("yanxiBtn").seconds(0.7).tap("jingLianBtn").frames(5);
        // Both kinds of request count as "study". Opening the popup sends one, and the tap on the
        // button adds a second only if the client finds the costs covered.
        EXPECT_EQ(game.timesSent("cheats", "study") - before, c.told ? 1 : 2) << c.reply;
        if (c.told) {
            EXPECT_TRUE(game.sees(c.told));
        }
        game.seconds(3).tap("closeBtn").seconds(0.5);
    }
}

TEST_F(ManualTest, LostStudyRepliesAreLookedUpAndRefusalsChangeNothing) {
    game.tap("yanxiBtn").seconds(0.7);
    // The refusal comes first and must leave level 3 untouched. For the lost reply, the client has
    // to find out by itself that the step took place, and show level 4 rather than stay at 3 or
    // study twice.
    game.answer("cheats", "study@op=2", "#refuse 100022").tap("jingLianBtn").seconds(1);
    EXPECT_EQ(manual("manual1").level, 3);
    game.answer("cheats", "study@op=2", "#lost").tap("jingLianBtn").seconds(2);
    EXPECT_EQ(manual("manual1").level, 4) << "the server had carried out the step";
    EXPECT_TRUE(game.reads("floorLabel", "层数 2/5　星位 4/7"));
}

TEST_F(ManualTest, ManualsUsedUpByStudyingDisappear) {
    // A step may use up other manuals, which the reply names in removeIds. The client has to drop
    // them from its own list, leaving one manual here.
    game.answer("cheats", "study@op=2", R"({"floor": 2, "level": 4, "props": [], "removeIds": ["manual2", "manual3"],
                                           "xiuwei": 5, "costXiuwei": 1, "cost": []})");
    game.tap("yanxiBtn").seconds(0.7).tap("jingLianBtn").seconds(2);
    EXPECT_EQ(player().manuals().all().size(), 1u);
}

TEST_F(ManualTest, ManualFragmentsAreCombinedIfThereIsRoom) {
    game.tap("tab2").seconds(0.5);
    EXPECT_FALSE(game.sees("checkBtn")) << "no stage drops these fragments";
    // The three attempts cover a full bag, a refusal with the server's own text, and a success.
    // Their replies differ, so each one is scripted just before its tap.
    game.answer("packet", "use", R"({"0": "", "5": true})").tap("hechengBtn").seconds(1);
    EXPECT_TRUE(game.sees("您的秘笈背包已满"));
    game.answer("packet", "use", R"({"0": "残页有损"})").tap("hechengBtn").seconds(5);
    EXPECT_TRUE(game.sees("残页有损")) << "the refusal stays until it is confirmed";
    game.tap("确定").seconds(0.5);
    game.answer("packet", "use", "").tap("hechengBtn").seconds(1);
    EXPECT_TRUE(game.sees("秘籍拼合成功"));
    game.tap("确定").seconds(0.5).tap("tab1").seconds(0.5);
    // The list must include the new manual without a restart of the game, both in the player's
    // data and on the first tab.
    EXPECT_EQ(player().manuals().all().size(), 4u);
    EXPECT_TRUE(game.sees("满江红"));
}

TEST_F(ManualTest, ManualsCanBeStudiedAndTakenOffInTheLineUp) {
    game.open(LineUpScreen, Json::object({{"type", 5}})).seconds(1).tap("周天星斗图").seconds(0.7);
    EXPECT_TRUE(game.sees("秘籍信息"));
    EXPECT_TRUE(game.reads("progressLabel", "层数 2/5　星位 3/7"));
    // jinJieBtn opens the study popup above the information popup. The closing tap removes just
    // the upper one, so the label read next belongs to a popup that was open during the step.
    game.tap("jinJieBtn").seconds(0.7).tap("jingLianBtn").seconds(2).tap("closeBtn").seconds(0.7);
    EXPECT_TRUE(game.reads("progressLabel", "层数 2/5　星位 4/7")) << "the open popup shows the new level";
    game.tap("takeOffBtn").seconds(1);
    // A wearer of 0 means that nobody wears the manual. It stays in the player's possession, which
    // is why it can still be looked up.
    EXPECT_EQ(manual("manual1").wearerCardId, 0);
    EXPECT_FALSE(game.sees("秘籍信息"));
}

TEST_F(ManualTest, TheManualListKeepsItsOrderWhileStudying) {
    setManuals(R"([{"_id": "a", "id": "a", "resId": 9008, "floor": 1, "level": 7, "pos": 0, "cid": 0},
            {"_id": "b", "id": "b", "resId": 9009, "floor": 1, "level": 3, "pos": 0, "cid": 0}])");
    game.account("xiuwei", 100000).give(Json::parse(R"([{"t": 12, "id": 4441, "n": 99}])"));
    // The first pass breaks manual "a" through from 1/5 with 7 points to 2/5 with none. If the
    // list were sorted again, the second pass would open "b" and read 1/5 with 3 points.
    for (const char* const step : {"层数 1/5　星位 7/7", "层数 2/5　星位 0/7"}) {
        // The first manual stays first, though it would now be sorted behind the other.
        game.tap("yanxiBtn").seconds(0.7);
        EXPECT_TRUE(game.reads("floorLabel", step));
        game.tap("jingLianBtn").seconds(3).tap("closeBtn").seconds(0.5);
    }
}

// Does without the fixture, whose constructor opens the manual screen before a refusal could be
// scripted. With the list refused, the line-up has to show and study the worn manual from the data
// it has itself.
TEST(Manual, ManualsCanBeStudiedInTheLineUpWithoutTheirList) {
    TestGame game;
    game.account("level", 60).answer("packet", "list@t=15", "#refuse 1");
    game.open(LineUpScreen, Json::object({{"type", 5}})).seconds(1).tap("周天星斗图").seconds(0.7);
    game.tap("jinJieBtn").seconds(0.7).tap("jingLianBtn").seconds(2).tap("closeBtn").seconds(0.7);
    EXPECT_TRUE(game.reads("progressLabel", "层数 2/5　星位 4/7"));
    EXPECT_TRUE(game.sees("剑心通明(2/5)"));
}

TEST_F(ManualTest, CompleteManualsShowAllTheirValues) {
    setManuals(R"([{"_id": "a", "id": "a", "resId": 9001, "floor": 5, "level": 7, "pos": 0, "cid": 0}])");
    game.tap("iconSprite").seconds(0.5);
    EXPECT_EQ(fullManualProperties(stars).size(), 9u);
    EXPECT_TRUE(game.sees("体质+15"));
    EXPECT_TRUE(game.sees("最终免伤+1050"));
}

TEST_F(ManualTest, OtherPlayersManualsAreReadOnly) {
    // The record carries its own props, which differ from what floor 1 with one point gives by the
    // tables. Property 76 is in hundredths of a percent: 260 is 2.6%, shown rounded as 3%.
    const OwnedItem his(ItemKind::Manual,
                        Json::parse(R"({"id": "x", "resId": 9001, "floor": 1, "level": 1, "pos": 2, "cid": 1,
                                                        "props": [{"idx": 21, "val": 260}, {"idx": 76, "val": 260}]})"));
    game.show<Stand>().open<ManualInfoPopup>({.manual = his, .isForeign = true});
    game.seconds(0.5);
    EXPECT_TRUE(game.reads("valuesLabel", "生命+260\n暴伤减免+3%"))
        << "the values of the record count, not those of the tables";
    // The buttons are part of the popup even for another player's manual, so their visibility is
    // checked rather than their absence.
    for (const char* button : {"jinJieBtn", "takeOffBtn", "changeBtn"})
        EXPECT_FALSE(game.node(button).isVisible()) << button;
}
