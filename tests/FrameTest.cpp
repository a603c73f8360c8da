#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Text.h"
#include "game/Core/BottomBar.h"
#include "game/Core/HeroHead.h"
#include "game/Core/Platform.h"
#include "game/Guide/Guide.h"
#include "game/Player/LevelUp.h"
#include "tests/PlainGame.h"

using enum GAME_STATE;

namespace {

// A screen with something unfinished.
struct Draft : BaseScene {
    Draft() : BaseScene({}) {}
    void leave(const Handler& go) override { unfinished = go; }
    Handler unfinished;
};

}  // namespace

TEST(BaseScene, ContentHasTheRoomBetweenTheBars) {
    for (const int height : {853, 960, 1386, 1565}) {
        TestGame game({.width = 640, .height = height});
        const auto room = [&](const BaseScene::Frame& frame) { return game.show<BaseScene>(frame).contentBox(); };
        const Rect whole = room({});
        EXPECT_EQ(whole.height, float(height) - 72 - 104);
        EXPECT_EQ(whole.y, 104);
        const Rect below = room({.subTop = "public/bottom_frame"});
        EXPECT_EQ(below.height, whole.height - 104);
        EXPECT_EQ(below.y, whole.y);
        EXPECT_EQ(room({.bottom = ""}).y, 0);
    }
}

TEST(BaseScene, ItsBarsKeepTheirNamesakes) {
    TestGame game;
    player().setMoney({.gold = 77});
    BaseScene& screen = game.show<BaseScene>(BaseScene::Frame{.content = "demo/menu"});
    EXPECT_TRUE(game.sees("77"));
    EXPECT_EQ(screen.ui["goldLabel"].words(), "") << "that of the content is the screen's own";
}

TEST(BaseScene, TheLargestNumbersHaveRoomInItsBar) {
    TestGame game;
    const std::function<void(const Node&)> look = [&](const Node& node) {
        const auto* text = dynamic_cast<const Text*>(&node);
        EXPECT_FALSE(text && text->cut()) << node.words();
        for (const auto& child : node.children()) look(*child);
    };
    for (const long long much : {9'999'999ll, 98'765'432ll, 99'999'999ll, 1'999'999'999ll}) {
        player().set({.level = 150, .power = much});
        player().setMoney({.gold = much, .silver = much});
        look(game.show<BaseScene>(BaseScene::Frame{}));
    }
}

TEST(BaseScene, TheBottomBarLeadsOnUnlessTheScreenObjects) {
    PlainGame game;
    game.open(STATE_MAIN_MENU);
    game.tap("背包").frames(20);
    EXPECT_EQ(navigator().currentState(), STATE_BEIBAO);
    game.tap("活动").frames(20);
    EXPECT_EQ(navigator().currentState(), STATE_HUODONG);

    Draft& draft = game.show<Draft>();
    game.tap("背包").frames(20);
    ASSERT_EQ(stage().scene(), &draft);
    draft.unfinished();
    game.frames(20);
    EXPECT_EQ(navigator().currentState(), STATE_BEIBAO);
}

TEST(BottomBar, LightsTheWayThatOneIsOnAndLeadsBeginnersOn) {
    const struct {
        GAME_STATE screen;
        const char* lit;
        int level;
        bool arrow;
    } cases[] = {{STATE_MAIN_MENU, "mainSceneBtn", 5, false},
                 {STATE_HUODONG, "activityBtn", 6, true},
                 {STATE_SUBMAP, "battleBtn", 6, false},
                 {STATE_MAIL, "none", 19, true},
                 {STATE_BEIBAO, "bagBtn", 20, false}};
    PlainGame game;
    for (const auto& c : cases) {
        game.open(STATE_SETTING);
        player().set({.level = c.level});
        game.open(c.screen);
        for (const auto& child : stage().scene()->children()) {
            auto* bar = dynamic_cast<BottomBar*>(child.get());
            for (const char* name : {"mainSceneBtn", "formSettingBtn", "battleBtn", "activityBtn", "bagBtn", "shopBtn"})
                EXPECT_EQ(bar && bar->ui.get<Button>(name).selected(), bar && name == std::string_view(c.lit)) << name;
        }
        EXPECT_EQ(game.sees("guide_arrow"), c.arrow) << c.level;
    }
}

TEST(BottomBar, TheShopIsGreyUntilItsLevelOpensIt) {
    TestGame game;
    game.show<BaseScene>(BaseScene::Frame());
    const auto isGrey = [] {
        for (const auto& child : stage().scene()->children())
            if (auto* bar = dynamic_cast<BottomBar*>(child.get())) return bar->ui["shopBtn"].grey();
        return false;
    };
    player().set({.level = 1});
    game.frames(2);
    EXPECT_TRUE(isGrey());
    player().set({.level = 60});
    game.frames(2);
    EXPECT_FALSE(isGrey());
}

TEST(BaseScene, BackLeadsDownThenHomeThenAsks) {
    PlainGame game;
    game.open(STATE_HUODONG);
    stage().push(*stage().scene(), PlainGame::screen());
    game.frames(20).back().frames(20);
    EXPECT_EQ(stage().depth(), 1);
    EXPECT_EQ(navigator().currentState(), STATE_HUODONG);
    game.back().frames(20);
    EXPECT_EQ(navigator().currentState(), STATE_MAIN_MENU);
    game.back();
    EXPECT_TRUE(game.sees("就此歇息"));
    EXPECT_TRUE(game.tap("取消").frames(5).frames(1).sees("首页"));
    game.back();
    EXPECT_THROW(game.tap("确定"), Pilot::Failure) << "the game is left";
}

TEST(LevelUp, HandsOverItsGiftsOnceAndAnnouncesWhatHasOpened) {
    PlainGame game;
    game.open(STATE_MAIN_MENU);
    player().set({.level = 7, .energy = 10});
    player().celebrate();
    player().setMoney({.gold = 100});
    int done = 0;
    Scope screen;
    celebrateLevel(screen, [&] { ++done; });
    EXPECT_EQ(done, 0);
    game.frames(1);
    EXPECT_EQ(done, 1) << "nothing to celebrate";

    player().set({.level = 9});
    celebrateLevel(screen, [&] { ++done; });
    EXPECT_EQ(player().energy().now, 50);
    EXPECT_EQ(player().gold(), 120);
    game.frames(10).tap("确定");
    for (const char* feature : {"【签到】", "【炼化炉】"}) {
        EXPECT_EQ(done, 1);
        EXPECT_TRUE(game.frames(10).sees(feature));
        EXPECT_FALSE(game.sees("前往"));
        game.tap("确定");
    }
    game.frames(1);
    EXPECT_EQ(done, 2);

    guide().begin(860);
    player().set({.level = 10});
    game.open(STATE_BEIBAO);
    celebrateLevel(screen, [&] { ++done; });
    game.frames(10).tap("确定").frames(10);
    EXPECT_TRUE(game.sees("【排行榜】")) << "the lesson is about the other one";
    game.tap("确定").frames(10);
    EXPECT_FALSE(game.sees("确定")) << "the guide wants him to go home";
    game.tap("前往").frames(20);
    EXPECT_EQ(navigator().currentState(), STATE_MAIN_MENU);
    EXPECT_EQ(done, 2) << "who has gone home does not go on";
    EXPECT_EQ(player().gold(), 130);
}

// The first payment brings thirty levels at once.
TEST(LevelUp, ManyNewFeaturesCanBeSkipped) {
    PlainGame game;
    game.open(STATE_MAIN_MENU);
    player().set({.level = 9});
    player().celebrate();
    player().set({.level = 38});
    Scope screen;
    celebrateLevel(screen);
    game.frames(10).tap("确定").frames(10);
    EXPECT_TRUE(game.sees("【法宝争夺】"));
    game.tap("skipBtn").frames(10);
    EXPECT_FALSE(game.sees("新功能开启"));
}

// Experience also comes from pills, and then the home screen has asked for the new amounts already.
TEST(LevelUp, GivesNothingThatTheServerHasCountedAlready) {
    PlainGame game;
    game.open(STATE_MAIN_MENU);
    player().set({.level = 6});
    player().celebrate();
    player().loadInfo(Value::parse(R"({"1": {"level": 7, "gold": 110, "resisVal": [30, 60]}})"));
    player().set({.level = 8});
    Scope screen;
    celebrateLevel(screen);
    EXPECT_EQ(player().gold(), 120);
    EXPECT_EQ(player().energy().now, 50);
    EXPECT_TRUE(game.frames(10).sees("LV.6"));
}

TEST(LevelUp, ReportsItsMilestones) {
    static std::vector<int> events;
    struct Statistics : Platform {
        void reached(int event) override { events.push_back(event); }
    };
    const struct {
        int before, now;
        std::vector<int> events;
    } cases[] = {{4, 5, {}}, {5, 6, {4}}, {6, 9, {}}, {9, 12, {7}}, {5, 11, {4}}, {10, 11, {}}};
    PlainGame game;
    game.open(STATE_MAIN_MENU);
    setPlatform(std::make_unique<Statistics>());
    for (const auto& c : cases) {
        events.clear();
        player().set({.level = c.before});
        player().celebrate();
        player().set({.level = c.now});
        Scope screen;
        celebrateLevel(screen);
        EXPECT_EQ(events, c.events) << c.before << " to " << c.now;
    }
}

TEST(HeroHead, SaysWhyAHeroCannotCome) {
    PlainGame game;
    game.open(STATE_MAIN_MENU);
    HeroHead& head = stage().scene()->make<HeroHead>(HeroHead::Look{});
    head.place({.from = Point{0.5f, 0.5f}, .z = 5});
    EXPECT_FALSE(game.sees(tr("@UnknownThing"))) << "a place without a hero";
    const struct {
        HeroHead::Look look;
        const char* says;
    } cases[] = {
        {{.card = 101, .state = HERO_STATE::selected}, "上阵中"},
        {{.card = 101, .life = Amount{0, 50}, .state = HERO_STATE::selected}, "已阵亡"},
        {{.card = 101, .life = Amount{5, 50}, .state = HERO_STATE::zhuzhen}, "助阵中"},
        {{.card = 101, .cls = 3}, "+3"},
    };
    for (const auto& c : cases) {
        head.show(c.look);
        for (const auto& other : cases)
            EXPECT_EQ(game.sees(other.says), other.says == c.says) << c.says << " / " << other.says;
    }
}
