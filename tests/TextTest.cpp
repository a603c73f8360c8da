/*
 * Measures, breaks, cuts, shrinks and draws texts, and compares the results with expectations. Box
 * widths and expected sizes are mostly taken from other measured texts, so the tests hold no glyph
 * widths of their own. Most tests ask a Text directly for its size and for the text as drawn. The
 * last one goes through a scene and a picture of the screen, and compares the bright pixels with
 * the bounds that the text reports.
 */
#include <SDL_image.h>

#include "engine/Text.h"
#include "tests/TestGame.h"

namespace {

struct TextTest : testing::Test {
    TestGame game;

    // Returns the area of the screen that is not as dark as the background, counted from the lower left corner.
    Rect inked() {
        game.shot("ink");
        SDL_Surface* pixels = IMG_Load(game.shots("ink").c_str());
        // The limits start inverted, so that the first bright pixel sets all four. If no pixel is
        // bright they stay so, and the returned width and height are negative.
        int left = pixels->w, right = 0, top = pixels->h, bottom = 0;
        for (int y = 0; y < pixels->h; ++y)
            for (int x = 0; x < pixels->w; ++x) {
                // Only the first byte of each pixel is compared, and the step of 3 requires a
                // picture with 24 bits per pixel. Rows are found by `pitch` because they may be
                // padded.
                if (static_cast<const Uint8*>(pixels->pixels)[y * pixels->pitch + x * 3] < 100) continue;
                // Right and bottom are exclusive: a single bright pixel at x = 5 gives left 5 and
                // right 6, so a width of 1.
                left = std::min(left, x), right = std::max(right, x + 1);
                top = std::min(top, y), bottom = std::max(bottom, y + 1);
            }
        // Rows of the picture count from the top, but the result counts from the bottom: with 960
        // rows and a bottom of 500, y is 460.
        const Rect ink{float(left), float(pixels->h - bottom), float(right - left), float(bottom - top)};
        SDL_FreeSurface(pixels);
        return ink;
    }
};

// Measures in the default style, so the result is a fitting box width only for texts that keep the
// default font size.
float widthOf(const char* text) {
    return Text(text).size().width;
}

TEST_F(TextTest, TextsHaveTheirNewSizeAtOnce) {
    Text text;
    EXPECT_EQ(text.size().width, 0);
    // Even an empty text is one line high, and this height is the unit for the expectations below.
    const float line = text.size().height;
    EXPECT_GT(line, 20);
    text.setText("元宝");
    const float two = text.size().width;
    text.setText("元宝元宝");
    EXPECT_NEAR(text.size().width, 2 * two, 1);
    text.setText("元宝\n元宝\n");
    // The line break at the end opens a third, empty line, hence three line heights and two gaps.
    EXPECT_NEAR(text.size().height, 3 * line + 2 * text.style().lineGap, 0.1);
    // The widest line is 元宝 again, so a width of twice `two` means that 44 is about double the
    // default font size. Another default would need another number here.
    text.setStyle({.fontSize = 44});
    EXPECT_NEAR(text.size().width, 2 * two, 2);
}

TEST_F(TextTest, HugeFontSizesAreLimited) {
    const Text text(
        "元宝", {.fontSize = 1e9, .outlineWidth = 1e6, .boxWidth = 100, .wrapsLines = false, .fit = TextFit::Shrink});
    EXPECT_LT(text.size().height, 10'000);
}

TEST_F(TextTest, LinesBreakWhereReadersExpectIt) {
    struct Case {
        const char *text, *room, *shown;  // The box is as wide as the text `room`.
    };
    // Take 一二三。四五 in a box for three characters: the full stop would begin the second line, so 三
    // moves down with it. Then 三。四 fills that line and 五 is left for a third. A space at a break
    // stays at the end of its line, and an invalid byte is drawn as U+FFFD.
    for (const Case& one : {
             Case{"一二三四五六七", "一二三", "一二三\n四五六\n七"},
             Case{"一二三", "", "一二三"},                            // Without a width, lines do not break.
             Case{"一二三。四五", "一二三", "一二\n三。四\n五"},      // No line begins with a full stop.
             Case{"一二（三四）五", "一二（", "一二\n（三\n四）五"},  // No line ends with an opening bracket.
             Case{"去 hello world 吧", "去 hello w", "去 hello \nworld 吧"},
             Case{"abcdefghijkl", "abcdef", "abcdef\nghijkl"},  // This word is longer than a line.
             Case{"生命+120 攻击+35", "生命+120", "生命+120 \n攻击+35"},
             Case{"今天需要12:30开", "今天需要12:", "今天需要\n12:30开"},  // Numbers are never broken.
             Case{"六块残片终于到了这雪山上。", "六块残片终于到了这雪山", "六块残片终于到了这\n雪山上。"},
             Case{"六块残片终于到了1234山。", "六块残片终于到了1234", "六块残片终于到了\n1234山。"},
             Case{"六块残片终于到了\n山。", "六块残片终于到了", "六块残片终于到了\n山。"},
             Case{"一\n\n二\r\n三", "一二", "一\n\n二\n三"},
             Case{"一二", "丨", "一\n二"},  // The box is narrower than one character.
             Case{"一\xff二", "一二三", "一\uFFFD二"},
         }) {
        const Text text(one.text, {.boxWidth = widthOf(one.room)});
        EXPECT_EQ(text.textAsDrawn(), one.shown) << "in a box as wide as " << one.room;
        // These boxes have no height, so more lines are added and nothing is cut.
        EXPECT_FALSE(text.isTruncated());
    }
}

TEST_F(TextTest, TextsThatAreTooLongAreCutWrappedOrShrunk) {
    const float line = Text("一").size().height, width = widthOf("一二三四");
    struct Case {
        TextStyle style;
        const char* shown;
        bool cut;
    };
    // The box holds four characters of normal size in a line. When a text is cut, the ellipsis
    // takes one of these places: 一二三… in one line, seven characters and the ellipsis in two. The 4
    // and 8 added to the heights leave room for the gaps between lines.
    for (const Case& one : {
             Case{{.boxWidth = width, .wrapsLines = false}, "一二三…", true},
             Case{{.boxWidth = width, .wrapsLines = false, .fit = TextFit::Overflow}, "一二三四五六七八九", false},
             Case{{.boxWidth = width, .wrapsLines = false, .fit = TextFit::Shrink},
                  "一二三四五…",
                  true},  // The text has its smallest size.
             Case{{.boxWidth = widthOf("一二三四五六七八"), .wrapsLines = false, .fit = TextFit::Shrink},
                  "一二三四五六七八九",
                  false},
             Case{{.boxWidth = width, .boxHeight = line}, "一二三…", true},
             Case{{.boxWidth = width, .boxHeight = 2 * line + 4}, "一二三四\n五六七…", true},
             Case{{.boxWidth = width, .boxHeight = 3 * line + 8}, "一二三四\n五六七八\n九", false},
             Case{
                 {.boxWidth = width, .boxHeight = 2 * line + 4, .fit = TextFit::Shrink}, "一二三四五\n六七八九", false},
             Case{{.boxWidth = width, .boxHeight = 2 * line + 4, .wrapsLines = false, .fit = TextFit::Shrink},
                  "一二三四五\n六七八九",
                  false},
             Case{{.boxWidth = widthOf("一二三四五六七八"),
             .boxHeight = 2 * line + 4,
             .wrapsLines = false,
             .fit = TextFit::Shrink},
                  "一二三四五六七八九",  // Texts are made smaller before they are broken.
                  false},
         }) {
        Text text("一二三四五六七八九", one.style);
        EXPECT_EQ(text.textAsDrawn(), one.shown);
        EXPECT_EQ(text.isTruncated(), one.cut);
        EXPECT_EQ(text.displayedText(), "一二三四五六七八九");  // This is the whole text, so that searches find it.
        // With a box, the width is that of the box, even where the text overflows it or is
        // shorter.
        EXPECT_EQ(text.size().width, one.style.boxWidth);
        // A new text is laid out from the start: no ellipsis, break or cut of the long one may
        // remain.
        text.setText("一二");
        EXPECT_EQ(text.textAsDrawn(), "一二");
    }
    // Unlike the long word of letters above, these seven digits stay together although the box has
    // room for only five.
    EXPECT_EQ(Text("9743483", {.boxWidth = widthOf("97434")}).textAsDrawn(), "9743483") << "a number is never broken";
}

TEST_F(TextTest, TextsAreDrawnWithinTheirBoundsAtEveryScale) {
    Scene& scene = game.show<Scene>();
    // The scene owns the text from here on, so the reference is valid only as long as the scene
    // is.
    auto& text =
        scene.addChild(std::make_unique<Text>("国家gjÅ", TextStyle{.fontSize = 40, .outlineColor = rgb(0xff0000)}),
                       {.offset = Point{320, 480}});
    for (const int width : {320, 640, 1000}) {
        SCOPED_TRACE(width);
        app().resizeWindow(width, width * 3 / 2);
        const Rect ink = inked();
        // Bounds are in units of a screen 640 wide. In a window of 320, k is 0.5, and a box at x =
        // 200 begins at pixel 100.
        const float k = float(width) / 640;
        const Rect box = text.unrotatedBoundsInParent();
        // The tolerance has a part that grows with the scale and a fixed part for whole pixels: 3
        // pixels at k = 0.5, and 5 at k = 1.
        EXPECT_NEAR(ink.x, box.x * k, 4 * k + 1);
        EXPECT_NEAR(ink.width, box.width * k, 8 * k + 2);
        // Vertically the ink may be smaller than the box, but may leave it by no more than two
        // pixels.
        EXPECT_GE(ink.y, box.y * k - 2);
        EXPECT_LE(ink.y + ink.height, (box.y + box.height) * k + 2);
        // This also fails for an empty picture, whose ink has a negative height.
        EXPECT_GT(ink.height, 30 * k);
    }
}

}  // namespace
