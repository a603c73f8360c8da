// Tests files that are damaged or malicious: an update may bring them.
#include <gtest/gtest.h>

#include "engine/Files.h"
#include "engine/ImageFile.h"
#include "engine/Layout.h"
#include "engine/LayoutFiles.h"
#include "engine/Log.h"
#include "engine/SoundSynthesis.h"
#include "engine/Svg.h"
#include "engine/TemplateFiller.h"
#include "engine/Xml.h"
#include "tests/TemporaryFolder.h"
#include "ui/Ui.h"

namespace {

std::string repeated(int times, const std::string& text) {
    std::string all;
    for (int i = 0; i < times; ++i) all += text;
    return all;
}

// Writes the opening tags first and then as many closing tags, so levels is the depth and not a
// count of siblings: nested(2, "g") gives <g><g></g></g>.
std::string nested(int levels, const std::string& tag) {
    return repeated(levels, "<" + tag + ">") + repeated(levels, "</" + tag + ">");
}

// Used as a nesting depth or repeat count. A reader that recursed once per level without a limit
// would be likely to run out of stack at this depth.
constexpr int endless = 200'000;

class DamagedFilesTest : public testing::Test {
protected:
    // Must stay above run: members are initialised in the order of their declaration, and the
    // context is launched with this folder.
    const TemporaryFolder folder;
    const Context run{LaunchOptions{.dataFolder = folder, .isOffscreen = true}};
};

}  // namespace

TEST_F(DamagedFilesTest, PicturesThatEndTooEarlyHaveNoSize) {
    for (const char* name : {"small.jpg", "small.png"}) {
        const std::string whole = Files::readFileAt("fuzz/seeds/Image/" + std::string(name)).value();
        // The whole file is read first, so an empty size further down can only come from the
        // missing bytes.
        EXPECT_EQ(readImageSize(folder.put(name, whole)), (Size{8, 8})) << name;
        for (std::size_t length = 0; length < 16; ++length)
            EXPECT_EQ(readImageSize(folder.put(name, whole.substr(0, length))), Size{}) << name << " " << length;
    }
}

TEST_F(DamagedFilesTest, TooDeeplyNestedXmlIsRefused) {
    pugi::xml_document document;
    // Two branches of 20 levels side by side are accepted, so the limit applies to the depth and
    // not to the number of tags. The next document hides its deep branch behind a shallow one.
    EXPECT_FALSE(parseXml("<a>" + nested(20, "g") + nested(20, "g") + "</a>", document));
    const auto error = parseXml("<a>" + nested(20, "g") + nested(endless, "g") + "</a>", document);
    ASSERT_TRUE(error);
    EXPECT_EQ(error->reason, "nested too deeply");

    Canvas canvas(9, 9);
    // Drawing reports the excessive depth by an exception, whereas asking for the size only yields
    // an empty Size.
    EXPECT_THROW(drawSvg(canvas, nested(endless, "g"), {9, 9}), std::runtime_error);
    EXPECT_EQ(readImageSize(folder.put("a.svg", nested(endless, "svg"))), Size{});
}

TEST_F(DamagedFilesTest, DrawingsWhoseNumbersEndInASignAreDrawn) {
    const auto draw = [](const std::string& shape) {
        Canvas canvas(9, 9);
        drawSvg(canvas, "<svg>" + shape + "</svg>", {9, 9});
    };
    // In each shape a number, or the place where one is due, ends in a bare sign. The test asks
    // only that no exception escapes, not what gets painted.
    for (const char* shape : {R"(<path fill="white" d="M1 1H9V9L3 +"/>)", R"(<polygon fill="white" points="1 1 9 +"/>)",
                              R"(<g transform="scale(1+"><rect width="9" height="9" fill="white"/></g>)"})
        EXPECT_NO_THROW(draw(shape)) << shape;
}

TEST_F(DamagedFilesTest, TooDeeplyNestedTemplatesAreRefused) {
    const auto filled = [](const std::string& text) { return TemplateFiller({}, {}, {}).fill(text); };
    EXPECT_EQ(filled("{{" + repeated(30, "(") + "7" + repeated(30, ")") + "}}"), "7");
    // The first three texts nest brackets, minus signs and blocks. The last is not deep at all,
    // but its loop would run 1e34 times.
    for (const std::string& text :
         {"{{" + repeated(endless, "(") + "7" + repeated(endless, ")") + "}}", "{{" + repeated(endless, "-") + "7}}",
          repeated(endless, "{{if 1}}") + repeated(endless, "{{end}}"), std::string("{{each i 1e34}}{{end}}")})
        EXPECT_THROW(filled(text), std::runtime_error) << text.substr(0, 20);
}

TEST_F(DamagedFilesTest, DamagedLayoutsShowTheirNameInstead) {
    const auto utf16 = [](const std::string& text) {
        // The text starts with the byte order mark of little-endian UTF-16. A zero byte after each
        // letter is enough because the texts passed in are plain ASCII.
        std::string wide = "\xFF\xFE";
        for (const char letter : text) wide += {letter, '\0'};
        return wide;
    };
    const auto include = [](int number) { return fmt::format("<include file=\"part{}\"/>", number); };
    // Part 0 includes part 1 twice and so on, so 40 tiny files would unfold to 2^40 includes of
    // part 40, which is not written.
    for (int i = 0; i < 40; ++i)  // Each part is twice as large as the next.
        folder.put(fmt::format("layouts/part{}.xml", i), "<row>" + include(i + 1) + include(i + 1) + "</row>");
    const struct {
        const char* name;
        std::string text;
    } cases[] = {
        {"deep", nested(endless, "row")}, {"wide", utf16("<row>\n\n\n<fill/></row>")}, {"doubled", include(0)}};
    for (const auto& [name, text] : cases) {
        folder.put(fmt::format("layouts/{}.xml", name), text);
        Ui ui;
        EXPECT_TRUE(loadLayout(name, ui)) << name;
        EXPECT_FALSE(theLog().recentLines().empty()) << name;
    }
}

TEST_F(DamagedFilesTest, InvalidNotesAreSilent) {
    const auto lengthOf = [](const std::string& sound) { return synthesizeWav(Json::parse(sound)).size(); };
    // The length of a lone rest is the yardstick: a note that is not understood must add no bytes
    // to it.
    const std::size_t silence = lengthOf(R"({"notes": "-"})");
    // A9 is refused while B#8 further down sounds, so octaves end at 8. The doubled backslash
    // leaves the escape to the JSON parser, which turns it into a letter outside ASCII.
    for (const char* note : {"A!", "A ", "A#", "A##4", "A44", "H4", "A", "#4", "A-1", "A9", "A\\u00ff"})
        for (const char* instrument : {"pluck", "flute"})
            EXPECT_EQ(lengthOf(fmt::format(R"({{"instrument": "{}", "notes": "{}"}})", instrument, note)), silence)
                << note;
    EXPECT_GT(lengthOf(R"({"notes": "A0 B#8"})"), silence);
    // Has no expectation on purpose of its values: 1e999 is beyond the range of a double, and the
    // call merely has to return without throwing.
    lengthOf(R"({"notes": "A4:1e999 A4:-1e30", "volume": "1e999", "seconds": "1e999", "room": "1e999"})");
    lengthOf(R"({"notes": ")" + repeated(endless, "A4:0+") + "\"}");  // This must come to an end.
}
