/*
 * Checks the widgets and helpers behind the growth screens: celebrations, level bars, views of
 * values and costs, the confirmation of paid steps and the item picker. Most cases put one widget
 * on a stand screen, let simulated time pass and look up labels by node name or text. Server
 * replies are scripted before the tap or call that needs them, and sent requests are counted
 * afterwards. The last case starts a game of its own for each row and walks through real screens.
 */
#include "data/Player.h"
#include "game/Owned/Growth.h"
#include "game/Owned/ItemPickerPopup.h"
#include "net/requests/Hero.h"
#include "tests/UiStand.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/LevelBar.h"

namespace {

struct GrowthTest : testing::Test {
    // Each widget gets the same position, so two of them in one test would overlap. Types that
    // need constructor arguments are made with screen.makeChild directly.
    template <class T>
    T& place(Size size = {400, 40}) {
        T& widget = screen.makeChild<T>();
        widget.setSize(size);
        widget.setPosition({320, 400});
        return widget;
    }
    // Must stay above screen, whose initializer calls show() on it, because members are
    // initialized in the order of their declaration.
    TestGame game;
    Stand& screen = game.show<Stand>();
};

}  // namespace

TEST_F(GrowthTest, ACelebrationUnblocksTheScreenWhateverItsEffect) {
    // The last name matches no effect. The callback must still run exactly once, or the player
    // would be left with a blocked screen.
    for (const char* effect : {"zhuangbeiqianghua", "reward_glow", "nothing of that name"}) {
        SCOPED_TRACE(effect);
        int landed = 0;
        playBlockingCelebration(screen, screen, effect, "u_xiakeqianghua", [&] { ++landed; });
        EXPECT_TRUE(scenes().isScreenInputBlocked());
        game.seconds(3.5);
        EXPECT_EQ(landed, 1);
        EXPECT_FALSE(scenes().isScreenInputBlocked());
    }
    game.misses("the effect nothing of that name");
}

TEST_F(GrowthTest, TheLevelBarClimbsThroughAllLevels) {
    LevelBar& bar = place<LevelBar>();
    // Level 3 with 10 of 40 is the present state, level 6 with 20 of 160 the previewed one.
    bar.setProgress({3, 10, 40}, {6, 20, 160});
    game.seconds(2.5);
    EXPECT_TRUE(game.reads("nextLabel", "LV.6")) << "The previewed level must alternate with the present one.";
    bar.animateTo({6, 20, 160});
    bool between = false;
    // Levels 4 and 5 are visible only in passing, so every second frame is sampled. The loop does
    // not stop at the first hit, since the bar needs the whole 120 frames to arrive before its
    // final labels are read.
    for (int i = 0; i < 60; ++i, game.frames(2)) between = between || game.sees("LV.4") || game.sees("LV.5");
    EXPECT_TRUE(between);
    EXPECT_TRUE(game.reads("levelLabel", "LV.6"));
    EXPECT_TRUE(game.reads("shareLabel", "20/160"));
}

TEST_F(GrowthTest, ValuesCountUpFromTheirOldAmount) {
    ChangeView& values = place<ChangeView>({300, 160});
    // Gains are matched to values by index: 100 + 40 gives 140, while 50, 30 and 20 have no gain.
    values.showPreview(basePropertyChanges(Json::parse("[100, 50, 30, 20]"), Json::parse("[40]")));
    EXPECT_TRUE(game.reads("afterLabel", "140")) << "The lines below do not change, so they must show no new value.";
    values.animateToNextPreview(basePropertyChanges(Json::parse("[140, 50, 30, 20]")));
    // After ten frames the number must be on its way, so neither the old 100 nor the final 140 may
    // be readable.
    game.frames(10);
    EXPECT_FALSE(game.sees("100"));
    EXPECT_FALSE(game.sees("140"));
    game.seconds(1);
    EXPECT_TRUE(game.reads("nowLabel", "140", "生命"));
    EXPECT_FALSE(game.sees("afterLabel")) << "Nothing more may be promised.";
}

TEST_F(GrowthTest, AViewOfChangesIsAsHighAsItsLinesAndCentred) {
    ChangeView& values = screen.makeChild<ChangeView>(true, true);
    // The height of 0 is replaced by the view itself, which then serves as the measure of one
    // line.
    values.setSize({400, 0});
    values.animateCompletedStep({{1, 2, 0, "阶"}});
    const float line = values.size().height;
    EXPECT_GT(line, 20);
    values.animateCompletedStep(basePropertyChanges(Json::parse("[100, 50, 30, 20]"), Json::parse("[40, 10, 10, 10]")));
    EXPECT_EQ(values.size().height, 4 * line);
    const Node& first = *values.children().front();
    const Rect last = first.children().back()->unrotatedBoundsInParent();
    // Compares the left margin with the right one. A line at 60 whose last child ends at 280
    // within it leaves 400 - 340 = 60 on the right, so the difference is 0.
    EXPECT_NEAR(first.position().x, 400 - (first.position().x + last.x + last.width), 1);
}

TEST_F(GrowthTest, CostsAreCheckedAgainstThePlayersPresentMoney) {
    player().updateMoney({.silver = 500});
    // The essence carries its owned count of 4 with it, but the silver names none and is compared
    // with the player's money.
    const ItemCost silver{Item::fromItemTable(ItemCost::silverId), 400},
        essence{Item::fromItemTable(ItemCost::heroEssenceId), 5, 4};
    place<CostView>({300, 100}).setCosts({silver, essence});
    EXPECT_TRUE(game.sees("4/5"));
    EXPECT_TRUE(essence.exceedsOwnedCount());
    EXPECT_FALSE(silver.exceedsOwnedCount());
    // The cost object is the same as before, so the money must be looked up at each call: 399 no
    // longer covers 400.
    player().updateMoney({.silver = 399});
    EXPECT_TRUE(silver.exceedsOwnedCount());
}

TEST_F(GrowthTest, LongPricesAreRoundedUpToFit) {
    const ItemCost silver{Item::fromItemTable(ItemCost::silverId), 12'345'678},
        essence{Item::fromItemTable(ItemCost::heroEssenceId), 1'234'567, 99};
    // Five costs share a width of 310. The essence shows the direction of rounding: 1,234,567 is
    // 123.46 units of 10,000, which the nearest number would turn into 123, not 124.
    place<CostView>({310, 100}).setCosts({silver, essence, essence, essence, essence});
    EXPECT_TRUE(game.sees("1235万")) << "The price must be rounded up where there is no room for all digits.";
    EXPECT_TRUE(game.sees("124万"));
}

TEST_F(GrowthTest, OnlyTheFirstUnmetConditionIsReportedAndNothingSent) {
    const auto step = [&](bool first, bool second) {
        confirmLargeCostAndSend(screen, {{first, "too weak"}, {second, "too poor"}}, request::advanceHero, {}, {});
        game.frames(5);
    };
    step(false, false);
    EXPECT_TRUE(game.sees("too weak"));
    step(true, false);
    EXPECT_TRUE(game.sees("too poor"));
    EXPECT_EQ(game.timesSent("card", "clsUp"), 0);
    player().clearModelsAndLoadRole(Json::parse(R"({"1": {"id": "100038"}})"));
    // The reply is lost, so the game cannot know whether the server has carried out the step.
    game.answer("card", "clsUp", "#cut");
    step(true, true);
    game.seconds(1);
    EXPECT_EQ(game.timesSent("card", "clsUp"), 1);
    EXPECT_EQ(game.timesSent("usr", "playerInfo"), 1) << "The step may have been paid, so the money must be requested.";
}

TEST_F(GrowthTest, AButtonStaysBlockedUntilItsConfirmedStepIsDone) {
    game.answer("packet", "list", R"({"1": [{"_id": "a", "resId": 104, "level": 20}]})");
    // The delay keeps the request open long enough to look at the button in between.
    game.answer("card", "clsUp", "#delay 0.3\n{\"1\": {}}");
    player().markItemsOutdated(ItemKind::Hero);
    Button& step = screen.addChild(std::make_unique<Button>("", "step", Size{200, 80}), {.offset = Point{320, 200}});
    screen.onTap(step, [&] {
        // The request leaves only after the confirmation, so the block must outlast the button's
        // own tap handler.
        confirmUsingUp(screen, {{Item::hero(104, 0), 1}}, "b", [&] { send(screen, request::advanceHero); });
    });
    game.tapAndWait("step").tap("确定").frames(3);
    EXPECT_FALSE(step.isEnabledAndUnblocked());
    game.answered().frames(2);
    EXPECT_TRUE(step.isEnabledAndUnblocked());
}

TEST_F(GrowthTest, NoMoreItemsThanAllowedCanBePicked) {
    std::vector<InstanceId> picked;
    std::vector<SaleOrFoodItem> things;
    // The number serves as id and as worth, which makes the sum tell which items are chosen.
    for (const int item : {162, 163, 4001})
        things.push_back({{Item::fromItemTable(item), 1}, std::to_string(item), item});
    screen.open<ItemPickerPopup>(
        {.title = "food",
         .items = things,
         .chosenIds = {"163"},
         .maxCount = 2,
         .maxReachedMessage = "enough",
         .submitsChoiceOnClose = true,
         .sumTextOverride = [](int count, long long worth) { return fmt::format("{} for {}", count, worth); },
         .onChosen = [&](const std::vector<InstanceId>& chosen) { picked = chosen; }});
    // With 163 chosen beforehand, 4001 fills the second place and 162 is refused: 163 + 4001 =
    // 4164.
    game.tap(things[2].name()).tap(things[0].name());
    EXPECT_TRUE(game.sees("enough"));
    EXPECT_TRUE(game.reads("sumLabel", "2 for 4164"));
    // Tapping 163 again frees its place for 162. The result keeps the order of picking.
    game.tap(things[1].name()).tap(things[0].name()).back();
    EXPECT_EQ(picked, (std::vector<InstanceId>{"4001", "162"}));
}

// The first reply is lost, and another request follows by itself.
TEST(Growth, NoGrowthStepCanBeTakenBeforeItsPriceIsKnown) {
    const struct {
        ScreenId screen;
        std::vector<const char*> way;
        const char *module, *price, *step, *button;
    } cases[] = {
        {ScreenId::EquipmentScreen, {"jinglianBtn"}, "equip", "propState", "prop", "xi_lian_btn"},
        {ScreenId::EquipmentScreen, {"tab2", "checkBtn"}, "fashion", "listFashion", "lvUp", "qianghuaBtn"},
        {ScreenId::HeroesScreen, {"qianghuaBtn", "tab2"}, "card", "soulUp@op=1", "soulUp", "soulBtn"},
        {ScreenId::PetsScreen, {"qianghuaBtn", "autoBtn"}, "pet", "lvUp@op=1", "lvUp", "feedBtn"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.button);
        TestGame game;
        // Nothing can be trained beyond the player's level.
        game.account("level", 45).account("soul", 99'999).open(c.screen);
        for (const char* step : c.way) {
            // Only the last tap asks for the price, so the failure is set just before it.
            // Comparing pointers is enough, as both come from the same vector.
            if (step == c.way.back()) game.answer(c.module, c.price, "#once\n#status 502");
            game.tap(step).seconds(1);
        }
        EXPECT_THROW(game.tap(c.button), Pilot::Failure);
        game.seconds(6);
        // Counted after the price has arrived, because in some rows price and step use the same
        // request and differ only in op.
        const int asked = game.timesSent(c.module, c.step);
        game.tap(c.button).seconds(0.5);
        EXPECT_GT(game.timesSent(c.module, c.step), asked);
    }
}
