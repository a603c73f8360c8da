/*
 * Checks text fields by sending touches, keys and text straight to the scene manager, as the
 * system would. The fixture shows an empty scene with one field, and most steps first tap it,
 * because typed text goes only to the focused field. Whether the keyboard is open is read from
 * SDL, so the tests also see when a field that has lost its focus leaves text input running.
 */
#include <SDL.h>

#include "engine/ListView.h"
#include "engine/TextField.h"
#include "tests/TestGame.h"

namespace {

struct TextFieldTest : testing::Test {
    TestGame game;
    // `game` must be declared first, since the scene and the field are created through it. Both
    // are references and become useless once a test shows another scene.
    Scene& scene = game.show<Scene>();
    TextField& field = scene.makeChild<TextField>("", Size{300, 50});
    TextFieldTest() { field.setPosition({320, 480}); }

    void tap(ScenePoint at) {
        scenes().dispatchTouch(Touch::Phase::Began, at);
        scenes().dispatchTouch(Touch::Phase::Ended, at);
    }
    // The tap gives the field the focus. With an empty text, this does nothing more than that.
    void write(const std::string& text) {
        tap({320, 480});
        scenes().dispatchTextInput(text);
    }
    bool keyboard() const { return SDL_IsTextInputActive(); }
};

TEST_F(TextFieldTest, TextFieldsFilterAndLimitTheirText) {
    struct Case {
        // 0 means no limit. Otherwise whole characters are counted, not bytes: two daggers fit
        // into a limit of 2, though each takes 4 bytes.
        int limit;
        bool digits;
        std::string typed, taken;
    };
    for (const auto& [limit, digits, typed, taken] : {Case{0, false, "江湖 Jianghu 🗡", "江湖 Jianghu 🗡"},
                                                      {3, false, "江湖侠客", "江湖侠"},
                                                      {2, false, "🗡🗡🗡", "🗡🗡"},
                                                      {0, false, "one\nline\t", "oneline"},
                                                      {4, true, "a1b2三3-456", "1234"}}) {
        field.setMaxLength(limit);
        field.setDigitsOnly(digits);
        // Without this, the typed text would be added to that of the case before.
        field.setText("");
        write(typed);
        EXPECT_EQ(field.text(), taken);
        // Text set by the program has to pass the same filter and limit as typed text.
        field.setText(typed);
        EXPECT_EQ(field.text(), taken);
    }
}

TEST_F(TextFieldTest, TextFieldsAreEditedWithKeys) {
    // Each letter stands for one key, so a case is a short script: "H<>>D" goes to the start,
    // tries to go further left, moves right twice and deletes 侠.
    const std::map<char, Key> keys{{'<', Key::Left},      {'>', Key::Right},  {'H', Key::Home},  {'E', Key::End},
                                   {'-', Key::Backspace}, {'D', Key::Delete}, {'V', Key::Paste}, {'A', Key::SelectAll}};
    // The line break must vanish when this is pasted into the single line.
    SDL_SetClipboardText("贴\n上");
    for (const auto& [pressed, left] : {std::pair("-", "江湖侠|"),
                                        {"<-", "江湖|客"},
                                        {"H-D", "|湖侠客"},
                                        {"H<>>D", "江湖|客"},
                                        {"HE>D", "江湖侠客|"},
                                        {"<<V", "江湖贴上|侠客"},
                                        {"-------", "|"},
                                        {"A", "|"},
                                        {"A-", "|"},
                                        {"AD", "|"},
                                        {"AV", "贴上|"},
                                        {"A<", "江湖侠|客"}}) {
        field.setText("江湖侠客");
        tap({460, 480});  // This is behind the last letter.
        // Keys must be accepted even when they have no effect, such as the last three of seven
        // backspaces on four letters.
        for (const char* key = pressed; *key; ++key) EXPECT_TRUE(scenes().dispatchKey(keys.at(*key)));
        // The typed bar marks where the caret is. It also replaces a selection, so "A" alone
        // leaves nothing but the bar.
        scenes().dispatchTextInput("|");
        EXPECT_EQ(field.text(), left) << pressed;
    }
}

TEST_F(TextFieldTest, TabCyclesThroughTheEnabledFieldsOfABox) {
    scene.makeChild<TextField>("", Size{300, 50});  // This field lies below the box.
    Node& box = scene.makeChild<Node>(Size{600, 400});
    TextField *const first = &box.makeChild<TextField>("", Size{300, 50}),
                     *const off = &box.makeChild<TextField>("", Size{300, 50}),
                     *const last = &box.makeChild<TextField>("", Size{300, 50});
    off->setEnabled(false);
    scenes().setFocus(first);
    // From the last field, Tab goes back to the first. It skips the disabled one and does not
    // reach the two fields outside the box.
    for (TextField* next : {last, first, last}) {
        EXPECT_TRUE(scenes().dispatchKey(Key::Tab));
        EXPECT_EQ(scenes().focusedNode(), next);
    }
}

TEST_F(TextFieldTest, InputMethodTextIsShownAndItsKeysAreLeftAlone) {
    int changes = 0;
    field.onPlayerEdit([&] { ++changes; });
    write("大");
    // Text that is still being composed is displayed behind the real text but is not yet part of
    // it.
    scenes().dispatchTextComposition("xia");
    EXPECT_TRUE(game.sees("大xia"));
    // During composition these keys belong to the input method, so the field must not delete 大 or
    // end the editing.
    scenes().dispatchKey(Key::Backspace);
    scenes().dispatchKey(Key::Enter);
    EXPECT_EQ(field.text(), "大");
    scenes().dispatchTextComposition("");
    scenes().dispatchTextInput("侠");
    EXPECT_TRUE(game.sees("大侠"));
    EXPECT_EQ(field.text(), "大侠");
    // Only 大 and 侠 count as edits, not the composition or the keys pressed during it.
    EXPECT_EQ(changes, 2);
}

TEST_F(TextFieldTest, TextFieldsKeepTheFocusUntilSomethingElseIsTouched) {
    auto& other = scene.makeChild<TextField>("", Size{300, 50});
    other.setPosition({320, 200});
    scenes().dispatchTouch(Touch::Phase::Began, {320, 480});
    // The field reaches only from 455 to 505 in height, so this release is outside and must not
    // give it the focus.
    scenes().dispatchTouch(Touch::Phase::Ended, {320, 380});  // The finger has left the field.
    EXPECT_FALSE(keyboard());
    EXPECT_FALSE(scenes().dispatchTextInput("a"));
    write("b");
    // Another tap on the focused field keeps its text and the keyboard, so "c" follows "b".
    tap({320, 480});
    scenes().dispatchTextInput("c");
    EXPECT_TRUE(keyboard());
    tap({320, 200});
    scenes().dispatchTextInput("d");
    EXPECT_TRUE(keyboard());
    tap({20, 20});
    EXPECT_FALSE(keyboard());
    EXPECT_FALSE(scenes().dispatchTextInput("e"));
    EXPECT_EQ(field.text() + "," + other.text(), "bc,d");
}

TEST_F(TextFieldTest, TheKeyboardClosesHoweverEditingEnds) {
    int done = 0;
    // Five ways to end editing: Enter, Back, disabling the field, destroying it and replacing the
    // scene. Only Enter submits, so `done` ends at 1.
    for (const auto& end : std::vector<std::function<void(TextField&)>>{
             [](TextField&) { scenes().dispatchKey(Key::Enter); }, [](TextField&) { scenes().dispatchKey(Key::Back); },
             [](TextField& written) { written.setEnabled(false); }, [](TextField& written) { written.destroy(); },
             [this](TextField&) { game.show<Scene>(); }}) {
        auto& written = game.show<Scene>().makeChild<TextField>("", Size{300, 50});
        written.setPosition({320, 480});
        written.onSubmit([&] { ++done; });
        write("");
        EXPECT_TRUE(keyboard());
        // The field may be gone after this, so the checks below do not touch it.
        end(written);
        EXPECT_FALSE(keyboard());
        EXPECT_FALSE(scenes().dispatchTextInput("x"));
    }
    EXPECT_EQ(done, 1);
}

TEST_F(TextFieldTest, TextFieldsInAListScrollWithoutOpeningTheKeyboard) {
    auto& list = scene.makeChild<ListView>(Size{640, 900});
    list.setRows({.rowCount = [] { return 50; },
                  .makeRow =
                      [] {
                          auto row = std::make_unique<Node>(Size{600, 100});
                          // The field fills its row, so a touch on the row is a touch on a field.
                          row->makeChild<TextField>("", Size{600, 100}).setPosition({300, 50});
                          return row;
                      }});
    scenes().dispatchTouch(Touch::Phase::Began, {300, 300});
    scenes().dispatchTouch(Touch::Phase::Moved, {300, 400});
    scenes().dispatchTouch(Touch::Phase::Ended, {300, 400});
    EXPECT_FALSE(keyboard());
    // Lets the list come to rest, so that a later change of the offset could only come from the
    // key.
    game.seconds(2);
    const float there = list.offset().y;
    EXPECT_GT(there, 50);
    tap({300, 300});
    EXPECT_TRUE(keyboard());
    // End must move the caret in the focused field and not scroll the list.
    scenes().dispatchKey(Key::End);
    game.seconds(1);
    EXPECT_EQ(list.offset().y, there);
}

TEST_F(TextFieldTest, MaskedTextFieldsHideTheirText) {
    field.setPlaceholder("密码");
    EXPECT_TRUE(game.sees("密码"));
    field.setMasked(true);
    write("secret");
    EXPECT_TRUE(game.sees("••••••"));
    EXPECT_FALSE(game.sees("密码"));
    // `sees` also finds parts of a text, so this fails if even one letter is shown.
    EXPECT_FALSE(game.sees("s"));
    EXPECT_EQ(field.text(), "secret");
}

TEST_F(TextFieldTest, TheCaretStaysVisibleInALongText) {
    write(std::string(60, 'm'));
    // A std::function is used because the lambda has to call itself.
    const std::function<const Node*(const Node&)> find = [&](const Node& node) -> const Node* {
        if (node.displayedText().starts_with("mm")) return &node;
        for (const auto& child : node.children())
            if (const Node* found = find(*child)) return found;
        return nullptr;
    };
    const Node* text = find(field);
    ASSERT_TRUE(text);
    EXPECT_GT(text->size().width, 300);
    // The field is 300 wide around x = 320, so its edges are at 170 and 470. With the caret at the
    // end, the end of the text must be near 470, and after Home its start near 170.
    EXPECT_NEAR(text->toScene({text->size().width, 0}).x, 320 + 150, 20);
    scenes().dispatchKey(Key::Home);
    EXPECT_NEAR(text->toScene({}).x, 320 - 150, 20);
}

}  // namespace
