/*
 * Checks the frame that BaseScene puts around a screen's content, and how the bottom bar and the
 * back key move between screens. Layout tests show a bare BaseScene with chosen frame options and
 * measure or search it. Navigation tests open screens by their ids in a PlainGame, send taps or
 * the back key, and then ask the navigator or the scene stack where they ended up. The bars take
 * their numbers from the global player, which the tests change directly.
 */
#include "data/Player.h"
#include "engine/Text.h"
#include "game/Core/BottomBar.h"
#include "tests/PlainGame.h"

using enum ScreenId;

namespace {

// A screen with unsaved changes.
struct Draft : BaseScene {
    Draft() : BaseScene({}) {}
    // Keeps the continuation instead of running it, so leaving stays pending until the test calls
    // unfinished itself.
    void confirmLeaving(const Handler& go) override { unfinished = go; }
    Handler unfinished;
};

}  // namespace

TEST(BaseScene, TheContentOfAScreenLiesBetweenItsBars) {
    for (const int height : {853, 960, 1386, 1565}) {
        TestGame game({.windowWidth = 640, .windowHeight = height});
        const auto room = [&](const BaseScene::FrameOptions& frame) {
            return game.show<BaseScene>(frame).contentArea();
        };
        const Rect whole = room({});
        // For a height of 853 this leaves 853 - 72 - 104 = 677, and 573 with a second bar. That
        // bar takes its room from the height alone, so y stays at 104.
        EXPECT_EQ(whole.height, float(height) - 72 - 104);
        EXPECT_EQ(whole.y, 104);
        const Rect below = room({.secondBarLayout = "public/bottom_frame"});
        EXPECT_EQ(below.height, whole.height - 104);
        EXPECT_EQ(below.y, whole.y);
        EXPECT_EQ(room({.bottomLayout = ""}).y, 0);
    }
}

TEST(BaseScene, BarsKeepTheirNodesWhenTheContentUsesTheSameNames) {
    TestGame game;
    player().updateMoney({.gold = 77});
    BaseScene& screen = game.show<BaseScene>(BaseScene::FrameOptions{.contentLayout = "demo/menu"});
    EXPECT_TRUE(game.reads("goldLabel", "77"));
    EXPECT_EQ(screen.ui["goldLabel"].displayedText(), "") << "This name must refer to the node of the content.";
}

TEST(BaseScene, TheLargestNumbersFitIntoTheTopBar) {
    TestGame game;
    // The lambda calls itself for the children, which needs a named type; with auto it could not
    // refer to itself.
    const std::function<void(const Node&)> look = [&](const Node& node) {
        const auto* text = dynamic_cast<const Text*>(&node);
        EXPECT_FALSE(text && text->isTruncated()) << node.displayedText();
        for (const auto& child : node.children()) look(*child);
    };
    for (const long long much : {9'999'999ll, 98'765'432ll, 99'999'999ll, 1'999'999'999ll}) {
        player().updateStats({.level = 150, .power = much});
        player().updateMoney({.gold = much, .silver = much});
        look(game.show<BaseScene>(BaseScene::FrameOptions{}));
    }
}

TEST(BaseScene, TheBottomBarWaitsForScreensWithUnsavedChanges) {
    PlainGame game;
    game.open(HomeScreen);
    game.tap("背包").frames(20);
    EXPECT_EQ(navigator().currentScreenId(), BagScreen);
    game.tap("活动").frames(20);
    EXPECT_EQ(navigator().currentScreenId(), ChallengesScreen);

    Draft& draft = game.show<Draft>();
    game.tap("背包").frames(20);
    ASSERT_EQ(scenes().topScene(), &draft);
    // Runs the stored continuation, which must complete the very change of screen that the tap
    // asked for.
    draft.unfinished();
    game.frames(20);
    EXPECT_EQ(navigator().currentScreenId(), BagScreen);
}

TEST(BottomBar, TheBottomBarMarksTheCurrentScreenAndGuidesBeginners) {
    const struct {
        ScreenId screen;
        const char* lit;
        int level;
        bool arrow;
    } cases[] = {{HomeScreen, "mainSceneBtn", 5, false},
                 {ChallengesScreen, "activityBtn", 6, true},
                 {ChapterScreen, "battleBtn", 6, false},
                 {MailScreen, "none", 19, true},
                 {BagScreen, "bagBtn", 20, false}};
    PlainGame game;
    for (const auto& c : cases) {
        // The level changes while another screen is open, so each screen under test is opened with
        // its new level already set.
        game.open(SettingsScreen);
        player().updateStats({.level = c.level});
        game.open(c.screen);
        for (const char* name : {"mainSceneBtn", "formSettingBtn", "battleBtn", "activityBtn", "bagBtn", "shopBtn"})
            EXPECT_EQ(game.node<Button>(name).isSelected(), name == std::string_view(c.lit)) << name;
        EXPECT_EQ(game.sees("guide_arrow"), c.arrow) << c.level;
    }
}

TEST(BottomBar, TheShopButtonIsGreyUntilItsLevel) {
    TestGame game;
    game.show<BaseScene>(BaseScene::FrameOptions());
    const auto isGrey = [&] { return game.node("shopBtn").isGreyscale(); };
    player().updateStats({.level = 1});
    // The screen is not shown again after a change of level, so the bar has to follow it within
    // these two frames.
    game.frames(2);
    EXPECT_TRUE(isGrey());
    player().updateStats({.level = 60});
    game.frames(2);
    EXPECT_FALSE(isGrey());
}

TEST(BaseScene, TheBackKeyLeadsBackThenHomeThenOffersToQuit) {
    PlainGame game;
    game.open(ChallengesScreen);
    // Puts a second scene on the stack, so the first back key has one to remove before the second
    // leads home.
    scenes().push(*scenes().topScene(), PlainGame::screen());
    game.frames(20).back().frames(20);
    EXPECT_EQ(scenes().sceneCount(), 1);
    EXPECT_EQ(navigator().currentScreenId(), ChallengesScreen);
    game.back().frames(20);
    EXPECT_EQ(navigator().currentScreenId(), HomeScreen);
    game.back();
    EXPECT_TRUE(game.sees("就此歇息"));
    game.tap("取消").gone("就此歇息").frames(5);
    game.back();
    EXPECT_THROW(game.tap("确定"), Pilot::Failure) << "The game must end.";
}
