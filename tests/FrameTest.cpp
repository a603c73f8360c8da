/*
 * Runs the frame around the game's screens without a real player: the bars and their content area,
 * the back key, the celebration of new levels and the hero head. The tests set the player's data,
 * open or show a screen, and let frames pass, because many changes become visible only in a later
 * frame. They then look for texts and nodes or ask the navigator which screen is current. Level
 * tests first mark the old level as announced, since rewards are counted from that level to the
 * present one.
 */
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Text.h"
#include "game/Core/BottomBar.h"
#include "game/Core/HeroHeadView.h"
#include "game/Core/Platform.h"
#include "game/Guide/NewPlayerGuide.h"
#include "game/Player/LevelUpPopup.h"
#include "tests/PlainGame.h"

using enum ScreenId;

namespace {

// A screen with unsaved changes.
struct Draft : BaseScene {
    Draft() : BaseScene({}) {}
    // Keeps the handler instead of calling it, so leaving stays pending until the test calls it.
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
        // The top bar takes 72 and the bottom bar 104: a window 853 high leaves 677. As y counts
        // from the bottom edge, the content starts at 104.
        EXPECT_EQ(whole.height, float(height) - 72 - 104);
        EXPECT_EQ(whole.y, 104);
        const Rect below = room({.stripLayout = "public/bottom_frame"});
        // The strip takes its 104 from the upper end, so 677 becomes 573 while y stays the same.
        EXPECT_EQ(below.height, whole.height - 104);
        EXPECT_EQ(below.y, whole.y);
        // An empty layout name means no bottom bar, so the content reaches down to the edge.
        EXPECT_EQ(room({.bottomLayout = ""}).y, 0);
    }
}

TEST(BaseScene, BarsKeepTheirNodesWhenTheContentUsesTheSameNames) {
    TestGame game;
    player().updateMoney({.gold = 77});
    BaseScene& screen = game.show<BaseScene>(BaseScene::FrameOptions{.contentLayout = "demo/menu"});
    // The text is found in the bar although the content has a node of the same name; the lookup
    // through the screen's ui below must find the content's node instead.
    EXPECT_TRUE(game.reads("goldLabel", "77"));
    EXPECT_EQ(screen.ui["goldLabel"].displayedText(), "") << "This name must refer to the node of the content.";
}

TEST(BaseScene, TheLargestNumbersFitIntoTheTopBar) {
    TestGame game;
    // A std::function rather than auto, because the lambda calls itself to walk the whole tree of
    // nodes.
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
    EXPECT_EQ(navigator().currentScreenId(), ContestsScreen);

    Draft& draft = game.show<Draft>();
    game.tap("背包").frames(20);
    // An assertion, because the next line uses the draft, which may no longer exist if another
    // scene has replaced it.
    ASSERT_EQ(scenes().topScene(), &draft);
    draft.unfinished();
    game.frames(20);
    EXPECT_EQ(navigator().currentScreenId(), BagScreen);
}

TEST(BottomBar, TheBottomBarMarksTheCurrentScreenAndGuidesBeginners) {
    // The arrow is expected at levels 6 and 19 but not at 5 or 20, and not on the chapter screen
    // even at level 6. The name none matches no button, so on the mail screen all of them must be
    // unselected.
    const struct {
        ScreenId screen;
        const char* lit;
        int level;
        bool arrow;
    } cases[] = {{HomeScreen, "mainSceneBtn", 5, false},
                 {ContestsScreen, "activityBtn", 6, true},
                 {ChapterScreen, "battleBtn", 6, false},
                 {MailScreen, "none", 19, true},
                 {BagScreen, "bagBtn", 20, false}};
    PlainGame game;
    for (const auto& c : cases) {
        // The level changes while another screen is open, so the screen of the case is opened with
        // its level already set.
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
    // The same screen stays open, so the button has to notice the new level by itself within these
    // frames.
    game.frames(2);
    EXPECT_TRUE(isGrey());
    player().updateStats({.level = 60});
    game.frames(2);
    EXPECT_FALSE(isGrey());
}

TEST(BaseScene, TheBackKeyLeadsBackThenHomeThenOffersToQuit) {
    PlainGame game;
    game.open(ContestsScreen);
    // Puts a second scene above the contests, so the first press of the key has something to close
    // without changing the current screen.
    scenes().push(*scenes().topScene(), PlainGame::screen());
    game.frames(20).back().frames(20);
    EXPECT_EQ(scenes().sceneCount(), 1);
    EXPECT_EQ(navigator().currentScreenId(), ContestsScreen);
    game.back().frames(20);
    EXPECT_EQ(navigator().currentScreenId(), HomeScreen);
    game.back();
    EXPECT_TRUE(game.sees("就此歇息"));
    EXPECT_TRUE(game.tap("取消").frames(5).frames(1).sees("首页"));
    game.back();
    // Confirming ends the game, which the pilot reports by throwing.
    EXPECT_THROW(game.tap("确定"), Pilot::Failure) << "The game must end.";
}

TEST(LevelUp, ALevelUpGivesItsRewardsOnceAndAnnouncesNewFeatures) {
    PlainGame game;
    game.open(HomeScreen);
    player().updateStats({.level = 7, .energy = 10});
    player().markLevelAnnouncedAndRewarded();
    player().updateMoney({.gold = 100});
    int done = 0;
    Scope screen;
    addLevelUpGainsAndCelebrate(screen, [&] { ++done; });
    // Even with nothing to celebrate the handler runs a frame later, not within the call, so
    // callers can rely on one order.
    EXPECT_EQ(done, 0);
    game.frames(1);
    EXPECT_EQ(done, 1) << "There is no new level to show.";

    player().updateStats({.level = 9});
    addLevelUpGainsAndCelebrate(screen, [&] { ++done; });
    // Two new levels give 20 energy and 10 gold apiece: 10 + 40 = 50 and 100 + 20 = 120.
    EXPECT_EQ(player().energy().current, 50);
    EXPECT_EQ(player().gold(), 120);
    game.frames(10).tap("确定");
    // After the popup the new features are announced one by one, and the handler waits until the
    // last of them is confirmed.
    for (const char* feature : {"【签到】", "【炼化炉】"}) {
        EXPECT_EQ(done, 1);
        EXPECT_TRUE(game.frames(10).sees(feature));
        EXPECT_FALSE(game.sees("前往"));
        game.tap("确定");
    }
    game.frames(1);
    EXPECT_EQ(done, 2);

    // With the guide at this step, the last announcement offers only the way to the home screen.
    // Going there drops the handler, so done stays at 2.
    newPlayerGuide().resumeAt(860);
    player().updateStats({.level = 10});
    game.open(BagScreen);
    addLevelUpGainsAndCelebrate(screen, [&] { ++done; });
    game.frames(10).tap("确定").frames(10);
    EXPECT_TRUE(game.sees("【排行榜】")) << "The guide teaches the other new feature.";
    game.tap("确定").frames(10);
    EXPECT_FALSE(game.sees("确定")) << "The guide must lead to the home screen.";
    game.tap("前往").frames(20);
    EXPECT_EQ(navigator().currentScreenId(), HomeScreen);
    EXPECT_EQ(done, 2) << "The handler must not be called after the player went home.";
    EXPECT_EQ(player().gold(), 130);
}

// The first payment gives thirty levels at once.
TEST(LevelUp, AnnouncementsOfManyNewFeaturesCanBeSkipped) {
    PlainGame game;
    game.open(HomeScreen);
    player().updateStats({.level = 9});
    player().markLevelAnnouncedAndRewarded();
    player().updateStats({.level = 38});
    Scope screen;
    addLevelUpGainsAndCelebrate(screen);
    game.frames(10).tap("确定").frames(10);
    EXPECT_TRUE(game.sees("【法宝争夺】"));
    // One tap must end the whole series, not just the announcement in view.
    game.tap("skipBtn").frames(10);
    EXPECT_FALSE(game.sees("新功能开启"));
}

// Pills also give experience, and then the home screen has already requested the new amounts.
TEST(LevelUp, LevelUpRewardsThatTheServerHasCountedAreNotAddedAgain) {
    PlainGame game;
    game.open(HomeScreen);
    player().updateStats({.level = 6});
    player().markLevelAnnouncedAndRewarded();
    // The server's amounts already include level 7. Only level 8 may be added, so 110 gold becomes
    // 120 and 30 energy becomes 50, while the popup still starts from level 6.
    player().loadPlayerInfo(Json::parse(R"({"1": {"level": 7, "gold": 110, "resisVal": [30, 60]}})"));
    player().updateStats({.level = 8});
    Scope screen;
    addLevelUpGainsAndCelebrate(screen);
    EXPECT_EQ(player().gold(), 120);
    EXPECT_EQ(player().energy().current, 50);
    EXPECT_TRUE(game.frames(10).reads("beforeLabel", "LV.6"));
}

TEST(LevelUp, LevelMilestonesAreReportedToThePlatform) {
    // Static, because the member function of a local class cannot use the ordinary variables of
    // the function around it.
    static std::vector<int> events;
    struct Statistics : Platform {
        void reportStatisticsEvent(int event) override { events.push_back(event); }
    };
    // An event is due when its level is crossed, not just when it is hit: 5 to 11 passes level 6
    // and reports 4. Event 7 needs level 12, so neither 5 to 11 nor 10 to 11 reports it.
    const struct {
        int before, now;
        std::vector<int> events;
    } cases[] = {{4, 5, {}}, {5, 6, {4}}, {6, 9, {}}, {9, 12, {7}}, {5, 11, {4}}, {10, 11, {}}};
    PlainGame game;
    game.open(HomeScreen);
    setPlatform(std::make_unique<Statistics>());
    for (const auto& c : cases) {
        events.clear();
        player().updateStats({.level = c.before});
        player().markLevelAnnouncedAndRewarded();
        player().updateStats({.level = c.now});
        Scope screen;
        addLevelUpGainsAndCelebrate(screen);
        EXPECT_EQ(events, c.events) << c.before << " to " << c.now;
    }
}

TEST(HeroHeadView, AHeroHeadShowsWhyTheHeroIsUnavailable) {
    PlainGame game;
    game.open(HomeScreen);
    HeroHeadView& head = scenes().topScene()->makeChild<HeroHeadView>(HeroHeadView::Options{});
    head.place({.parentShare = Point{0.5f, 0.5f}, .zOrder = 5});
    EXPECT_FALSE(game.sees(tr("@UnknownThing"))) << "An empty slot must not show an unknown item.";
    const struct {
        HeroHeadView::Options look;
        const char* says;
    } cases[] = {
        {{.heroId = 101, .state = HeroSelectionState::Selected}, "上阵中"},
        {{.heroId = 101, .life = CappedAmount{0, 50}, .state = HeroSelectionState::Selected}, "已阵亡"},
        {{.heroId = 101, .life = CappedAmount{5, 50}, .state = HeroSelectionState::Supporting}, "助阵中"},
        {{.heroId = 101, .rank = 3}, "+3"},
    };
    for (const auto& c : cases) {
        head.update(c.look);
        // One view is reused for all cases, so an update must also remove the former text. A dead
        // hero counts as dead even while selected.
        for (const auto& other : cases)
            EXPECT_EQ(game.sees(other.says), other.says == c.says) << c.says << " / " << other.says;
    }
}
