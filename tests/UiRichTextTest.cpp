/*
 * Tests how marked-up text is read into pieces and how these pieces are laid out as lines. The
 * markup tests need no screen: markup() turns a string into Words, and told() writes those out as
 * one string to compare. The layout tests build a RichText of a given width and look at its
 * children, which are the parts of the lines from top to bottom. Text from players passes through
 * escaped() before it is put into markup.
 */
#include "engine/Layout.h"
#include "engine/Utf8.h"
#include "tests/UiStand.h"
#include "ui/RichText.h"

namespace {

// One line a piece: what it says, and how.
std::string told(const Words& words) {
    // A piece is written as its text, colour, size, link and picture, leaving out what is not set:
    // "b" in #563b20 at size 26 becomes [b #563b20 26].
    std::string all;
    for (const Piece& piece : words.pieces) {
        all += "[" + (piece.text == "\n" ? "br" : piece.text);
        if (const auto ink = piece.color)
            all += fmt::format(" #{:02x}{:02x}{:02x}", ink->dark.r, ink->dark.g, ink->dark.b);
        if (piece.size > 0) all += fmt::format(" {}", piece.size);
        if (!piece.link.empty()) all += " -> " + piece.link;
        if (!piece.picture.empty()) all += "pic " + piece.picture;
        all += "]";
    }
    return all;
}

// Spaces can be lost where a line is broken, so wrapped text is compared with its source without
// them.
std::string withoutSpaces(std::string text) {
    std::erase(text, ' ');
    return text;
}

}  // namespace

// Rows of a list are used again, for some who have no facts, too.
TEST(UiRichText, WhatEmptiesAndFillsAgainKeepsItsRoomInTheRow) {
    TestGame game;
    Ui row;
    game.show<Stand>().add(loadLayout("public/ranking_row", row));
    const auto tell = [&](const char* facts) { row.get<RichText>("factsLabel").setWords({facts}); };
    row.text("nameLabel", "张三");
    tell("伤害");
    const float name = row["nameLabel"].onScreen({}).y;
    // Emptying the label and filling it again must bring the name back to exactly the height
    // measured before.
    tell("");
    tell("伤害");
    EXPECT_EQ(row["nameLabel"].onScreen({}).y, name);
    EXPECT_GE(name, row["factsLabel"].onScreen({0, row["factsLabel"].size().height}).y) << "nothing covers it";
}

TEST(UiMarkup, Reads) {
    // Some results are easy to break. An inner font does not take over the outer size, and after
    // it ends "four" is plain again. A link does last through a font inside it. A bare slash is
    // dropped, so "5/7" reads 57, and #8260; is how to write one. Unknown tags vanish, but "a < b"
    // stays, and colours that cannot be read are ignored.
    const struct {
        const char *text, *pieces;
    } cases[] = {
        {"plain", "[plain]"},
        {R"(a<font size="26" color="#563b20">b</font>c)", "[a][b #563b20 26][c]"},
        {R"(<font size="22" font="fonts/A.ttf" color="#00e430”>b</font>)", "[b #00e430 22]"},
        {R"(<font color="#12">short</font><font color="">none</font>)", "[short][none]"},
        {R"(one<font size="30">two<font color="#ff0000">three</font>four)", "[one][two 30][three #ff0000][four]"},
        {"one</br>two<p>three<br/>", "[one][br][two][br][three][br]"},
        {R"(<a href="http://x.cn/a?b=1">here</a> there)", "[here -> http://x.cn/a?b=1][ there]"},
        {R"(<a href='x'><font color="#0000ff">here</font></a>)", "[here #0000ff -> x]"},
        {"5/7 and 5#8260;7", "[57 and 5/7]"},
        {"<u>under</u><odd thing=1>known", "[under][known]"},
        {R"(got <img src="coin/gold"/>5)", "[got ][pic coin/gold][5]"},
        {"a < b", "[a < b]"},
        {"", ""},
    };
    for (const auto& [text, pieces] : cases) EXPECT_EQ(told(markup(text)), pieces) << text;
}

TEST(UiMarkup, WhatPlayersWriteIsNoMarkup) {
    // Each name has to come back letter for letter, even if it looks like a tag or like an escape.
    // The "!" must stand outside the font, which shows that a name cannot close it early.
    for (const std::string name : {"柳/随风", "</font><a href=\"x\">", "#60;b#8260;", "a > b", "#v1#", "%s"})
        EXPECT_EQ(told(markup("<font size=\"20\">" + escaped(name) + "</font>!")), "[" + name + " 20][!]");
}

TEST(UiRichText, WrapsWithinItsWidth) {
    TestGame game;
    const Words words{"昨夜三更，",
                      {"云中客", rgb(0xff0000), 30},
                      "独上华山, and then he won twelve fights in a row。",
                      Piece::image("coin/gold"),
                      "500"};
    // Without a width everything stands on one line, which gives the height to compare with.
    const RichText line(words, {.size = 20});
    // At 5 not even one character fits, so each line has to take at least one anyway, or wrapping
    // would never end.
    for (const float width : {400.f, 200.f, 90.f, 5.f}) {
        const RichText text(words, {.size = 20, .width = width});
        EXPECT_EQ(text.size().width, width);
        EXPECT_GT(text.size().height, line.size().height * 1.5f);
        std::string shown;
        for (const auto& child : text.children()) {
            shown += child->words();
            // A picture has no words and counts as 0, so it is excused like a single character.
            const bool alone = utf8::count(child->words()) <= 1;  // a character or picture that is too wide
            EXPECT_TRUE(child->box().x + child->size().width <= width + 1 || alone) << child->words();
            EXPECT_GE(child->box().y, -1);
            EXPECT_LE(child->box().y + child->size().height, text.size().height + 1);
        }
        // Wrapping must neither lose nor repeat anything, whatever the width.
        EXPECT_EQ(withoutSpaces(shown), withoutSpaces(words.plain()));
    }
}

TEST(UiRichText, CentredLinesAreAboutEquallyLong) {
    TestGame game;
    const RichText text("官铸银币，强化装备、研习武学处处少不了它。",
                        {.size = 20, .width = 400, .align = Align::Center});
    const auto& lines = text.children();
    ASSERT_EQ(lines.size(), 2u);
    // 21 characters of size 20 need about 420. Filling the first line up to 400 would leave a
    // single one or so for the second, so the break comes after ten.
    EXPECT_EQ(lines[0]->words(), "官铸银币，强化装备、");
}

TEST(UiRichText, NoCharacterStandsAloneOnTheLastLine) {
    TestGame game;
    // The first text has 18 characters, about 360 wide. A full first line would leave only the
    // last character and its full stop, so more is moved down. In the second the break falls after
    // the comma.
    for (const auto& [words, width, last] :
         {std::tuple("每周一份厚礼，犒劳为帮派出力的兄弟。", 330.f, "的兄弟。"),
          std::tuple("有一块落在影月楼手里，天下便少一分太平。", 370.f, "天下便少一分太平。")}) {
        const RichText text(words, {.size = 20, .width = width});
        ASSERT_EQ(text.children().size(), 2u) << words;
        EXPECT_EQ(text.children()[1]->words(), last);
    }
}

TEST(UiRichText, ACoinStaysWithItsNumber) {
    TestGame game;
    const RichText text({"he gets ", Piece::image("coin/gold"), "500"}, {.size = 20, .width = 120});
    const auto& parts = text.children();
    ASSERT_EQ(parts.size(), 3u);
    // The coin would still fit beside the words, but its number would not, so both move to the
    // start of the next line.
    EXPECT_LT(parts[1]->position().y, parts[0]->position().y);
    EXPECT_EQ(parts[1]->position().x, 0);
}

TEST(UiRichText, LinksCanBeTouched) {
    TestGame game;
    auto& text = game.show<Stand>().add(
        std::make_unique<RichText>(markup(R"(see <a href="http://x.cn/a/b">the news</a> today)")),
        {.from = Point{0.5f, 0.5f}});
    std::string opened;
    text.onLink([&](const std::string& address) { opened = address; });
    // Only the words of the link are tapped, and the address has to arrive exactly as written in
    // the markup.
    game.tap("the news");
    EXPECT_EQ(opened, "http://x.cn/a/b");
}
