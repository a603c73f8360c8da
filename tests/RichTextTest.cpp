/*
 * Checks how markup becomes styled runs and how those runs are laid out as lines of text and
 * pictures. The parser tests need no game: they turn the runs into a short notation and compare
 * strings. The layout tests create a TestGame first, then build a RichText and inspect its
 * children, which are the placed pieces in reading order. Positions grow upwards, so a later line
 * has a smaller y.
 */
#include "engine/Layout.h"
#include "engine/Utf8.h"
#include "tests/UiStand.h"
#include "ui/RichText.h"

namespace {

// Describes each run: its text and its style.
std::string told(const RichString& words) {
    // A red "three" is told as [three #ff0000], and a line break as [br]. Style that is not set is
    // left out, with a font size of 0 counting as not set. A picture has no text of its own, so
    // its name follows the bracket directly.
    std::string all;
    for (const TextRun& piece : words.runs) {
        all += "[" + (piece.text == "\n" ? "br" : piece.text);
        if (const auto ink = piece.color)
            all += fmt::format(" #{:02x}{:02x}{:02x}", ink->onDark.r, ink->onDark.g, ink->onDark.b);
        if (piece.fontSize > 0) all += fmt::format(" {}", piece.fontSize);
        if (!piece.linkAddress.empty()) all += " -> " + piece.linkAddress;
        if (!piece.pictureName.empty()) all += "pic " + piece.pictureName;
        all += "]";
    }
    return all;
}

std::string withoutSpaces(std::string text) {
    // Removes plain spaces only; wide Chinese punctuation stays and is compared.
    std::erase(text, ' ');
    return text;
}

}  // namespace

// Rows of a list are reused, also for entries without details.
TEST(RichText, RichTextsThatAreFilledAgainKeepTheirPlaceInTheRow) {
    TestGame game;
    Ui row;
    game.show<Stand>().addChild(loadLayout("public/ranking_row", row));
    // Every call replaces the whole text, and an empty string leaves the label without any pieces.
    const auto tell = [&](const char* facts) { row.get<RichText>("factsLabel").setText({facts}); };
    row.setText("nameLabel", "张三");
    tell("伤害");
    const float name = row["nameLabel"].toScene({}).y;
    tell("");
    tell("伤害");
    // The position must be exactly the one from the first filling, even though the details were
    // empty in between.
    EXPECT_EQ(row["nameLabel"].toScene({}).y, name);
    // The point at the label's full height is its upper edge, so the lower edge of the name has to
    // lie at or above it.
    EXPECT_GE(name, row["factsLabel"].toScene({0, row["factsLabel"].size().height}).y)
        << "the name is not covered by the details";
}

TEST(Markup, MarkupIsParsedIntoStyledRuns) {
    // The rows include malformed input that must still give text: a wrong closing quote, a colour
    // with too few digits, an unknown tag and a lone "<". A bare slash is dropped from text, so
    // 5/7 becomes 57, while #8260; produces a visible slash.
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
    for (const auto& [text, pieces] : cases) EXPECT_EQ(told(parseMarkup(text)), pieces) << text;
}

TEST(Markup, PlayerNamesAreNotReadAsMarkup) {
    // The names contain what the parser would otherwise act on, such as a closing font tag. The
    // "!" after the tag must stay unstyled and the name must keep size 20, which shows that the
    // name neither ended the tag early nor lost a character.
    for (const std::string name : {"柳/随风", "</font><a href=\"x\">", "#60;b#8260;", "a > b", "#v1#", "%s"})
        EXPECT_EQ(told(parseMarkup("<font size=\"20\">" + escapeMarkup(name) + "</font>!")), "[" + name + " 20][!]");
}

TEST(RichText, RichTextsWrapWithinTheirWidth) {
    TestGame game;
    const RichString words{"昨夜三更，",
                           {"云中客", rgb(0xff0000), 30},
                           "独上华山, and then he won twelve fights in a row。",
                           TextRun::image("coin/gold"),
                           "500"};
    // Without a box width nothing wraps, so this gives the height of a single line to compare
    // with.
    const RichText line(words, {.fontSize = 20});
    // The widths go down to 5, which is narrower than one character, so that even text that cannot
    // fit has to be placed.
    for (const float width : {400.f, 200.f, 90.f, 5.f}) {
        const RichText text(words, {.fontSize = 20, .boxWidth = width});
        EXPECT_EQ(text.size().width, width);
        EXPECT_GT(text.size().height, line.size().height * 1.5f);
        std::string shown;
        for (const auto& child : text.children()) {
            shown += child->displayedText();
            // A piece of at most one character cannot be split further, so it alone may stick out
            // of the box.
            const bool alone = utf8::characterCount(child->displayedText()) <=
                               1;  // a character or picture that is wider than the line
            EXPECT_TRUE(child->unrotatedBoundsInParent().x + child->size().width <= width + 1 || alone)
                << child->displayedText();
            EXPECT_GE(child->unrotatedBoundsInParent().y, -1);
            EXPECT_LE(child->unrotatedBoundsInParent().y + child->size().height, text.size().height + 1);
        }
        // Spaces may vanish where a line breaks, so both sides are compared without them.
        // Everything else must appear once and in order.
        EXPECT_EQ(withoutSpaces(shown), withoutSpaces(words.plainText()));
    }
}

TEST(RichText, CentredLinesAreAboutEquallyLong) {
    TestGame game;
    // The 21 characters at about 20 each need roughly 420, just over the 400 available. Filling
    // the first line would leave a tiny rest, so the break goes to the comma near the middle,
    // after ten characters.
    const RichText text("官铸银币，强化装备、研习武学处处少不了它。",
                        {.fontSize = 20, .boxWidth = 400, .align = Align::Center});
    const auto& lines = text.children();
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0]->displayedText(), "官铸银币，强化装备、");
}

TEST(RichText, NoCharacterStandsAloneOnTheLastLine) {
    TestGame game;
    // The first text has 18 characters, of which about 16 fit into 330, so a full first line would
    // leave just two. The break moves forward to keep four together. In the second text it moves
    // back to the comma, which leaves nine.
    for (const auto& [words, width, last] :
         {std::tuple("每周一份厚礼，犒劳为帮派出力的兄弟。", 330.f, "的兄弟。"),
          std::tuple("有一块落在影月楼手里，天下便少一分太平。", 370.f, "天下便少一分太平。")}) {
        const RichText text(words, {.fontSize = 20, .boxWidth = width});
        ASSERT_EQ(text.children().size(), 2u) << words;
        EXPECT_EQ(text.children()[1]->displayedText(), last);
    }
}

TEST(RichText, PicturesStayOnOneLineWithTheirNumber) {
    TestGame game;
    const RichText text({"he gets ", TextRun::image("coin/gold"), "500"}, {.fontSize = 20, .boxWidth = 120});
    const auto& parts = text.children();
    ASSERT_EQ(parts.size(), 3u);
    // The picture starts the second line at x = 0 although the break could also fall after it,
    // because it must not be parted from the 500 that follows.
    EXPECT_LT(parts[1]->position().y, parts[0]->position().y);
    EXPECT_EQ(parts[1]->position().x, 0);
}

TEST(RichText, LinksInRichTextsCanBeTapped) {
    TestGame game;
    auto& text = game.show<Stand>().addChild(
        std::make_unique<RichText>(parseMarkup(R"(see <a href="http://x.cn/a/b">the news</a> today)")),
        {.parentAnchor = Point{0.5f, 0.5f}});
    std::string opened;
    // The handler receives the address from the markup and not the visible words that were tapped.
    text.onLinkTap([&](const std::string& address) { opened = address; });
    game.tap("the news");
    EXPECT_EQ(opened, "http://x.cn/a/b");
}
