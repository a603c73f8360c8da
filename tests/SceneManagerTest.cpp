/*
 * A shared string collects what probe scenes and nodes record about their lifetime, touches and
 * keys, and the tests compare it with the exact order expected. The fixture shows a scene named
 * root, lets it settle and clears the string. A test then makes requests through scenes(), lets
 * frames pass and compares. The scene stack changes as soon as a request is made, but the enter
 * and exit hooks wait for a frame, so the steps between a request and its comparison matter. The
 * last tests read pixels back to check how scenes fit the window.
 */
#include <SDL.h>

#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "engine/Text.h"
#include "tests/TestGame.h"

namespace {

// Every entry ends with a space, so the expected strings do too. It outlives the fixtures, because
// scenes still write to it while a game is torn down.
std::string story;

// The name comes first in each entry: a scene "a" writes "a built ", "a+ ", "a! ", "a- " and "a
// gone ".
struct Told : Scene {
    explicit Told(std::string as) : called(std::move(as)) { tell(" built"); }
    ~Told() override { tell(" gone"); }
    void onEnterActiveScene() override { tell("+"); }
    void onExitActiveScene() override {
        tell("-");
        // This runs after "-" is recorded, so whatever the hook builds appears behind the exit
        // that caused it.
        if (leaving) leaving();
    }
    void onFadedIn() override { tell("!"); }
    void tell(const char* what) const { story += called + what + " "; }
    std::string called;
    std::function<void()> leaving;
};

std::unique_ptr<Told> told(const char* name) {
    return std::make_unique<Told>(name);
}

struct SceneManagerTest : testing::Test {
    SceneManagerTest() {
        game.show<Told>("root");
        // Root has to enter and fade in before the string is cleared, or its own entries would mix
        // with those of the test.
        game.seconds(0.5);
        story.clear();
    }
    TestGame game;
};

TEST_F(SceneManagerTest, TheOldSceneExitsBeforeTheNewOneEnters) {
    scenes().replaceAll(told("a"));
    // Only the constructor has run so far. Root exits in a later frame, and is destroyed only
    // after the new scene has entered.
    EXPECT_EQ(story, "a built ");
    game.seconds(0.5);
    EXPECT_EQ(story, "a built root- a+ root gone a! ");
}

TEST_F(SceneManagerTest, PushedScenesCoverOthersAndPoppingStopsAtTheRoot) {
    for (const char* name : {"a", "b", "c"}) {
        // The first argument is the node that asks for the push. It must belong to the top scene,
        // so it is looked up anew in each round.
        scenes().push(*scenes().topScene(), told(name));
        game.seconds(0.5);
    }
    EXPECT_EQ(scenes().sceneCount(), 4);
    story.clear();
    scenes().pop(scenes().topScene());
    game.seconds(0.5);
    EXPECT_EQ(story, "c- b+ c gone b! ");
    story.clear();
    scenes().popToRoot();
    // The stack is already down to root here, and the last scene can't be popped. Scene a was
    // covered all the time, so it goes without another exit.
    scenes().pop(scenes().topScene());
    game.seconds(0.5);
    EXPECT_EQ(story, "b- root+ b gone a gone root! ");
    EXPECT_EQ(scenes().sceneCount(), 1);
}

TEST_F(SceneManagerTest, OfSeveralSceneChangesOnlyTheLastEnters) {
    scenes().replaceAll(told("a"));
    scenes().replaceAll(told("b"));
    scenes().push(*scenes().topScene(), told("c"));
    game.seconds(0.5);
    // Root exits once, for all three requests. Scene a is destroyed without having entered, while
    // b stays below c and has not entered either.
    EXPECT_EQ(story, "a built b built c built root- c+ root gone a gone c! ");
    scenes().pop(scenes().topScene());
    game.seconds(0.5);
    // This is the first time that b enters, since c covered it from the start.
    EXPECT_TRUE(story.ends_with("c- b+ c gone b! ")) << story;
}

TEST_F(SceneManagerTest, RequestsFromClosedOrCoveredScenesChangeNothing) {
    const WeakRef<Scene> root = scenes().topScene();
    scenes().push(*scenes().topScene(), told("picker"));
    const WeakRef<Scene> picker = scenes().topScene();
    Node& popup = scenes().topScene()->makeChild<Node>();
    scenes().push(*scenes().topScene(), told("news"));
    // The picker is covered by "news" now, so neither it nor its popup may change the stack. The
    // count stays at three: root, picker and news.
    scenes().pop(picker);
    scenes().replaceTop(picker, told("x"));
    scenes().push(popup, told("x"));
    EXPECT_EQ(scenes().sceneCount(), 3);
    scenes().pop(scenes().topScene());
    // With "news" popped, the picker is on top again and the same popup may push. One scene less
    // and one more make three again.
    scenes().push(popup, told("fight"));
    EXPECT_EQ(scenes().sceneCount(), 3);
    scenes().pop(scenes().topScene());
    scenes().pop(picker);
    game.seconds(0.5);
    // The picker was popped before these frames and no longer exists, so its reference must be
    // harmless. Root is the last scene and stays.
    scenes().pop(picker);
    scenes().pop(root);
    EXPECT_EQ(scenes().topScene(), root.get());
}

TEST_F(SceneManagerTest, ExitHooksMayRequestAnotherScene) {
    // The hook runs in the middle of the change to a. Its own request wins, so a is destroyed
    // without an "a+".
    static_cast<Told*>(scenes().topScene())->leaving = [] { scenes().replaceAll(told("b")); };
    scenes().replaceAll(told("a"));
    game.seconds(0.5);
    EXPECT_EQ(story, "a built root- b built b+ root gone a gone b! ");
}

TEST(SceneManager, ScenesCanUseModelsUntilTheProgramHasEnded) {
    struct Purse {
        int gold = 0;
    };
    struct Last : Scene {
        explicit Last(int& into) : found(into) {}
        // The destructor runs while the game is torn down. A model that had been destroyed earlier
        // and made anew would hold 0 instead of 5.
        ~Last() override { found = context().model<Purse>().gold; }
        int& found;
    };
    // This is declared outside the block because the scene writes to it when the game ends.
    int found = 0;
    {
        TestGame game;
        game.show<Last>(found);
        context().model<Purse>().gold = 5;
    }
    EXPECT_EQ(found, 5);
}

TEST(SceneManager, TextsMadeBeforeTheWindowMayOutliveIt) {
    {
        const Context context(LaunchOptions{.isOffscreen = true});
        const Text early("早");
        app();
        scenes().replaceAll(std::make_unique<Scene>());
        scenes().topScene()->makeChild<Text>("晚");
        app().runFrame();
        app().drawFrame();
        // Errors from the setup are dropped, so the check below sees only those raised while the
        // texts and the context are destroyed at the end of the block.
        SDL_ClearError();
    }
    EXPECT_STREQ(SDL_GetError(), "");
}

// Records the touches that it gets.
struct Feeler : Node {
    Feeler(const char* as, Rect at, bool takes = true) : Node({at.width, at.height}), taking(takes) {
        setName(as);
        setTouchable(true);
        setPosition({at.x, at.y});
    }
    bool observesTouches() const override { return looking; }
    // The comma records the touch before the answer is returned, so a refusal leaves an entry as
    // well.
    bool touchBegan(const Touch&) override { return story += name() + "1 ", taking; }
    void touchMoved(const Touch&) override { story += name() + "2 "; }
    void touchEnded(const Touch&) override { story += name() + "3 "; }
    void touchCancelled(const Touch&) override { story += name() + "x "; }
    // Only sideways movement counts, and it must exceed 10 in total.
    bool tryTakeOverTouch(const Touch& touch) override { return claiming && std::abs(touch.totalMovement().x) > 10; }
    // Returning false passes the key on to the next node. The entry is written first, because the
    // handler may destroy this node.
    bool handleKey(Key) override {
        story += name() + "k ";
        if (pressed) pressed();
        return false;
    }
    bool taking, looking = false, claiming = false;
    std::function<void()> pressed;
};

// Sends one whole touch and returns what it caused. Without a distance no move is sent, so a plain
// tap gives "low1 low3 ".
std::string touch(ScenePoint at, Point by = {}) {
    story.clear();
    scenes().dispatchTouch(Touch::Phase::Began, at);
    if (by != Point{}) scenes().dispatchTouch(Touch::Phase::Moved, {at.x + by.x, at.y + by.y});
    scenes().dispatchTouch(Touch::Phase::Ended, {at.x + by.x, at.y + by.y});
    return story;
}

TEST_F(SceneManagerTest, TheTopmostNodeThatAcceptsATouchGetsAllOfIt) {
    Node& scene = *scenes().topScene();
    auto& low = scene.makeChild<Feeler>("low", Rect{0, 0, 300, 300});
    auto& refusing = scene.makeChild<Feeler>("no", Rect{0, 0, 200, 200}, false);
    auto& looker = scene.makeChild<Feeler>("eye", Rect{0, 0, 100, 100});
    looker.looking = true;
    EXPECT_EQ(touch({250, 250}, {1, 1}), "low1 low2 low3 ");
    EXPECT_EQ(touch({150, 150}), "no1 low1 low3 ");
    // An observer hears the beginning and the end but does not keep the touch from the nodes
    // below. The refusing node is asked once and gets no end.
    EXPECT_EQ(touch({50, 50}), "eye1 no1 low1 eye3 low3 ");
    refusing.setVisible(false);
    looker.destroy();
    EXPECT_EQ(touch({50, 50}), "low1 low3 ");
    low.setZOrder(-1);
    low.makeChild<Feeler>("child", Rect{10, 10, 50, 50});
    EXPECT_EQ(touch({20, 20}), "child1 child3 ");
    EXPECT_EQ(touch({500, 500}), "");
}

TEST_F(SceneManagerTest, ClippedNodesTakeNoTouchesAndHolesLetThemThrough) {
    Node& scene = *scenes().topScene();
    auto& window = scene.makeChild<Node>(Size{100, 100});
    window.setClipsChildren(true);
    window.makeChild<Feeler>("in", Rect{50, 50, 500, 500});
    EXPECT_EQ(touch({99, 99}), "in1 in3 ");
    // The child reaches from 50 to 550, but its parent clips it at 100.
    EXPECT_EQ(touch({101, 99}), "");

    auto& mask = scene.makeChild<ColorLayer>(scenes().sizeForNewScene(), Color{0, 0, 0, 128});
    mask.setTouchable(true);
    mask.setHoles({{60, 60, 10, 10}, {80, 60, 10, 10}});
    EXPECT_EQ(touch({65, 65}), "in1 in3 ");
    EXPECT_EQ(touch({85, 65}), "in1 in3 ");
    // The holes span 60 to 70 and 80 to 90, so 75 hits the mask between them. The mask takes the
    // touch and records nothing.
    EXPECT_EQ(touch({75, 65}), "");
}

TEST_F(SceneManagerTest, ScrollingNodesClaimTouchesInTheirDirection) {
    auto& list = scenes().topScene()->makeChild<Feeler>("list", Rect{0, 0, 300, 300});
    list.makeChild<Feeler>("row", Rect{0, 0, 300, 50});
    list.claiming = true;
    EXPECT_EQ(touch({20, 20}, {5, 50}), "row1 row2 row3 ");
    // A movement of 50 passes the limit of 10. The row gets a cancel, and the list gets that same
    // move and the end, but no beginning.
    EXPECT_EQ(touch({20, 20}, {50, 5}), "row1 rowx list2 list3 ");
}

TEST_F(SceneManagerTest, TouchesEndWithTheirNodeOrScene) {
    auto& thing = scenes().topScene()->makeChild<Feeler>("thing", Rect{0, 0, 100, 100});
    scenes().dispatchTouch(Touch::Phase::Began, {5, 5});
    scenes().push(*scenes().topScene(), told("next"));
    story.clear();
    game.frames(1);
    // The cancel must come before the exit, while the scene with the touched node is still active.
    EXPECT_EQ(story, "thingx root- next+ ");
    scenes().pop(scenes().topScene());
    game.frames(1);

    scenes().dispatchTouch(Touch::Phase::Began, {5, 5});
    thing.destroy();
    story.clear();
    scenes().dispatchTouch(Touch::Phase::Ended, {5, 5});
    EXPECT_EQ(story, "");
}

TEST_F(SceneManagerTest, BlockedScreensTakeNoTouchesOrKeys) {
    scenes().topScene()->makeChild<Feeler>("thing", Rect{0, 0, 100, 100});
    scenes().dispatchTouch(Touch::Phase::Began, {5, 5});
    // A copy shares the block of its source, so there are two blocks with three handles. Input
    // returns when the last handle is reset.
    InputBlock one = scenes().blockScreenInput(), two = one, other = scenes().blockScreenInput();
    scenes().dispatchTouch(Touch::Phase::Ended, {5, 5});
    EXPECT_TRUE(story.ends_with("thingx ")) << story;
    one = nullptr;
    other = nullptr;
    EXPECT_EQ(touch({5, 5}), "");
    scenes().dispatchKey(Key::Back);
    EXPECT_EQ(story, "");
    two = nullptr;
    EXPECT_EQ(touch({5, 5}), "thing1 thing3 ");
}

TEST_F(SceneManagerTest, KeysGoFromTopToBottomWhateverTheHandlersDo) {
    Node& scene = *scenes().topScene();
    auto& low = scene.makeChild<Feeler>("low", Rect{});
    scene.makeChild<Feeler>("middle", Rect{});
    auto& high = scene.makeChild<Feeler>("high", Rect{});
    // Adding a hundred children changes the list during the walk. The middle node must still get
    // the key once, the destroyed one below it not at all.
    high.pressed = [&] {
        low.destroy();
        high.destroy();
        for (int i = 0; i < 100; ++i) scene.makeChild<Node>();
    };
    story.clear();
    EXPECT_FALSE(scenes().dispatchKey(Key::Back));
    EXPECT_EQ(story, "highk middlek ");
}

TEST_F(SceneManagerTest, ScenesFillEveryWindowAndScaleWhenItIsResized) {
    struct Case {
        int width, height;
        float design;
    };
    // The heights belong to a scene 640 wide: 640 × 1024 / 768 is 853 and 640 × 2640 / 1080 is
    // 1564. The last window would give 360, but the height does not fall below 853.
    for (const Case& one : {Case{640, 960, 960}, Case{768, 1024, 853}, Case{1080, 2640, 1564}, Case{1600, 900, 853}}) {
        SCOPED_TRACE(one.width);
        const Size open = scenes().topScene()->size();
        app().resizeWindow(one.width, one.height);
        // A scene that is already open keeps its size and is scaled instead. Only the next scene
        // is measured for the new window.
        EXPECT_EQ(scenes().topScene()->size(), open);
        game.show<Scene>();
        EXPECT_NEAR(scenes().topScene()->size().height, one.design, 1);
        const Size size = scenes().topScene()->size();
        // Scenes count y upwards and pixels count it downwards, so the lower right corner of the
        // scene lands at the full window height.
        const Point corner = scenes().sceneToPixels()({size.width, 0});
        const ScenePoint back = scenes().pixelToScene(corner.x, corner.y);
        EXPECT_NEAR(back.x, size.width, 0.1);
        EXPECT_NEAR(back.y, 0, 0.1);
        EXPECT_LE(corner.x, float(one.width) + 0.5f);
        EXPECT_NEAR(corner.y, one.height, 1);
    }
}

TEST_F(SceneManagerTest, NothingIsDrawnOutsideAScene) {
    for (const int before :
         {853, 1386}) {  // The first scene fits this window; the second was made before it was resized.
        SCOPED_TRACE(before);
        app().resizeWindow(640, before);
        Scene& scene = game.show<Scene>();
        app().resizeWindow(1600, 853);
        // The layer reaches far beyond the scene on all sides, so the margins would turn white if
        // nothing cut it off.
        scene.makeChild<ColorLayer>(Size{4000, 4000}, rgb(0xffffff)).setPosition({-2000, -2000});
        game.seconds(0.5);
        app().drawFrame();
        const auto brightness = [](int x) {
            std::uint8_t pixel[4] = {};
            const SDL_Rect place{x, 400, 1, 1};
            SDL_RenderReadPixels(textures().renderer(), &place, SDL_PIXELFORMAT_RGBA32, pixel, 4);
            return int(pixel[0]);
        };
        // A scene of 640 by 853, centred in this window, covers 480 to 1120. One made for a height
        // of 1386 shrinks to about 394 pixels, from 603 to 997. Both contain 800, and neither
        // reaches 200 or 1400.
        EXPECT_EQ(brightness(800), 255);
        EXPECT_LT(brightness(200), 50);
        EXPECT_LT(brightness(1400), 50);
    }
}

TEST_F(SceneManagerTest, PanelsLowerThanTheirPictureKeepTheirTitleBar) {
    Scene& scene = game.show<Scene>();
    scene.makeChild<Picture>("panel/book", Size{600, 300}).place({.offset = Point{320, 480}});
    game.seconds(0.5);
    app().drawFrame();
    const auto pixel = [&](float fromTop) {
        // The picture is centred at 480 and is 300 high, so its upper edge lies at 630. The
        // distance from there is subtracted because y grows upwards.
        const Point at = scenes().sceneToPixels()({100, 480 + 150 - fromTop});
        std::array<std::uint8_t, 4> color{};
        const SDL_Rect place{int(at.x), int(at.y), 1, 1};
        SDL_RenderReadPixels(textures().renderer(), &place, SDL_PIXELFORMAT_RGBA32, color.data(), 4);
        return color;
    };
    EXPECT_LT(pixel(54)[1], 60) << "the title bar is missing";
    EXPECT_GT(pixel(90)[1], 180) << "the paper below the title bar is missing";
}

}  // namespace
