/*
 * Checks the guide that leads new players from button to button. A test registers targets under
 * the keys named in the tutorial table, resumes the guide at a progress number and lets time pass,
 * until the guide finds the target of the step and points at it with a finger and a speech bubble.
 * Pressing the target moves the progress on, and the new number goes to the server as
 * help/setGuide. Most cases use one stand screen with a few buttons; those on the home screen run
 * in a game of their own, and the last case only reads the table.
 */
#include "data/Player.h"
#include "engine/Effect.h"
#include "engine/Files.h"
#include "engine/ScrollView.h"
#include "game/Core/Navigator.h"
#include "game/Guide/GuideOverlay.h"
#include "game/Guide/NewPlayerGuide.h"
#include "game/Player/LevelUpPopup.h"
#include "tests/PlainGame.h"
#include "tests/UiStand.h"
#include "ui/Badges.h"
#include "ui/ChangeView.h"
#include "ui/Overlay.h"

namespace {

// A player of a given level, and a screen for the button of the step at progress number 40.
struct GuideTest : testing::Test {
    // Runs after the members are initialized, so the game that player() and navigator() belong to
    // already exists.
    GuideTest() {
        enter(2);
        navigator().add(ScreenId::LineUpScreen, {.build = PlainGame::screen});
    }

    // Drops the models of the previous player first, so a test can call this again for each of its
    // cases. The appstore flag is the reverse of the parameter: inReview is written as 0.
    void enter(int level, bool inReview = false) {
        player().clearModelsAndLoadRole(
            Json::object({{"1", Json::object({{"id", 7}, {"name", "云中客"}, {"level", level}})},
                          {"open", Json::object({{"appstore", inReview ? 0 : 1}})}}));
    }
    // The name is title, node name and the mark left in pressed, which therefore spells the order
    // of the presses, such as 阵刀锻. The key decides which guide step finds the button. A later
    // button with the same key takes the place of the earlier one.
    Button& button(const std::string& name, const char* key, Point at) {
        Button& added = stand.makeChild<Button>("button/jade", name);
        added.setName(name);
        added.setPosition(at);
        stand.onTap(added, [this, name] { pressed += name; });
        guideTargets().add(key, added);
        return added;
    }
    // Recognizes only the step at progress number 40, by its words. Tests of other steps must look
    // for other texts.
    bool guides() const { return game.sees("一个好汉三个帮"); }
    // Searches the scene that is on top at the time of the call. The result can be null and
    // belongs to the step being shown, so it is fetched anew after each begin().
    static const Node* finger() { return findNode(*scenes().topScene(), "guide_finger"); }
    static const Node* bubble() {  // Returns the speech bubble of the guide.
        return findNode(*scenes().topScene(), "bubble");
    }
    // Waits until the guide has had time to find its target and to appear. Tests that change the
    // player or the screen first call resumeAt() themselves.
    void begin(int stored) {
        newPlayerGuide().resumeAt(stored);
        game.seconds(0.6);
    }

    TestGame game;
    // Initialized from game and therefore declared below it.
    Stand& stand = game.show<Stand>();
    std::string pressed;
};

struct Box : Popup {
    Box() : Popup({.layout = "public/bought"}) {}
};

}  // namespace

TEST_F(GuideTest, OnlyTheButtonOfAGuideStepCanBePressed) {
    button("阵", "zhujiemian_btn_zhenrong", {200, 200});
    button("市", "shop", {400, 200});
    begin(40);
    ASSERT_TRUE(guides());
    EXPECT_THROW(game.tap("市"), Pilot::Failure);
    // The back key must not end the step, so the tap that follows still has to find the button
    // under guidance.
    game.back().tap("阵").seconds(0.5);
    EXPECT_EQ(pressed, "阵");
    // Each step names the number that follows it, here 50 after 40.
    EXPECT_EQ(game.sent("help", "setGuide")["guide"].toInt(), 50);
    EXPECT_FALSE(guides());
    game.tap("市");  // No button here belongs to the next step.
    EXPECT_EQ(pressed, "阵市");
}

TEST_F(GuideTest, TheScreenStaysDarkBetweenTwoGuideSteps) {
    // The shade is looked for in the overlay and not in the stand, because it has to outlast the
    // change of scene.
    const auto isKeptDark = [] {
        return std::ranges::any_of(overlay().children(), [](const auto& child) {
            return dynamic_cast<const GuideTransitionShade*>(child.get());
        });
    };
    Button& lineUp = button("阵", "zhujiemian_btn_zhenrong", {200, 200});
    // The press opens an empty scene, which offers no target for the next step.
    stand.onTap(lineUp, [] { scenes().push(*scenes().topScene(), std::make_unique<Scene>()); });
    begin(40);
    EXPECT_FALSE(isKeptDark());
    game.tap("阵");
    EXPECT_NE(scenes().topScene(), &stand);
    // The shade has to be there right after the tap, before the guide can know whether a step
    // follows. It must then go away by itself, or the new scene would stay dark.
    EXPECT_TRUE(isKeptDark());
    game.seconds(1);
    EXPECT_FALSE(isKeptDark()) << "No step has followed.";
}

TEST_F(GuideTest, OtherButtonsDoNotMoveDuringAGuideStep) {
    button("阵", "zhujiemian_btn_zhenrong", {200, 200});
    Button& other = button("市", "shop", {400, 200});
    attractAttention(other);
    // Advances one frame before each look and stops at the first one with a turned button. A
    // result of false thus means that the button stood straight for 300 frames in a row.
    const auto wags = [&] {
        for (int frame = 0; frame < 300; ++frame)
            if (game.frames(1); other.rotationDegrees() != 0) return true;
        return false;
    };
    EXPECT_TRUE(wags());
    begin(40);
    ASSERT_TRUE(guides());
    // A swing may be under way when the step appears, so it gets time to come to rest before the
    // button is watched.
    game.seconds(1);
    EXPECT_FALSE(wags());
    game.tap("阵").seconds(0.5);
    ASSERT_FALSE(guides());
    EXPECT_TRUE(wags());
}

TEST_F(GuideTest, AGuideStepIsShownOnlyWhileItsButtonCanBePressed) {
    // Begins before the button exists: the step has to wait for its target and must not be
    // skipped.
    begin(40);
    EXPECT_FALSE(guides());
    Button& way = button("阵", "zhujiemian_btn_zhenrong", {200, 200});
    // The guide reacts to a change only as frames pass, so each check waits first.
    const auto expect = [&](bool shown, const char* why) {
        game.seconds(0.6);
        EXPECT_EQ(guides(), shown) << why;
    };
    expect(true, "the button came");
    way.setVisible(false);
    expect(false, "hidden");
    way.setVisible(true);
    way.setPosition({300, 500});
    expect(true, "elsewhere");
    game.tap("阵");
    EXPECT_EQ(pressed, "阵");

    // The press has moved the progress on to 50, so the step is set back for the second half.
    begin(40);
    Popup& box = stand.open<Box>();
    expect(false, "under a popup");
    box.close();
    expect(true, "free again");
    way.setEnabled(false);
    expect(false, "switched off");
    way.setEnabled(true);
    expect(true, "switched on");
    // The target is destroyed while it is registered and pointed at. The guide has to notice this
    // and may not use the button any more.
    way.destroy();
    expect(false, "gone");
}

TEST_F(GuideTest, TheSpeechBubbleCoversNoTextIfThereIsRoomElsewhere) {
    button("阵", "zhujiemian_btn_zhenrong", {200, 100});
    auto& told = stand.makeChild<Text>("战力 149211");
    // The height at which the bubble is centred when nothing is in its way. The text is put
    // slightly below, exactly at and slightly above it.
    const float usual = 0.4375f * stand.size().height;
    for (const float y : {usual - 40, usual, usual + 40}) {
        told.setPosition({400, y});
        begin(40);
        const Node* const words = bubble();
        ASSERT_TRUE(words && guides());
        // Measured between two points of the scene, so that a scaled bubble counts with the size
        // at which it is seen.
        const float height = words->toScene({0, words->size().height}).y - words->toScene({}).y;
        // Two boxes do not overlap vertically if their centres are at least half the sum of their
        // heights apart. A bubble of 120 and a text of 30 need 75.
        const float half = (height + told.size().height) / 2;
        EXPECT_GE(std::abs(words->sceneCenter().y - told.sceneCenter().y), half) << y;
        // Ends the step, so that the next round shows a new bubble, placed with regard to the
        // moved text.
        game.tap("阵").seconds(0.5);
    }
}

TEST_F(GuideTest, TheSpeechBubbleCoversAnAnimatedTitleOnlyToKeepNewValuesVisible) {
    button("阵", "zhujiemian_btn_zhenrong", {200, 100});
    const float usualY = 0.4375f * stand.size().height;
    Effect& title = stand.makeChild<Effect>("stamp?word=胜");
    title.setPosition({320, usualY});
    // ASSERT_TRUE cannot be used here, as it returns nothing from a lambda that returns a number.
    // Without a bubble the result is 0, which would satisfy the last check of this test, but
    // EXPECT_TRUE has reported the failure by then.
    const auto distanceToTitle = [&] {
        begin(40);
        const Node* const speech = bubble();
        EXPECT_TRUE(speech && guides());
        return speech ? std::abs(speech->sceneCenter().y - usualY) : 0;
    };
    EXPECT_GT(distanceToTitle(), title.size().height / 2);
    game.tap("阵").seconds(0.5);

    // The views are 170 high and stand 170 apart, with only the distance 0 left out. The one place
    // free of new values is thus where the title stands.
    for (const float distance : {-340.f, -170.f, 170.f, 340.f, 510.f}) {
        auto& values = stand.makeChild<ChangeView>();
        values.setSize({600, 170});
        values.setPosition({320, usualY + distance});
        values.showPreview({{.before = 1, .after = 2}, {.before = 1, .after = 2}});
    }
    // With new values everywhere else the bubble has to go back to its usual height, across the
    // title.
    EXPECT_LT(distanceToTitle(), 30);
}

TEST_F(GuideTest, TheGuidesFingerLeavesTheTextItPointsAtReadable) {
    // The text is centred in a box much wider than its words, so the edge of the box says little
    // about where the words end.
    auto& news = stand.makeChild<Text>("获得1点神通点", TextStyle{.boxWidth = 500, .align = Align::Center});
    news.setPosition({320, 480});
    guideTargets().add("zhujiemian_btn_zhenrong", news);
    begin(40);
    ASSERT_TRUE(guides());
    const Node* const hand = finger();
    ASSERT_TRUE(hand);
    // Measured from the end of the words: half their unwrapped width to the right of the centre,
    // with a further 80 for the finger.
    EXPECT_GT(hand->position().x - 80, news.sceneCenter().x + news.unwrappedWidth() / 2);
}

TEST_F(GuideTest, TheGuidesFingerLeavesTheTitleOfAButtonReadable) {
    for (const float x : {320.f, 540.f}) {  // At the edge of the screen the finger comes from the left.
        Button& way = button("领取", "zhujiemian_btn_zhenrong", {x, 400});
        begin(40);
        const Node* const hand = finger();
        ASSERT_TRUE(hand) << x;
        EXPECT_GT(std::abs(hand->position().x - way.sceneCenter().x), way.title().unwrappedWidth() / 2) << x;
        // The finger must be mirrored exactly when it stands left of the button, otherwise it
        // would point away from it. Both sides are true at 540 and false at 320.
        EXPECT_EQ(hand->position().x < way.sceneCenter().x, hand->scaleX() < 0) << x;
        game.tap("领取").seconds(0.5);
        // The next round makes another button with the same name and key, so this one must be gone
        // by then.
        way.destroy();
    }
}

// This step asks for a finger above the button.
TEST_F(GuideTest, TheGuidesFingerComesFromBelowIfItWouldCoverTextAbove) {
    const Button& way = button("阵", "zhujiemian_btn_zhenrong", {200, 400});
    auto& prize = stand.makeChild<Text>("江湖行囊");
    // Seen from the button at 200, the text at 500 is far to the side and leaves room for the
    // finger above. At 300 it is in the way, and the finger has to turn round.
    for (const auto& [at, fromAbove] : {std::pair{500.f, true}, {300.f, false}}) {
        // The y axis points upwards, so adding 60 puts the text above the button.
        prize.setPosition({at, way.sceneCenter().y + 60});
        begin(40);
        const Node* const hand = finger();
        ASSERT_TRUE(hand);
        EXPECT_EQ(hand->scaleY() < 0, fromAbove) << at;
        game.tap("阵").seconds(0.5);
    }
}

// The button of the step is far down in a long list.
TEST_F(GuideTest, AGuideStepScrollsToItsButtonAndKeepsItInView) {
    auto& view = stand.makeChild<ScrollView>(Size{400, 300});
    view.setPosition({100, 400});
    // The list starts at its top and shows 300 of 2000, while the button is only 100 above the
    // bottom. The step can appear only if the guide scrolls there.
    view.setContentSize({400, 2000}, ScrollReset::ToStart);
    auto way = std::make_unique<Button>("button/jade", "阵");
    way->setName("阵");
    stand.onTap(*way, [this] { pressed += "阵"; });
    // The content takes over ownership, and the target is registered through the reference that
    // addChild returns. The tap handler set before remains valid, as the button itself does not
    // move in memory.
    guideTargets().add("zhujiemian_btn_zhenrong", view.content().addChild(std::move(way), {.offset = Point{200, 100}}));

    begin(40);
    EXPECT_TRUE(guides());
    const float there = view.offset().y;
    // The same drag is repeated after the press, when it must move the list. This shows that here
    // the guide holds the list and the drag does not simply miss it.
    game.drag({300, 500}, {300, 660}).seconds(0.6);
    EXPECT_EQ(view.offset().y, there) << "The button must not be scrolled away.";
    game.tap("阵").seconds(0.3);
    EXPECT_EQ(pressed, "阵");
    EXPECT_EQ(newPlayerGuide().progressNumber(), 50);
    game.drag({300, 500}, {300, 660}).seconds(0.6);
    EXPECT_NE(view.offset().y, there);
}

TEST_F(GuideTest, OnlyAPressThatReachesItsButtonEndsAGuideStep) {
    Button& way = button("阵", "zhujiemian_btn_zhenrong", {200, 200});
    begin(40);
    // Two units beyond the button's edge, so the touch passes the shade but does not hit the
    // button.
    const float edge = 200 + way.size().width / 2 + 2;  // The hole in the shade is a little larger than the button.
    // A drag that ends where it starts is a plain touch at that point. Unlike tap(), it does not
    // look for a button that can be pressed.
    game.drag({edge, 200}, {edge, 200}).seconds(0.5);
    EXPECT_EQ(newPlayerGuide().progressNumber(), 40);
    // Blocks the button until the end of the test. The next touch hits it in the middle, but no
    // press results, so the step must stay.
    const InputBlock busy = way.blockInput();
    game.drag({200, 200}, {200, 200}).seconds(0.5);
    EXPECT_EQ(newPlayerGuide().progressNumber(), 40);
}

// Nothing can be upgraded yet, but the lesson must go on.
TEST_F(GuideTest, ADisabledButtonDoesNotStopAStepThatAcceptsAnyTouch) {
    enter(6);
    button("侠", "zhujiemian_xiake_btn", {200, 200});
    button("像", "herolist_zhujue_head_btn", {200, 400});
    button("加", "heroinfo_shentong_plus", {200, 600}).setEnabled(false);
    begin(520);
    // The last touch is a drag because tap() would not accept a disabled button. Its handler does
    // not run, so pressed ends at 侠像, yet the progress goes on to 550.
    game.tap("侠").seconds(0.6).tap("像").seconds(0.6).drag({200, 600}, {200, 600});
    EXPECT_EQ(pressed, "侠像");
    EXPECT_EQ(newPlayerGuide().progressNumber(), 550);
}

TEST_F(GuideTest, RepeatedTouchesElsewhereDismissTheGuideOnThisScreen) {
    Button& way = button("阵", "zhujiemian_btn_zhenrong", {200, 200});
    begin(40);
    // The guide must still be there before each of the five touches, and be gone after the last.
    for (int i = 0; i < 5; ++i) {
        EXPECT_TRUE(guides()) << i;
        game.drag({500, 800}, {500, 800}).seconds(0.5);
    }
    EXPECT_FALSE(guides());
    // Dismissing is not the same as doing: the progress stays at 40, so the step can come back.
    EXPECT_EQ(newPlayerGuide().progressNumber(), 40);
    // The same key now leads to a button on another screen, where the step has not been dismissed.
    scenes().push(*scenes().topScene(), std::make_unique<Stand>(), 0);
    game.frames(1);
    Button& there = scenes().topScene()->makeChild<Button>("button/jade", "阵");
    there.setPosition({300, 300});
    guideTargets().add("zhujiemian_btn_zhenrong", there);
    game.seconds(0.6);
    EXPECT_TRUE(guides()) << "The step must wait on other screens.";

    scenes().pop(scenes().topScene(), 0);
    // The other button has taken over the key, so the first one must be registered again.
    // Otherwise the guide would stay away merely for lack of a target.
    guideTargets().add("zhujiemian_btn_zhenrong", way);
    game.seconds(0.6);
    EXPECT_FALSE(guides());
    // The guide is hidden here, but a press of the target still has to complete the step.
    game.tap("阵").frames(5);
    EXPECT_EQ(pressed, "阵");
    EXPECT_EQ(game.sent("help", "setGuide")["guide"].toInt(), 50)
        << "The player has found the button without the guide.";
}

TEST_F(GuideTest, TheGuideSkipsStepsThatThePlayerHasAlreadyDone) {
    enter(4);
    navigator().add(ScreenId::HomeScreen, {.build = PlainGame::screen});
    button("侠", "zhujiemian_xiake_btn", {200, 200});
    Button& listed = button("阶", "herolist_zhujue_jinjie_btn", {200, 400});
    begin(270);
    game.tap("侠").seconds(0.6);
    // Dismisses the step that points at 阶, which is therefore never pressed in this test.
    for (int i = 0; i < 5; ++i) game.drag({500, 800}, {500, 800}).seconds(0.5);
    listed.setVisible(false);
    // This button belongs to a later step and is reached in another way.
    button("升", "herojinjielayer_kaishijinjie_btn", {300, 500});
    game.seconds(0.6).tap("升").seconds(0.5);
    navigator().openNewScreen(ScreenId::HomeScreen);
    game.seconds(0.6);
    // The press of the later button counts for the steps before it as well, so the lesson is over
    // and does not start again at 270.
    EXPECT_EQ(newPlayerGuide().progressNumber(), 305);
}

TEST_F(GuideTest, DismissingTheFirstVictoryDoesNotEndTheGuide) {
    enter(1);
    for (const ScreenId state : {ScreenId::OpeningBattleScreen, ScreenId::HomeScreen})
        navigator().add(state, {.build = PlainGame::screen});
    // The button can be added only once the new screen is on top, hence the first wait. The second
    // lets the guide find it.
    const auto arrive = [this](ScreenId state, const char* key) {
        navigator().openNewScreen(state);
        game.seconds(0.6);
        Button& there = scenes().topScene()->makeChild<Button>("button/jade", "此");
        there.setPosition({200, 200});
        guideTargets().add(key, there);
        game.seconds(1);
    };
    newPlayerGuide().resumeAt(0);
    // The level rises while the progress is still 0, as it does when the first battle is won.
    player().updateStats({.level = 2});
    arrive(ScreenId::OpeningBattleScreen, "juqingzhandoujieshu_btn_quedinganniu");
    EXPECT_TRUE(game.sees("初战告捷"));
    for (int i = 0; i < 5; ++i) game.drag({500, 800}, {500, 800}).seconds(0.5);
    EXPECT_FALSE(game.sees("初战告捷"));
    arrive(ScreenId::HomeScreen, "zhujiemian_btn_zhenrong");
    // The touches dismissed the guide on the battle screen only, so step 40 must appear on the
    // home screen.
    EXPECT_TRUE(guides());
}

TEST_F(GuideTest, AGuideStepCanStartAnotherWhateverTheLevel) {
    // Two steps replace the whole table. A first entry of [1, 2] in arr_funcs starts the step with
    // id 2, while [0, 50] sets the progress number 50. The second step asks for level 1000 and the
    // player has level 2, so it can appear only because the first one starts it.
    files().writeToDataFolder(
        "updateres/tables/data_tutorial_tutorial.jsonl",
        R"({"id": 1, "trigger": [2, 40], "btn": "a", "intro": "先点这里", "arr_funcs": [[1, 2], [2, 9]]}
{"id": 2, "trigger": [1000, 45], "btn": "b", "intro": "再点那里", "arr_funcs": [[0, 50]]})");
    // Tables that were read before would otherwise still be used in place of the new file.
    context().service<Tables>().dropAllTables();
    button("甲", "a", {200, 200});
    button("乙", "b", {400, 200});
    begin(40);
    game.tap("甲").seconds(0.5);
    // Going from one step straight to another saves nothing. Only the second step sets a number to
    // be stored.
    EXPECT_EQ(game.timesSent("help", "setGuide"), 0);
    EXPECT_TRUE(game.sees("再点那里"));
    game.tap("乙").seconds(0.5);
    EXPECT_EQ(game.sent("help", "setGuide")["guide"].toInt(), 50);
    EXPECT_FALSE(game.sees("再点那里"));
    game.misses("data_tutorial_tutorial: there is no column");  // These two steps need no other columns.
}

TEST_F(GuideTest, WithAWeaponInPlaceTheGuideLeadsOnToStrengtheningIt) {
    enter(3);
    button("阵", "zhujiemian_btn_zhenrong", {200, 200});
    button("刀", "equip_weapon_btn", {400, 200});
    begin(130);
    game.tap("阵").seconds(0.5).tap("刀").seconds(0.3);
    // Added only after the second press, as if that press had opened it. The guide has to wait for
    // it in the meantime.
    button("锻", "equip_info_qianghua_btn", {300, 400});
    game.seconds(0.5).tap("锻").seconds(0.5);
    EXPECT_EQ(pressed, "阵刀锻");
    EXPECT_EQ(game.sent("help", "setGuide")["guide"].toInt(), 180);
}

// Players who leave during a lesson begin it again, and must find a way on from the home screen.
TEST(GuideOnHomeScreen, EveryInterruptedLessonContinuesAtTheHomeScreen) {
    TestGame game;
    PlainGame::allBut(ScreenId::HomeScreen);
    game.answer("usr", "playerInfo", R"({"0": "", "1": {}, "2": [], "3": 1})")
        .answer("chat", "unread", R"({"err": ""})");
    int guidedLessons = 0;
    for (const Json& step : table("data_tutorial_tutorial").rows()) {
        const int progressNumber = step["trigger"][1].toInt();
        // Lessons begin at the steps whose reset number is their own. A player who left at any
        // other step is sent back to such a number, so only these need to work from the home
        // screen.
        if (progressNumber != step["resetNum"].toInt()) continue;
        SCOPED_TRACE(progressNumber);
        // Takes the level from the step itself, so that each lesson meets a player for whom it is
        // meant.
        player().clearModelsAndLoadRole(Json::object({{"1", Json::object({{"id", 7}, {"level", step["trigger"][0]}})},
                                                      {"open", Json::object({{"appstore", 1}})}}));
        newPlayerGuide().resumeAt(progressNumber);
        navigator().openNewScreen(ScreenId::HomeScreen);
        game.seconds(0.8);
        // A lesson may have no target on the home screen. Then nothing may be blocked, so an
        // ordinary button has to accept a tap.
        if (!game.sees("guide_finger")) {
            game.tap("背包");
            continue;
        }
        ++guidedLessons;
        game.tap("guidedBtn").frames(2);
        EXPECT_GT(newPlayerGuide().progressNumber(), progressNumber);
    }
    // Without this the test would also pass if no finger were ever shown and every lesson took the
    // branch above.
    EXPECT_GT(guidedLessons, 0);
}

// The first step of this lesson leads to the heroes, whose list does not arrive.
TEST(GuideOnHomeScreen, AGuideStepThatFailedIsShownAgain) {
    for (const char* trouble : {"#garbage", "#cut"}) {
        SCOPED_TRACE(trouble);
        TestGame game;
        game.account("level", 4).open(ScreenId::HomeScreen);
        // Makes the heroes screen request its list again, which gives the scripted failure a
        // request to act on.
        player().heroes().markOutdated();
        newPlayerGuide().resumeAt(270);
        game.answer("packet", "list", trouble).seconds(0.8).tap("guidedBtn").answered().seconds(4);
        game.answer("packet", "list", "");
        // A broken reply must leave the player on the home screen, where the same step has to be
        // offered again.
        ASSERT_EQ(navigator().currentScreenId(), ScreenId::HomeScreen);
        game.tapAndWait("guidedBtn");
        EXPECT_EQ(navigator().currentScreenId(), ScreenId::HeroesScreen);
    }
}

TEST(GuideOnHomeScreen, ALessonContinuesOnceARefusedListHasArrived) {
    TestGame game;
    game.account("level", 4).open(ScreenId::HomeScreen);
    // An empty list that is marked outdated makes the game ask for a new one.
    player().heroes().load(Json::parse("[]"));
    player().heroes().markOutdated();
    newPlayerGuide().resumeAt(270);
    game.answer("packet", "list", "#refuse 100005").seconds(0.8).tap("guidedBtn").answered().seconds(4);
    // Unlike a broken reply, a refusal still lets the screen open, but without the hero that the
    // lesson needs.
    ASSERT_EQ(navigator().currentScreenId(), ScreenId::HeroesScreen);
    const int progressNumber = newPlayerGuide().progressNumber();
    // Nothing is pressed during these seconds, so the list has to be requested again by itself
    // before the guide can go on.
    game.answer("packet", "list", "").seconds(6).answered().seconds(1).tapAndWait("guidedBtn");
    EXPECT_GT(newPlayerGuide().progressNumber(), progressNumber);
}

TEST_F(GuideTest, TheGuideResumesWhereThePlayerCanContinue) {
    // Each row gives the stored number and the level, then the number to continue at and the one
    // to be sent, where 0 means that nothing is sent. With 100 stored at level 2 the player goes
    // back to 80, the start of the interrupted lesson. With nothing stored at level 5 the guide
    // continues at 320 and sends 40.
    const struct {
        int stored, level, progressNumber, saved;
    } cases[] = {{0, 1, 0, 0},     {0, 5, 320, 40},  {0, 0, 40, 40},  // An unknown level is not the first.
                 {20, 2, 40, 0},   {100, 2, 80, 0},  {45, 2, 45, 0},   {999999999, 38, 999999999, 0},
                 {300, 4, 305, 0}, {390, 5, 390, 0}, {550, 6, 555, 0},  // Finished lessons are not repeated.
                 {305, 5, 320, 0}};                                     // These features were not announced yet.
    for (const auto& c : cases) {
        enter(c.level);
        // All rows share one game, so only the requests added by the present row may count.
        const int before = game.timesSent("help", "setGuide");
        newPlayerGuide().resumeAt(c.stored);
        EXPECT_EQ(newPlayerGuide().progressNumber(), c.progressNumber) << c.stored;
        game.frames(5);
        const int times = game.timesSent("help", "setGuide") - before;
        // The last request is read only if this row has sent one, as it would otherwise be that of
        // an earlier row.
        EXPECT_EQ(times ? game.sent("help", "setGuide")["guide"].toInt() : 0, c.saved) << c.stored;
    }
}

TEST_F(GuideTest, TheFirstBattleIsFinishedOnceThePlayerLeavesIt) {
    enter(1);
    for (const ScreenId state : {ScreenId::OpeningBattleScreen, ScreenId::HomeScreen})
        navigator().add(state, {.build = PlainGame::screen});
    newPlayerGuide().resumeAt(0);
    navigator().openNewScreen(ScreenId::OpeningBattleScreen);
    game.seconds(0.5);
    // Nothing may be saved while the battle is still on screen. Leaving it is what stores 30.
    EXPECT_EQ(game.timesSent("help", "setGuide"), 0);
    navigator().openNewScreen(ScreenId::HomeScreen);
    game.seconds(0.5);
    EXPECT_EQ(game.sent("help", "setGuide")["guide"].toInt(), 30);
}

TEST_F(GuideTest, ANewLevelStartsItsLessonButNeverAnEarlierOne) {
    begin(60);
    player().updateStats({.level = 3});
    game.seconds(0.3);
    EXPECT_EQ(newPlayerGuide().progressNumber(), 120);
    // The lesson of level 4 has numbers around 270, so reaching that level at 400 must not lead
    // back to it.
    newPlayerGuide().resumeAt(400);
    player().updateStats({.level = 4});
    game.seconds(0.3);
    EXPECT_EQ(newPlayerGuide().progressNumber(), 400);
}

TEST_F(GuideTest, NewFeaturesAreAnnouncedBeforeTheirLesson) {
    enter(4);
    // 305 follows the lesson of level 4, so the next level finds the guide idle.
    begin(305);
    player().updateStats({.level = 5});
    game.seconds(0.3);
    EXPECT_EQ(newPlayerGuide().progressNumber(), 310);
    addLevelUpGainsAndCelebrate(stand);
    // The first tap closes the celebration of the new level, and only then does the first feature
    // appear.
    game.seconds(0.6).tap("确定").seconds(0.6);
    EXPECT_TRUE(game.sees("等级礼包"));
    // Two features are announced in turn. The lesson belongs to the second, so the first must not
    // offer the button that leads there.
    EXPECT_FALSE(game.sees("goBtn"));
    game.tap("确定").seconds(0.6);
    EXPECT_TRUE(game.sees("招募武将")) << "The button must belong to the feature of the lesson.";
    EXPECT_TRUE(game.sees("goBtn"));
}

// A payment can give many levels at once.
TEST_F(GuideTest, SkippingOneAnnouncementSkipsAllAndStartsTheLevelsLesson) {
    button("战", "zhujiemian_tiaozhan_btn", {320, 100});
    for (const int level : {44, 15}) {
        SCOPED_TRACE(level);
        enter(4);
        begin(305);
        player().updateStats({.level = level});
        addLevelUpGainsAndCelebrate(stand);
        game.seconds(0.6).tap("确定").seconds(0.6);
        EXPECT_TRUE(game.sees("新功能开启"));
        game.tap("略过其余").seconds(0.6);
        EXPECT_FALSE(game.sees("新功能开启"));
        // The button registered above is the target of the lesson at level 15. At level 44 that
        // lesson is long past and must not be shown.
        EXPECT_EQ(game.sees("精英守将出山了"), level == 15);
    }
}

// The first payment skips the lessons of twenty levels.
TEST_F(GuideTest, PlayersWhoSkipManyLevelsAreShownWhereToBegin) {
    button("市", "zhujiemian_btn_shangcheng", {320, 100});
    // The two players wait at different steps when they pay, but after the jump to level 43 both
    // must see the same one.
    for (const int progressNumber : {1125, 1137}) {
        enter(progressNumber == 1125 ? 19 : 23);
        begin(progressNumber);
        EXPECT_FALSE(game.sees("招贤馆")) << progressNumber;
        player().updateStats({.level = 43});
        game.seconds(0.6);
        EXPECT_TRUE(game.sees("招贤馆")) << progressNumber;
        // Completes the step, so that its words are gone when the next round checks for their
        // absence.
        game.tap("市").seconds(0.3);
    }
}

TEST_F(GuideTest, TheGuideEndsEarlyOnlyForReviewers) {
    for (const bool inReview : {true, false}) {
        enter(21, inReview);
        button("往", "gongnengkaifang_btn_confirm", {320, 300});
        newPlayerGuide().resumeAt(0);
        player().updateStats({.level = 22});
        game.seconds(0.6).tap("往");
        // Other players go on with the next lesson at 1135. The number for reviewers is one that
        // the guide keeps as it is when it resumes there.
        EXPECT_EQ(newPlayerGuide().progressNumber(), inReview ? 999999999 : 1135);
    }
}

// A step that leads nowhere, or to itself, would never let the player go.
TEST_F(GuideTest, EveryGuideStepLeadsToALaterOne) {
    std::set<int> progressNumbers;
    for (const Json& step : table("data_tutorial_tutorial").rows()) {
        const int progressNumber = step["trigger"][1].toInt();
        // The progress number is what identifies a step when the guide resumes, so no two rows may
        // share one. insert() reports a duplicate through second.
        EXPECT_TRUE(progressNumbers.insert(progressNumber).second) << step["id"];
        const Json next = step["arr_funcs"][0];
        // A leading 1 refers to another row by its id, whose own number has to be compared.
        // Otherwise the entry is itself the next number, such as 50 after 40. As the numbers rise
        // with every step, no chain of steps can return to its start.
        if (next[0].toInt() == 1)
            EXPECT_GT(table("data_tutorial_tutorial").find(next[1])["trigger"][1].toInt(), progressNumber)
                << step["id"];
        else
            EXPECT_GT(next[1].toInt(), progressNumber) << step["id"];
    }
}
