/*
 * Checks the boxes that ask, offer, sell or count: which button or key gives which answer, when a
 * box closes, and what happens to the screen beneath it. Each test opens its box on a bare Stand
 * or a screen derived from it, presses buttons by name or sends keys to the stage, and reads the
 * result from variables captured by the callbacks. Those variables are declared before the box is
 * opened, because the callbacks write to them later. Time moves only through the game object, so
 * waits and frames are part of what is tested.
 */
#include "data/Player.h"
#include "engine/ScrollView.h"
#include "net/requests/Bag.h"
#include "tests/UiStand.h"
#include "ui/Ask.h"
#include "ui/CountBox.h"
#include "ui/CountStepper.h"
#include "ui/Offer.h"
#include "ui/Overlay.h"
#include "ui/Paying.h"

namespace {

// What came of a box in which this was pressed.
std::string answer(Ask::CloseButton close, const std::string& press, int answers = 3) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    std::string given;
    Ask::Options options{.text = "which way?", .close = close};
    // The parameter counts down as ways are added: 1 gives only "left", and 0 gives a box without
    // answers of its own.
    for (const char* way : {"left", "middle", "right"})
        if (answers-- > 0) options.answers.push_back({way, [&given, way] { given += way; }});
    // Added on closing, so the string also shows the order: "left closed" means that the answer
    // ran before the box reported its end.
    screen.open<Ask>(options).onClosed([&] { given += " closed"; });
    if (press == "back")
        game.back();
    else if (press == "enter")
        stage().key(Key::Enter);
    else
        game.tap(press);
    // Waits until the box has gone, because " closed" would otherwise be missing from the result.
    game.gone("which way?");
    return given;
}

}  // namespace

TEST(UiAsk, EachWayOutGivesItsAnswer) {
    using enum Ask::CloseButton;
    EXPECT_EQ(answer(None, "left"), "left closed");
    EXPECT_EQ(answer(None, "middle"), "middle closed");
    EXPECT_EQ(answer(None, "right"), "right closed");
    // Enter takes the last answer. Back takes the first when there is no close button, but with a
    // Plain one it closes the box without an answer.
    EXPECT_EQ(answer(None, "enter"), "right closed");
    EXPECT_EQ(answer(None, "back"), "left closed");
    EXPECT_EQ(answer(LikeFirst, "closeBtn"), "left closed");
    EXPECT_EQ(answer(Plain, "closeBtn"), " closed");
    EXPECT_EQ(answer(Plain, "back"), " closed");
    EXPECT_EQ(answer(None, "back", 1), "left closed");
    // A box without answers still has a button to confirm, which does no more than close it.
    EXPECT_EQ(answer(None, "确定", 0), " closed");
}

TEST(Popup, IsFaintInTheFirstPictureAfterTheTouchThatOpensIt) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    Ask* popup = nullptr;
    // Opened inside a frame, as by a touch, so that the opacity read next is the one of the very
    // first picture.
    app().frame([&] { popup = &screen.open<Ask>({.text = "which way?"}); });
    float opacity = popup->panel().opacity();
    EXPECT_LT(opacity, 128);
    // The panel may only grow clearer, and must be at its full 255 after ten frames.
    for (int i = 0; i < 10; ++i) {
        game.frames(1);
        EXPECT_GE(popup->panel().opacity(), opacity);
        opacity = popup->panel().opacity();
    }
    EXPECT_EQ(opacity, 255);
}

TEST(UiAsk, WhatLedToTheQuestionIsHeldUntilItsYesIsAnswered) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    Button& sale = screen.add(std::make_unique<Button>("", "sell", Size{200, 80}), {.at = Point{320, 200}});
    // Tapping the button starts a chain: a request for the list, then the question, then the sale
    // if the answer is yes. The button has to stay held through all of it, or a second tap could
    // start the chain again.
    screen.onTap(sale, [&] {
        send(screen, request::itemList, {}, {.then = [&](const Value&) {
                 screen.open<Ask>({.text = "sure?", .yes = [&] { send(screen, request::sellItems); }});
             }});
    });
    // The delay of 0.3 seconds leaves time to look at the button after the question has gone but
    // before the sale is answered.
    game.answer("packet", "list", R"({"0": ""})").answer("packet", "sell", "#delay 0.3\n{\"0\": \"\", \"2\": 5}");
    game.tap("sell").answered().seconds(0.5).tap("确定").frames(3);
    game.gone("sure?");
    EXPECT_FALSE(sale.takesTouches());
    game.answered().frames(2);
    EXPECT_TRUE(sale.takesTouches());
}

TEST(UiAsk, StaysOpenUntilSomebodyClosesIt) {
    TestGame game;
    int asked = 0;
    // The false after the second answer keeps the box open when it is pressed, so two taps count
    // twice.
    Ask& box = game.show<Stand>().open<Ask>({.text = "sure?", .answers = {{"no"}, {"yes", [&] { ++asked; }, false}}});
    game.tap("yes").seconds(0.5).tap("yes");
    EXPECT_EQ(asked, 2);
    {
        // While the button is held, Enter must not get round that: asked stays at 2. The hold ends
        // with this block.
        const Hold waiting = box.ui.get<Button>("answer3").hold();  // for the server
        game.seconds(0.5);
        stage().key(Key::Enter);
        EXPECT_EQ(asked, 2);
    }
    box.close();
    // A second close before the next frame must change nothing.
    box.close();
    game.frames(1);
    EXPECT_FALSE(game.sees("sure?"));
}

// It was about yesterday's tries, or about what a payment has just made cheaper.
TEST(UiAsk, AQuestionAboutAnOfferIsGoneOnceThatIsAnother) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    screen.open<Ask>({.text = "another try?", .yes = [] {}});
    screen.open<CountBox>({.text = "how many?", .most = 3, .done = [](int) {}});
    // This box has two answers that both do something, so it is a choice and not an offer. It
    // stays, as does the plain message after it, while the question with a yes and the count go.
    screen.open<Ask>({.text = "this way?", .answers = {{"no, that one", [] {}}, {"yes", [] {}}}});
    screen.open<Ask>({.text = "so it went"});
    post(offersChanged);
    game.seconds(0.5);
    for (const auto& [text, stays] :
         {std::pair("another try?", false), {"how many?", false}, {"this way?", true}, {"so it went", true}})
        EXPECT_EQ(game.sees(text), stays) << text;
}

// The price is named to those who can use it, and asked of nobody who no longer can.
TEST(UiOffer, NothingIsSoldThatCannotBeUsed) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    player().setMoney({.gold = 20});
    int left = 0, bought = 0;
    const auto sell = [&] {
        offer(screen, {.text = "another dig?",
                       .cost = 20,
                       .needs =
                           [&] {
                               // With no digs left the need is a price of 999, which 20 gold
                               // cannot meet. With one left the price is 0, which can always be
                               // paid.
                               return mayPay({Currency::Gold, left > 0 ? 0 : 999}, "no digs left");
                           },
                       .buy = [&] { ++bought; }});
        game.seconds(0.5);
    };
    sell();
    EXPECT_TRUE(game.sees("no digs left"));
    EXPECT_FALSE(game.sees("another dig?"));
    // The need is checked again on confirming. With 0 the last dig disappears while the question
    // is open and nothing is bought; with 1 the purchase goes through. The 0 must come first,
    // because bought is not reset between the rounds.
    for (const int then : {0, 1}) {
        left = 1;
        sell();
        EXPECT_TRUE(game.sees(" 20"));
        left = then;
        game.tap("确定").seconds(0.5);
        EXPECT_EQ(bought, then);
    }
}

TEST(UiPopup, EnterPressesTheOneButtonThatAnswers) {
    for (const auto& [layout, button] : {std::pair("start/notices", "btn_know"), {"public/bought", "confirmBtn"}}) {
        TestGame game;
        int answered = 0;
        auto& box = game.show<Stand>().add(std::make_unique<Popup>(Popup::Frame{.layout = layout}));
        box.ui.get<Button>(button).setTap([&] { ++answered; });
        // Enter names no button, so the popup itself has to find the one that answers, though it
        // is called differently in each layout.
        stage().key(Key::Enter);
        EXPECT_EQ(answered, 1) << layout;
    }
}

TEST(UiAsk, ALongTextFits) {
    TestGame game;
    std::string text;
    for (int i = 0; i < 12; ++i) text += "服务器将于今夜子时维护，请少侠提前下线歇息。";
    Ask& box = game.show<Stand>().open<Ask>({.text = text});
    // Screen heights grow upwards, so this is the top edge of the button, and each line of the
    // text has to begin above it.
    const float low = box.ui["answer3"].onScreen({0, box.ui["answer3"].size().height}).y;
    for (const auto& line : box.ui["textNode"].children().front()->children()) EXPECT_GT(line->onScreen({}).y, low);
}

TEST(UiAsk, ATextLongerThanTheScreenIsScrolled) {
    TestGame game;
    std::string text;
    for (int i = 1; i <= 60; ++i) text += fmt::format("第{}条\n", i);
    Ask& box = game.show<Stand>().open<Ask>({.text = text + "完"});
    // The panel stays lower than the box that holds it, however long the text is.
    EXPECT_LT(box.panel().size().height, box.size().height);
    const Node& place = box.ui["textNode"];
    // The cast to a reference throws if the text was not put into a ScrollView, which fails the
    // test at once.
    const auto& scroll = dynamic_cast<const ScrollView&>(*place.children().front());
    const Node& last = *scroll.content().children().front()->children().back();
    // At first the last line lies below the lower edge of the visible part. The End key has to
    // bring it up to that edge or above.
    EXPECT_LT(last.onScreen({}).y, place.onScreen({}).y);
    stage().key(Key::End);
    game.seconds(2);
    EXPECT_GE(last.onScreen({}).y, place.onScreen({}).y);
    game.tap("确定").gone("完");
}

TEST(UiPopup, SaysNothingToAScreenThatIsGone) {
    struct Under : Popup {
        struct Options {};
        // Makes open() public here, so that the test can open boxes on this popup from outside.
        explicit Under(Options) : Popup({.layout = "public/ask"}) {}
        using Screen::open;
    };
    TestGame game;
    int told = 0;
    Under& under = game.show<Stand>().open<Under>();
    under.open<Ask>({.text = "first", .yes = [&] { ++told; }});
    game.tap("确定").gone("first");
    under.open<Ask>({.text = "second", .yes = [&] { ++told; }});
    // The screen goes while its second question is still open. That question can still be
    // answered, but its yes must not run, so told stays at 1.
    under.close();
    game.tap("确定").gone("second");
    EXPECT_EQ(told, 1);
}

// A new screen may be taller than the one that is still there while it is made.
TEST(UiPopup, CoversAScreenOfAnotherShape) {
    struct Greeting : Stand {
        // The box is opened while the screen is still being constructed, when the old screen is
        // the one shown.
        Greeting() : box(open<Ask>({.text = "welcome"})) {
            onTap(label("above", {320, 1340}), [this] { ++taps; });
        }
        Ask& box;
        int taps = 0;
    };
    TestGame game;
    game.show<Stand>();
    // This message belongs to the screen about to be replaced and lies over the new one, so it has
    // to be confirmed first.
    alert("farewell");
    app().resize(640, 1386);
    const Greeting& screen = game.show<Greeting>();
    game.tap("确定").gone("farewell").seconds(0.5);
    // The label at height 1340 is near the top of the new screen's 1386. A box that only covered
    // the old shape might leave it free to be touched.
    EXPECT_THROW(game.tap("above"), Pilot::Failure);
    EXPECT_EQ(screen.taps, 0);
    EXPECT_EQ(screen.box.panel().middle(), screen.middle());
    EXPECT_EQ(overlay().middle(), screen.middle());
}

TEST(UiCountStepper, KeepsWithinItsLimit) {
    // Counting starts at 1 and stays between 1 and the limit. With a limit of 25, three times
    // plus10 gives 11, 21 and then 25 instead of 31, and minus10 leads from there to 15.
    const struct {
        int most;
        std::vector<const char*> pressed;
        int count;
    } cases[] = {
        {7, {}, 1},
        {7, {"plus10"}, 7},
        {7, {"plus10", "plus1"}, 7},
        {7, {"plus10", "minus10", "minus1"}, 1},
        {25, {"plus10", "plus10"}, 21},
        {25, {"plus10", "plus10", "plus10", "minus10"}, 15},
        {25, {"plus1", "plus1", "minus1"}, 2},
    };
    for (const auto& [most, pressed, count] : cases) {
        TestGame game;
        int used = 0;
        game.show<Stand>().open<CountBox>(
            {.title = "use", .text = "pills", .most = most, .done = [&](int n) { used = n; }});
        for (const char* button : pressed) game.tap(button);
        game.tap("confirmBtn").gone("pills");
        EXPECT_EQ(used, count) << most << " " << pressed.size();
    }
}

TEST(UiCountStepper, TakesAWrittenNumber) {
    const struct {
        const char* written;
        std::vector<const char*> pressed;
        int count;
    } cases[] = {{"12", {}, 12}, {"12", {"plus1"}, 13}, {"99", {}, 25}, {"0", {}, 1}, {"x", {}, 2}};
    // Before each case 12 is written and minus10 makes it 2. That is why "x", which is no number,
    // leaves 2, while "99" is cut to 25 and "0" raised to 1.
    for (const auto& c : cases) {
        TestGame game;
        int used = 0;
        game.show<Stand>().open<CountBox>(
            {.title = "use", .text = "pills", .most = 25, .done = [&](int n) { used = n; }});
        game.tap("count").type("1").type("2").tap("minus10");  // what is written next begins anew
        game.tap("count");
        for (const char* letter = c.written; *letter; ++letter) game.type(std::string(1, *letter));
        for (const char* button : c.pressed) game.tap(button);
        game.tap("confirmBtn").gone("pills");
        EXPECT_EQ(used, c.count) << c.written;
    }
}

TEST(UiCountStepper, WithNothingToChooseThereIsNothingToConfirm) {
    TestGame game;
    CountBox& box = game.show<Stand>().open<CountBox>(
        {.title = "use", .text = "pills", .most = 0, .full = "sold out", .done = [](int) { FAIL(); }});
    game.tap("plus1").frames(1);
    EXPECT_TRUE(game.sees("sold out"));
    EXPECT_FALSE(box.ui.get<Button>("confirmBtn").enabled());
}

TEST(UiCountStepper, GoesOnWhileItIsHeld) {
    TestGame game;
    // A limit of 500 is high enough that the count stops because the finger was lifted and not
    // because the limit was reached.
    CountBox& box =
        game.show<Stand>().open<CountBox>({.title = "use", .text = "pills", .most = 500, .done = [](int) {}});
    const auto& stepper = box.ui.get<CountStepper>("stepper");
    game.seconds(0.3);
    const ScreenPoint plus{420, stepper.middle().y};
    stage().touch(Touch::Phase::Began, plus);
    game.seconds(2);
    stage().touch(Touch::Phase::Ended, plus);
    const int count = stepper.count();
    EXPECT_GT(count, 8);
    game.seconds(1);
    EXPECT_EQ(stepper.count(), count);
}
