/*
 * Drives popups the way a player would, with taps, keys and typed digits on a Stand screen, and
 * checks which handlers run and what stays visible. The tests cover questions and their answers,
 * purchases, count steppers, layout on small and tall screens, and the fade after closing.
 * Handlers write to local counters or strings, which the tests read after the popup has reacted.
 * Time matters in many of them: frames and seconds move the game on, so a check made before or
 * after such a step sees a different state.
 */
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "engine/ScrollView.h"
#include "net/requests/Bag.h"
#include "tests/UiStand.h"
#include "ui/CountPopup.h"
#include "ui/CountStepper.h"
#include "ui/GoldOffer.h"
#include "ui/Overlay.h"
#include "ui/QuestionPopup.h"
#include "ui/Spending.h"

namespace {

// Opens a question, presses this, and returns the answer that was given.
std::string answer(QuestionPopup::CloseButton close, const std::string& press, int answers = 3) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    std::string given;
    QuestionPopup::Options options{.text = "which way?", .closeButton = close};
    // Adds the first few answers in this order: one answer gives just "left", and zero leaves the
    // list empty, so the popup has to supply its own button.
    for (const char* way : {"left", "middle", "right"})
        if (answers-- > 0) options.answers.push_back({way, [&given, way] { given += way; }});
    // The answer and the closing write to the same string, so "left closed" also proves that the
    // answer's handler ran before the close handler.
    screen.open<QuestionPopup>(options).setCloseHandler([&] { given += " closed"; });
    if (press == "back")
        game.back();
    else if (press == "enter")
        scenes().dispatchKey(Key::Enter);
    else
        game.tap(press);
    // The result is read after the question has disappeared, when both handlers have had their
    // chance to run.
    game.gone("which way?");
    return given;
}

// Taps the lower left corner, which lies outside every panel.
void tapBeside(TestGame& game) {
    const ScenePoint corner{5, 5};
    scenes().dispatchTouch(Touch::Phase::Began, corner);
    game.frames(2);
    scenes().dispatchTouch(Touch::Phase::Ended, corner);
    game.frames(1);
}

}  // namespace

TEST(QuestionPopup, EachWayToCloseAQuestionGivesItsAnswer) {
    using enum QuestionPopup::CloseButton;
    // Three answers are offered unless a number is given. Enter stands for the last one and back
    // for the first, but with OnlyCloses both back and the close button give no answer at all.
    EXPECT_EQ(answer(None, "left"), "left closed");
    EXPECT_EQ(answer(None, "middle"), "middle closed");
    EXPECT_EQ(answer(None, "right"), "right closed");
    EXPECT_EQ(answer(None, "enter"), "right closed");
    EXPECT_EQ(answer(None, "back"), "left closed");
    EXPECT_EQ(answer(GivesFirstAnswer, "closeBtn"), "left closed");
    EXPECT_EQ(answer(OnlyCloses, "closeBtn"), " closed");
    EXPECT_EQ(answer(OnlyCloses, "back"), " closed");
    EXPECT_EQ(answer(None, "back", 1), "left closed");
    // Without answers the popup shows a single confirming button, which closes it and reports
    // nothing else.
    EXPECT_EQ(answer(None, "确定", 0), " closed");
}

TEST(Popup, PopupsFadeInFromTheirFirstFrame) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    QuestionPopup* popup = nullptr;
    // Opening the popup inside a frame makes that frame the first one it takes part in, so the
    // opacity read next is the one it starts with.
    app().runFrame([&] { popup = &screen.open<QuestionPopup>({.text = "which way?"}); });
    float opacity = popup->panel().opacity255();
    EXPECT_LT(opacity, 128);
    // The opacity may never drop on the way and must reach exactly 255 within these ten frames.
    for (int i = 0; i < 10; ++i) {
        game.frames(1);
        EXPECT_GE(popup->panel().opacity255(), opacity);
        opacity = popup->panel().opacity255();
    }
    EXPECT_EQ(opacity, 255);
}

TEST(QuestionPopup, ButtonsStayDisabledUntilTheConfirmedRequestIsAnswered) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    Button& sale = screen.addChild(std::make_unique<Button>("", "sell", Size{200, 80}), {.offset = Point{320, 200}});
    // Two requests follow each other: the tap asks for the list, its answer opens the question,
    // and confirming that sends the sale.
    screen.onTap(sale, [&] {
        send(
            screen, request::propList, {}, {.then = [&](const Json&) {
                screen.open<QuestionPopup>({.text = "sure?", .onConfirmed = [&] { send(screen, request::sellItems); }});
            }});
    });
    // The answer to the sale is held back for 0.3 seconds, which leaves time to look at the button
    // while the request is still under way.
    game.answer("packet", "list", R"({"0": ""})").answer("packet", "sell", "#delay 0.3\n{\"0\": \"\", \"2\": 5}");
    game.tapAndWait("sell").tap("确定").frames(3);
    game.gone("sure?");
    // The question has closed by now, yet the button must stay disabled because the sale has no
    // answer so far.
    EXPECT_FALSE(sale.isEnabledAndUnblocked());
    game.answered().frames(2);
    EXPECT_TRUE(sale.isEnabledAndUnblocked());
}

TEST(QuestionPopup, QuestionsCanStayOpenAfterAnAnswer) {
    TestGame game;
    int asked = 0;
    // The false after the handler of "yes" keeps the question open, so the same answer can be
    // given again.
    QuestionPopup& box = game.show<Stand>().open<QuestionPopup>(
        {.text = "sure?", .answers = {{"no"}, {"yes", [&] { ++asked; }, false}}});
    game.tap("yes").seconds(0.5).tap("yes");
    EXPECT_EQ(asked, 2);
    {
        // The block lasts as long as this object, hence the braces. Enter goes to the last answer,
        // which is answer3 even when there are just two, and must not get past the block.
        const InputBlock waiting = box.ui.get<Button>("answer3").blockInput();  // The button waits for the server.
        game.seconds(0.5);
        scenes().dispatchKey(Key::Enter);
        EXPECT_EQ(asked, 2);
    }
    EXPECT_TRUE(game.sees("sure?"));
    // A second close before the next frame has to be harmless.
    box.close();
    box.close();
    game.frames(1);
    EXPECT_FALSE(game.sees("sure?"));
}

// The question may be about yesterday's tries, or about a price that a payment has just lowered.
TEST(QuestionPopup, QuestionsAboutAnOfferCloseWhenOffersChange) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    screen.open<QuestionPopup>({.text = "another try?", .onConfirmed = [] {}});
    screen.open<CountPopup>({.text = "how many?", .maxCount = 3, .onConfirmed = [](int) {}});
    screen.open<QuestionPopup>({.text = "this way?", .answers = {{"no, that one", [] {}}, {"yes", [] {}}}});
    screen.open<QuestionPopup>({.text = "so it went"});
    // The flag tells whether a question stays. Those with onConfirmed close, while the one with
    // its own answers and the one that merely informs remain open.
    const std::pair<const char*, bool> questions[] = {
        {"another try?", false}, {"how many?", false}, {"this way?", true}, {"so it went", true}};
    game.seconds(0.5);
    // All four must be visible first, or the check after the notice could pass for a question that
    // never appeared.
    for (const auto& question : questions) EXPECT_TRUE(game.sees(question.first)) << question.first;
    postNotice(NoticeKey::offersChanged);
    game.seconds(0.5);
    for (const auto& [text, stays] : questions) EXPECT_EQ(game.sees(text), stays) << text;
}

// The requirement is checked before the question and again after it.
TEST(PurchaseConfirmation, PurchasesThatBecameImpossibleAreNotMade) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    player().updateMoney({.gold = 20});
    int left = 0, bought = 0;
    // The requirement reads left each time it is called, so changing left between the question and
    // the tap changes the outcome of the second check.
    const auto sell = [&] {
        offerPurchase(screen, {.questionWithoutPrice = "another dig?",
                               .goldPrice = 20,
                               .requirement =
                                   [&] {
                                       // With digs left the cost is 0 and the check passes. With
                                       // none it is 999, more than the 20 gold the player owns, so
                                       // the message appears instead of the question.
                                       return checkAffordable({Currency::Gold, left > 0 ? 0 : 999}, "no digs left");
                                   },
                               .onAccepted = [&] { ++bought; }});
        game.seconds(0.5);
    };
    sell();
    EXPECT_TRUE(game.sees("no digs left"));
    EXPECT_FALSE(game.sees("another dig?"));
    // The first round loses the last dig while the question is open and buys nothing. The second
    // keeps it and buys once, so bought equals then in both rounds, provided that 0 comes first.
    for (const int then : {0, 1}) {
        left = 1;
        sell();
        // The price is put on a line of its own before the question.
        EXPECT_TRUE(game.sees("花费  20\nanother dig?"));
        left = then;
        game.tap("确定").seconds(0.5);
        EXPECT_EQ(bought, then);
    }
}

TEST(Popup, EnterPressesTheMainButtonOfAPopup) {
    // The main button has a different name in each layout, and Enter must find it in both.
    for (const auto& [layout, button] : {std::pair("start/notices", "btn_know"), {"public/bought", "confirmBtn"}}) {
        TestGame game;
        int answered = 0;
        auto& box = game.show<Stand>().addChild(std::make_unique<Popup>(Popup::PanelOptions{.layout = layout}));
        box.ui.get<Button>(button).setTapHandler([&] { ++answered; });
        scenes().dispatchKey(Key::Enter);
        EXPECT_EQ(answered, 1) << layout;
    }
}

TEST(QuestionPopup, LongQuestionsFitAboveTheirButtons) {
    TestGame game;
    std::string text;
    for (int i = 0; i < 12; ++i) text += "服务器将于今夜子时维护，请少侠提前下线歇息。";
    QuestionPopup& box = game.show<Stand>().open<QuestionPopup>({.text = text});
    // The y axis points upwards, so the point at the button's full height is its upper edge. Each
    // line of the text has to start above it.
    const float low = box.ui["answer3"].toScene({0, box.ui["answer3"].size().height}).y;
    for (const auto& line : box.ui["textNode"].children().front()->children()) EXPECT_GT(line->toScene({}).y, low);
}

TEST(QuestionPopup, QuestionsTallerThanTheScreenCanBeScrolled) {
    TestGame game;
    std::string text;
    for (int i = 1; i <= 60; ++i) text += fmt::format("第{}条\n", i);
    QuestionPopup& box = game.show<Stand>().open<QuestionPopup>({.text = text + "完"});
    // The panel must stay smaller than the popup around it, however long the text is.
    EXPECT_LT(box.panel().size().height, box.size().height);
    const Node& place = box.ui["textNode"];
    // A text this tall is wrapped in a ScrollView. If it were not, the cast to a reference would
    // throw and the test would fail.
    const auto& scroll = dynamic_cast<const ScrollView&>(*place.children().front());
    const Node& last = *scroll.content().children().front()->children().back();
    // At first the last line lies below the lower edge of the text area. After the End key and
    // time to scroll it must be at that edge or above.
    EXPECT_LT(last.toScene({}).y, place.toScene({}).y);
    scenes().dispatchKey(Key::End);
    game.seconds(2);
    EXPECT_GE(last.toScene({}).y, place.toScene({}).y);
    game.tap("确定").gone("完");
}

TEST(Popup, AnswersAreIgnoredOnceTheirScreenIsGone) {
    // Stands for a popup that opens further popups; the using declaration lets the test call open
    // on it from outside.
    struct Under : Popup {
        Under() : Popup({.layout = "public/ask"}) {}
        using UiController::open;
    };
    TestGame game;
    int told = 0;
    Under& under = game.show<Stand>().open<Under>();
    under.open<QuestionPopup>({.text = "first", .onConfirmed = [&] { ++told; }});
    game.tap("确定").gone("first");
    under.open<QuestionPopup>({.text = "second", .onConfirmed = [&] { ++told; }});
    // The second question is still on show after the popup that opened it has closed. Its button
    // must still close it, but the handler may no longer run, so told stays at 1 from the first
    // question.
    under.close();
    game.tap("确定").gone("second");
    EXPECT_EQ(told, 1);
}

// A new screen may be taller than the old one, which is still there while the new one is made.
TEST(Popup, PopupsCoverScreensOfAnotherHeight) {
    // Opens its question while it is still being constructed, before the label is added. The
    // question must nevertheless cover the label.
    struct Greeting : Stand {
        Greeting() : box(open<QuestionPopup>({.text = "welcome"})) {
            // The label sits near the top of the resized window, where a popup laid out for a
            // lower screen would leave it uncovered.
            onTap(label("above", {320, 1340}), [this] { ++taps; });
        }
        QuestionPopup& box;
        int taps = 0;
    };
    TestGame game;
    game.show<Stand>();
    // The alert is opened before the resize and the change of screen, and has to survive both and
    // be centred on the new screen.
    showAlert("farewell");
    app().resizeWindow(640, 1386);
    const Greeting& screen = game.show<Greeting>();
    game.tap("确定").gone("farewell").seconds(0.5);
    // The tap fails because the welcome question, still open, covers the label.
    EXPECT_THROW(game.tap("above"), Pilot::Failure);
    EXPECT_EQ(screen.taps, 0);
    EXPECT_EQ(screen.box.panel().sceneCenter(), screen.sceneCenter());
    EXPECT_EQ(overlay().sceneCenter(), screen.sceneCenter());
}

TEST(CountStepper, CountSteppersKeepWithinTheirLimits) {
    // The count starts at 1 and is held between 1 and most after each press. With 25, three times
    // plus10 gives 11, 21 and 25 instead of 31, so minus10 then leads to 15 and not to 21.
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
        game.show<Stand>().open<CountPopup>(
            {.title = "use", .text = "pills", .maxCount = most, .onConfirmed = [&](int n) { used = n; }});
        for (const char* button : pressed) game.tap(button);
        game.tap("confirmBtn").gone("pills");
        EXPECT_EQ(used, count) << most << " " << pressed.size();
    }
}

TEST(CountStepper, CountSteppersAcceptTypedNumbers) {
    // Typed numbers are brought into the range from 1 to 25: "99" becomes 25 and "0" becomes 1. A
    // letter is ignored, so "x" leaves the 2 from before.
    const struct {
        const char* written;
        std::vector<const char*> pressed;
        int count;
    } cases[] = {{"12", {}, 12}, {"12", {"plus1"}, 13}, {"99", {}, 25}, {"0", {}, 1}, {"x", {}, 2}};
    for (const auto& c : cases) {
        TestGame game;
        int used = 0;
        game.show<Stand>().open<CountPopup>(
            {.title = "use", .text = "pills", .maxCount = 25, .onConfirmed = [&](int n) { used = n; }});
        // Typing 1 and 2 gives 12, and minus10 leaves 2. The buttons thus work on the typed
        // number, and 2 is a start that differs from the default of 1.
        game.tap("count").type("1").type("2").tap("minus10");  // The next typed number replaces this one.
        game.tap("count");
        for (const char* letter = c.written; *letter; ++letter) game.type(std::string(1, *letter));
        for (const char* button : c.pressed) game.tap(button);
        game.tap("confirmBtn").gone("pills");
        EXPECT_EQ(used, c.count) << c.written;
    }
}

TEST(CountStepper, CountPopupsWithNothingToChooseCannotBeConfirmed) {
    TestGame game;
    CountPopup& box = game.show<Stand>().open<CountPopup>({.title = "use",
                                                           .text = "pills",
                                                           .maxCount = 0,
                                                           .maxReachedMessageOverride = "sold out",
                                                           .onConfirmed = [](int) { FAIL(); }});
    // The plus button still reacts at a maximum of 0, as it has to show the message that explains
    // why nothing can be chosen.
    game.tap("plus1").frames(1);
    EXPECT_TRUE(game.sees("sold out"));
    EXPECT_FALSE(box.ui.get<Button>("confirmBtn").isEnabled());
}

TEST(CountStepper, HeldCountSteppersGoOnCounting) {
    TestGame game;
    CountPopup& box = game.show<Stand>().open<CountPopup>(
        {.title = "use", .text = "pills", .maxCount = 500, .onConfirmed = [](int) {}});
    const auto& stepper = box.ui.get<CountStepper>("stepper");
    game.seconds(0.3);
    // The touch goes straight to a point on the stepper because it has to be held, which a tap on
    // a named button would not do.
    const ScenePoint plus{420, stepper.sceneCenter().y};
    scenes().dispatchTouch(Touch::Phase::Began, plus);
    game.seconds(2);
    scenes().dispatchTouch(Touch::Phase::Ended, plus);
    const int count = stepper.count();
    // The count began at 1, so at least eight steps must have come from this one touch.
    EXPECT_GT(count, 8);
    game.seconds(1);
    // Another second without the touch must add nothing.
    EXPECT_EQ(stepper.count(), count);
}

TEST(Popup, ClosedPopupsIgnoreTouchesWhileTheyFade) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    int pressed = 0;
    // This button lies beneath the popup and shows whether touches get through to it.
    screen.addChild(std::make_unique<Button>("", "below", Size{200, 80}), {.offset = Point{320, 480}})
        .setTapHandler([&] { ++pressed; });
    QuestionPopup& box = screen.open<QuestionPopup>({.text = "notice"});
    game.seconds(0.5);
    EXPECT_TRUE(game.sees("notice"));
    // Counted with the popup open, so that an equal number after closing means that the fading
    // copy has taken its place.
    const std::size_t before = screen.children().size();
    box.close();
    EXPECT_FALSE(game.sees("notice"));
    EXPECT_EQ(screen.children().size(), before) << "a fading copy of the popup remains";
    // No frame passes between closing and this touch, so the copy is still there and must let the
    // touch through to the button.
    scenes().dispatchTouch(Touch::Phase::Began, {320, 480});
    scenes().dispatchTouch(Touch::Phase::Ended, {320, 480});
    EXPECT_EQ(pressed, 1);
    game.seconds(0.2);
    EXPECT_EQ(screen.children().size(), before - 1);
}

TEST(Popup, ClosedPopupsFadeBelowThePopupsThatCoveredThem) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    QuestionPopup& lower = screen.open<QuestionPopup>({.text = "lower"});
    const QuestionPopup& upper = screen.open<QuestionPopup>({.text = "upper"});
    game.seconds(0.5);
    lower.close();
    // The last child is drawn on top. The fading copy of the lower popup must therefore be
    // inserted before the upper one and not appended.
    EXPECT_EQ(screen.children().back().get(), &upper);
}

TEST(Popup, HiddenPopupsStayInvisibleWhenTheyClose) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    // Counted before the popup opens, unlike in the test of fading copies: a hidden popup must
    // leave nothing behind, or it would flash up as it closes.
    const std::size_t before = screen.children().size();
    QuestionPopup& box = screen.open<QuestionPopup>({.text = "notice"});
    game.seconds(0.5);
    box.setVisible(false);
    box.close();
    EXPECT_EQ(screen.children().size(), before);
}

TEST(Popup, PopupsFadeOnWhileTheWindowIsResized) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    CountPopup& box = screen.open<CountPopup>({.title = "notice", .text = "notice", .maxCount = 5});
    game.seconds(0.5);
    EXPECT_TRUE(game.sees("notice"));
    box.close();
    app().resizeWindow(768, 1024);  // This lays out the popup's texts again.
    // Draws the closed popup in the new window size while its fade is still running.
    app().drawFrame();
    game.seconds(0.2);
    EXPECT_FALSE(game.sees("notice"));
}

TEST(Popup, TapsOutsideCloseAPopupWithoutPressingItsMainButton) {
    TestGame game;
    int pressed = 0, closed = 0;
    auto& popup = game.show<Stand>().addChild(std::make_unique<Popup>(Popup::PanelOptions{.layout = "start/notices"}));
    popup.ui.get<Button>("btn_know").setTapHandler([&] { ++pressed; });
    popup.setCloseHandler([&] { ++closed; });
    // Taps outside are ignored shortly after a popup opens, so the test waits before it taps.
    game.seconds(1);
    tapBeside(game);
    // Enter would press btn_know in this layout, but a tap outside must just run the close
    // handler.
    EXPECT_EQ(pressed, 0);
    EXPECT_EQ(closed, 1);
}

TEST(Popup, TapsOutsideCloseOnlyPopupsThatAskNothingAndWereSeen) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    // This question expects a decision, so a tap outside must not close it. It stays open below
    // the two popups that follow.
    screen.open<QuestionPopup>({.text = "sure?", .onConfirmed = [] {}});
    game.seconds(1);
    tapBeside(game);
    EXPECT_TRUE(game.sees("sure?"));

    screen.open<QuestionPopup>({.text = "lower"});
    screen.open<QuestionPopup>({.text = "upper"});
    game.seconds(0.2);
    tapBeside(game);
    EXPECT_TRUE(game.sees("upper")) << "the tap came too soon after the popup opened";
    game.seconds(1);
    tapBeside(game);
    EXPECT_FALSE(game.sees("upper"));
    // The lower popup was opened more than a second ago, but the waiting time starts again when it
    // is uncovered. A quick second tap therefore cannot close a text that nobody has read.
    tapBeside(game);
    EXPECT_TRUE(game.sees("lower")) << "the lower popup has only just been uncovered";
    game.seconds(1);
    tapBeside(game);
    EXPECT_FALSE(game.sees("lower"));
}
