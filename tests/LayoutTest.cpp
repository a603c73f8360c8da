/*
 * Tests how XML layouts become trees of nodes. A test writes its layout into a temporary folder,
 * loads it through the fixture, and then finds the nodes by name in ui to check sizes, positions,
 * colours or logged mistakes. Many expected numbers follow from the sizes, gaps and padding in the
 * XML above them. The returned root owns the nodes, so a test must hold it for as long as it looks
 * at them. The last test loads the program's own layouts instead.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "TemporaryFolder.h"
#include "engine/Context.h"
#include "engine/Control.h"
#include "engine/Files.h"
#include "engine/Layout.h"
#include "engine/Log.h"
#include "engine/PageView.h"
#include "engine/Palette.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "engine/ScrollView.h"
#include "engine/TaskScheduler.h"
#include "engine/Text.h"
#include "ui/Ui.h"

// GoogleTest finds this function through the namespace of Rect, so it must stand outside the
// unnamed namespace below. With it, a failed check prints four plain numbers.
static void PrintTo(const Rect& r, std::ostream* out) {
    *out << fmt::format("{:g} {:g} {:g} {:g}", r.x, r.y, r.width, r.height);
}

namespace {

// The skins are those of the program. Each test writes its own layouts.
class LayoutTest : public testing::Test {
protected:
    // Writes the same file on each call and fills ui with the names of the new layout. A side of
    // size that is 0 leaves that side as the file gives it.
    std::unique_ptr<Node> load(const std::string& xml, Size size = {}) {
        const std::string path = folder.put("layouts/test.xml", xml);
        // The times are set by hand to 1, 2, 3 seconds after the clock's epoch, since two quick
        // writes could otherwise get the same time.
        std::filesystem::last_write_time(path, std::filesystem::file_time_type(std::chrono::seconds(++written)));
        return loadLayout("test", ui, {.sizeOverride = size});
    }
    // Returns where the node is on the screen, whose lower left corner is that of the layout.
    Rect place(std::string_view name) {
        const Node& node = ui[name];
        const ScenePoint corner = node.toScene({});
        // Rounds the corner but not the size, so checks that add a measured width need a
        // tolerance.
        return {std::round(corner.x), std::round(corner.y), node.size().width, node.size().height};
    }

    // Members are made in this order and destroyed in reverse: run needs the path of folder, and
    // the folder must outlast it.
    const TemporaryFolder folder;
    const Context run{LaunchOptions{.dataFolder = folder, .isOffscreen = true}};
    NamedNodes ui;
    int written = 0;  // Each file must be newer than the one before, however fast the test runs.
};

// In the first case 40 + 10 + 50 = 100 points are centred in 300, so "a" starts at 100 and "b" at
// 150; the heights are centred one by one, (200 - 20) / 2 = 90. In the case with minWidth, 240
// points are left to share. A fifth of them is 48, too little for "d", which gets its 80, and the
// other 160 are split 1 to 3 into 40 and 120.
TEST_F(LayoutTest, ContainersPlaceTheirElements) {
    struct Case {
        const char *why, *xml;
        // Names only the elements that the case is about; others in its layout are not checked.
        std::vector<std::pair<const char*, Rect>> places;
    };
    // Each layout is 300 × 200. <fill> is the simplest element.
    const Case cases[] = {
        {"elements are centred, with a gap between them",
         R"(<row gap="10"><fill name="a" width="40" height="20"/><fill name="b" width="50" height="30"/></row>)",
         {{"a", {100, 90, 40, 20}}, {"b", {150, 85, 50, 30}}}},
        {"elements are aligned as the row's align says",
         R"(<row gap="0" align="right top" padding="1 2 3 4"><fill name="a" width="40" height="20"/></row>)",
         {{"a", {257, 178, 40, 20}}}},
        {"a column goes downwards",
         R"(<column gap="10" align="left top"><fill name="a" width="40" height="20"/><fill name="b" width="9" height="9"/></column>)",
         {{"a", {0, 180, 40, 20}}, {"b", {0, 161, 9, 9}}}},
        {"growing elements share the rest by weight, but keep their minWidth",
         R"(<row gap="0"><fill name="a" width="60"/><fill name="b" grow="1"/><fill name="c" grow="3"/><fill name="d" grow="1" minWidth="80"/></row>)",
         {{"b", {60, 0, 40, 200}}, {"c", {100, 0, 120, 200}}, {"d", {220, 0, 80, 200}}}},
        {"a space inside a group makes the group grow",
         R"(<row gap="0"><fill name="a" width="50" height="9"/><column><row gap="0"><fill name="b" width="10" height="9"/><space/><fill name="c" width="10" height="9"/></row></column></row>)",
         {{"b", {50, 96, 10, 9}}, {"c", {290, 96, 10, 9}}}},
        {"spread elements touch both ends",
         R"(<row align="spread" padding="10 0"><fill name="a" width="20" height="20"/><fill name="b" width="20" height="20"/><fill name="c" width="20" height="20"/></row>)",
         {{"a", {10, 90, 20, 20}}, {"b", {140, 90, 20, 20}}, {"c", {270, 90, 20, 20}}}},
        {"sizes may be percentages less some points",
         R"(<stack><fill name="a" width="50%" height="100%-20"/></stack>)",
         {{"a", {75, 10, 150, 180}}}},
        {"placed elements take no space from the others",
         R"(<row gap="0" align="left"><fill name="a" width="20" height="20" at="100%-5 50%" anchor="1 0"/><fill name="b" width="20" height="20"/></row>)",
         {{"a", {275, 100, 20, 20}}, {"b", {0, 90, 20, 20}}}},
        {"positions in <free> count from the lower left corner",
         R"(<free><fill name="a" width="20" height="10" x="30" y="40"/><fill name="b" width="10" height="10" y="100%" anchor="0.5 1"/></free>)",
         {{"a", {20, 35, 20, 10}}, {"b", {145, 190, 10, 10}}}},
        {"a row that wraps goes on in the next line",
         R"(<row gap="10" wrap="yes" align="left top"><fill name="a" width="140" height="30"/><fill name="b" width="140" height="40"/><fill name="c" width="140" height="20"/></row>)",
         {{"a", {0, 165, 140, 30}}, {"b", {150, 160, 140, 40}}, {"c", {0, 130, 140, 20}}}},
    };
    // Some more of the expected numbers: the padding "1 2 3 4" puts "a" 3 points from the right
    // and 2 from the top, at 300 - 40 - 3 = 257 and 200 - 20 - 2 = 178. In the row that wraps, the
    // first line is as high as its highest element, 40, so "a" is centred in it at 165 and "c"
    // follows below a gap at 200 - 40 - 10 - 20 = 130.
    for (const Case& c : cases) {
        const auto root = load(c.xml, {300, 200});
        for (const auto& [name, rect] : c.places) EXPECT_EQ(place(name), rect) << c.why << ": " << name;
    }
}

TEST_F(LayoutTest, UnnamedGroupsCreateNoNodes) {
    // The unnamed column and row only arrange their elements, so "a" ends up directly in the
    // panel. A named group must stay a node, because code can ask for it.
    const auto root = load(R"(<panel width="300" height="200">
        <column><row><button name="a" text="a"/></row><row name="group"><button name="b" text="b"/></row></column></panel>)");
    EXPECT_EQ(ui["a"].parent(), root.get());
    EXPECT_EQ(ui["b"].parent(), &ui["group"]);
}

TEST_F(LayoutTest, SizeOverrideReplacesTheSizeInTheFile) {
    // The 0 keeps the height of 50 from the file, while the width of 100 becomes 300.
    const auto root = load(R"(<row width="100" height="50"><fill name="all"/></row>)", {300, 0});
    EXPECT_EQ(place("all"), (Rect{0, 0, 300, 50}));
}

TEST_F(LayoutTest, TextsSetLaterStayWithinTheirSpace) {
    const auto root = load(R"(<row width="400" height="100" gap="10">
        <column grow="1" align="left"><text name="name" wrap="no"/><text name="note"/></column>
        <button name="button" width="100"/></row>)");
    ui.setText("name", std::string(60, 'm'));
    ui.setText("note", "喂给侠客，获得大量经验。喂给侠客，获得大量经验。");
    // The button and the gap take 110 of the 400 points, which leaves 290 for the texts. The text
    // with wrap="no" is cut off there, and the other one goes on in a second line.
    for (const char* name : {"name", "note"}) {
        EXPECT_GE(place(name).x, 0) << name;
        EXPECT_LE(place(name).x + place(name).width, 290) << name;
    }
    EXPECT_TRUE(ui.get<Text>("name").isTruncated());
    EXPECT_EQ(ui.get<Text>("note").lineCount(), 2);

    const auto bar =
        load(R"(<row width="400" gap="10"><text text="金"/><text name="first"/><space/><text name="last"/></row>)");
    // Taken while the text is still empty. A text set later must grow away from its fixed edge:
    // "first" to the right, and "last", which stands behind the space, to the left.
    const float start = place("first").x;
    ui.setText("first", "12345");
    ui.setText("last", "12345");
    EXPECT_EQ(place("first").x, start);
    EXPECT_NEAR(place("last").x + place("last").width, 400, 1);
}

TEST_F(LayoutTest, RowsWithFollowRearrangeWhenTheirContentChanges) {
    // With the text empty, 20 + 10 + 20 = 50 points are centred in 400, so "a" starts at 175 and
    // "b" at 205. A text adds its width and one more gap, which makes 60 + width.
    const auto root = load(R"(<row width="400" height="40" gap="10" follow="yes">
        <fill name="a" width="20" height="20"/><text name="words"/><fill name="b" width="20" height="20"/></row>)");
    EXPECT_EQ(place("a").x, 175) << "an empty text takes no room, and no gap";
    EXPECT_EQ(place("b").x, 205);
    ui.setText("words", "五十");
    const float width = ui["words"].size().width;
    EXPECT_NEAR(place("a").x, 200 - (60 + width) / 2, 1);
    EXPECT_NEAR(place("b").x, 200 + (60 + width) / 2 - 20, 1);
    ui.setVisible("a", false);
    EXPECT_NEAR(place("words").x, 200 - (30 + width) / 2, 1);
    // A destroyed element must count like a hidden one. Only "b" is left then, at (400 - 20) / 2 =
    // 190.
    ui["a"].destroy();
    ui.setText("words", "");
    EXPECT_EQ(place("b").x, 190);
}

TEST_F(LayoutTest, ColumnsWithFollowResizeWithTheirContent) {
    const auto root = load(R"(<column width="400" gap="10" padding="20" follow="yes">
        <fill name="close" width="20" height="20" at="100%-10 100%-10"/>
        <row gap="0" align="left"><column name="words" gap="0" padding="5"><text name="text"/></column></row>
        <row name="more"><fill width="20" height="50"/></row>
        <fill name="last" width="20" height="30"/></column>)");
    // The sum goes from top to bottom: padding, the empty box with its own padding of 5 + 5, gap,
    // "more", gap, "last", padding. "close" has a place of its own and adds nothing.
    EXPECT_EQ(root->size().height, 20 + 10 + 10 + 50 + 10 + 30 + 20);
    ui.setText("text", "短");
    const float line = ui["text"].size().height, width = ui["text"].size().width;
    EXPECT_EQ(ui["words"].size(), (Size{width + 10, line + 10})) << "the box is as large as its text";
    ui.setText("text",
               std::string(60, 'm') + std::string(60, ' ') + "长长长长长长长长长长长长长长长长长长长长长长长长长");
    // 400 less the padding of 20 on both sides.
    EXPECT_EQ(ui["words"].size().width, 360) << "the box is no wider than the column allows";
    EXPECT_GT(ui["text"].size().height, line);
    ui.setText("text", "短");
    // Hiding the row takes away its 50 points and one gap as well.
    ui.setVisible("more", false);
    EXPECT_EQ(root->size(), (Size{400, 20 + line + 10 + 10 + 30 + 20}));
    ui.setText("text", "");
    EXPECT_EQ(root->size().height, 20 + 10 + 10 + 30 + 20) << "an empty text takes no room, however wide its box is";
    ui.setText("text", "短");
    // position() is the centre of the node here, hence 390 for 100%-10, and below it 20 of padding
    // plus half of the height 30.
    EXPECT_EQ(ui["close"].position(), (Point{390, root->size().height - 10})) << "placed elements stay in their corner";
    EXPECT_EQ(ui["last"].position().y, 20 + 15);
}

TEST_F(LayoutTest, ShorterTextsReleaseSpaceForOtherTexts) {
    const auto root = load(R"(<row width="200" gap="10" follow="yes">
        <text name="guild" size="20" wrap="no"/><text name="grade" size="20" wrap="no"/></row>)");
    ui.setText("grade", "大量积分");
    // The width that the short text takes when it has room enough. The other text must get along
    // with what remains of 200 less the gap.
    const float whole = place("grade").width;
    ui.setText("guild", "天下第一大帮派");
    EXPECT_NEAR(place("guild").width, 190 - whole, 1);
    EXPECT_NEAR(place("grade").width, whole, 1) << "the longest text makes room for the others";
    EXPECT_FALSE(ui.get<Text>("guild").isTruncated()) << "the longest text is scaled down, not cut off";
    ui.setText("guild", "小帮派");
    // Both texts fit now, so the row is centred again and the space on the right equals that on
    // the left.
    EXPECT_NEAR(place("grade").x + place("grade").width, 200 - place("guild").x, 1);
}

TEST_F(LayoutTest, HiddenElementsFreeTheirSpaceForGrowingOnes) {
    const auto root = load(R"(<column width="200" height="300" gap="10" follow="yes">
        <list name="list" grow="1"/><row name="bar" height="50" width="fill"/></column>)");
    // 300 less the bar's 50 and the gap of 10. When the bar is hidden, the gap goes with it and
    // the list gets the full 300.
    EXPECT_EQ(ui["list"].size(), (Size{200, 240}));
    ui.setVisible("bar", false);
    EXPECT_EQ(place("list"), (Rect{0, 0, 200, 300}));
    ui.setVisible("bar", true);
    EXPECT_EQ(place("list"), (Rect{0, 60, 200, 240}));
}

TEST_F(LayoutTest, ScrollViewsAndPagesContainTheirChildren) {
    const auto root = load(R"(<column width="200" height="100" gap="0">
        <scroll name="scroll" height="60" gap="10"><fill name="a" height="50"/><fill name="b" height="50"/></scroll>
        <pages name="pages"><row><fill name="c" width="20" height="20"/></row><row name="second"/></pages></column>)");
    // 50 + 10 + 50 = 110 is more than the 60 points of the view, so there is something to scroll.
    // The content starts at the top, which puts "a" at 100 - 50 = 50.
    EXPECT_EQ(ui.get<ScrollView>("scroll").content().size(), (Size{200, 110}));
    EXPECT_EQ(place("a"), (Rect{0, 50, 200, 50}));
    // Each direct child of <pages> is one page. The pages get the 40 points that the scroll view
    // leaves, so "c" is centred at (40 - 20) / 2 = 10.
    EXPECT_EQ(ui.get<PageView>("pages").pageCount(), 2);
    EXPECT_EQ(place("c"), (Rect{90, 10, 20, 20}));
    EXPECT_EQ(ui["second"].size(), (Size{200, 40}));
}

TEST_F(LayoutTest, TextColoursAdaptToTheirBackground) {
    const auto root = load(R"(<column><text name="a" color="gold"/><panel><text name="b" color="gold"/>
        <row ground="dark"><text name="c" color="gold"/><text name="d" color="#01020304"/></row></panel></column>)");
    // Works out the colour from the present background each time it is called, so it also shows
    // the effect of a move to another parent.
    const auto ink = [&](const char* name) {
        const Text& text = ui.get<Text>(name);
        return text.style().color.on(text.adaptiveColorBackground());
    };
    EXPECT_EQ(ink("a"), paletteColor("gold").onDark);
    EXPECT_EQ(ink("b"), paletteColor("gold").onPaper);
    EXPECT_EQ(ink("c"), paletteColor("gold").onDark);
    EXPECT_EQ(ink("d"), (Color{1, 2, 3, 4}));
    // If both shades were equal, the checks above would prove nothing.
    EXPECT_NE(paletteColor("gold").onDark, paletteColor("gold").onPaper);

    // Colours set by code must adapt in the same way as those from the file.
    for (const char* name : {"b", "c"}) ui.setText(name, "written by the code", paletteColor("good"));
    EXPECT_EQ(ink("b"), paletteColor("good").onPaper);
    EXPECT_EQ(ink("c"), paletteColor("good").onDark);
    ui.get<Text>("a").moveToParentInPlace(*ui["b"].parent());
    EXPECT_EQ(ink("a"), paletteColor("gold").onPaper) << "the text now stands on the panel";
}

TEST_F(LayoutTest, UnknownNodeNamesAreLoggedOnceAndHarmless) {
    auto root = load(R"(<row><text name="label"/><button name="button"/></row>)");
    // An unknown name gives a button without a parent instead of a null pointer, and the same one
    // at each call, so callers need no check of their own.
    Button& missing = ui.get<Button>("nothing");
    missing.setTapHandler([] {});
    ui.setEnabled("nothing", false);
    EXPECT_EQ(&ui.get<Button>("nothing"), &missing);
    EXPECT_EQ(missing.parent(), nullptr);
    EXPECT_TRUE(theLog().recentLinesContain("test: there is no node \"nothing\""));

    // The node exists but is a text, which has no share to set. That is a different mistake and is
    // logged with other words.
    ui.setShare("label", 0.5f);
    EXPECT_TRUE(theLog().recentLinesContain("test: node \"label\" has another type"));

    const auto lines = theLog().recentLines().size();
    ui.setText("nothing", "x");
    EXPECT_EQ(theLog().recentLines().size(), lines) << "an unknown name is logged once";

    // A destroyed node must vanish from ui as well. The calls after it, and the one after the
    // whole tree is deleted, must not reach a node that no longer exists.
    ui["button"].destroy();
    EXPECT_FALSE(ui.has("button"));
    ui.setText("button", "x", rgb(0xff0000));
    root.reset();
    ui.setText("label", "x");
}

TEST_F(LayoutTest, ForEachSkipsMissingNumbers) {
    const auto root = load(R"(<row><fill name="star1"/><fill name="star3"/><fill name="star9"/></row>)");
    std::vector<int> seen;
    // The numbers 2, 4 and 5 are absent and must not end the loop early, and 9 lies outside the
    // range.
    ui.forEach("star", 1, 5, [&](Node& star, int number) {
        EXPECT_EQ(star.name(), "star" + std::to_string(number));
        seen.push_back(number);
    });
    EXPECT_EQ(seen, (std::vector{1, 3}));
}

TEST_F(LayoutTest, LayoutMistakesAreLoggedAndTheRestLoads) {
    struct Case {
        const char *xml, *told;
    };
    const Case cases[] = {
        {"<row>\n <text colour=\"red\"/><text name=\"rest\"/></row>",
         "layouts/test.xml:2: <text> has the unknown attribute \"colour\""},
        {"<row><tetx/><text name=\"rest\"/></row>", "test.xml:1: <tetx> is not a known element"},
        {"<row><text size=\"big\"/><text name=\"rest\"/></row>", "has an invalid number: size=\"big\""},
        {"<row><text fit=\"x\"/><text name=\"rest\"/></row>", "fit=\"x\"; valid values are dots, shrink, run"},
        {"<row><text color=\"sky\"/><text name=\"rest\"/></row>", "unknown colour sky"},
        {"<row align=\"centre\"><text name=\"rest\"/></row>", "has an unknown alignment \"centre\""},
        {"<panel skin=\"silk\"><text name=\"rest\"/></panel>", "<panel> has an unknown skin silk"},
        {"<row><text name=\"rest\"/><text name=\"rest\"/></row>", "a name that another element has: rest"},
        {"<row width=\"9\" width=\"90\"><text name=\"rest\"/></row>", "has two attributes \"width\""},
        {"<row>words<text name=\"rest\"/></row>", "text between its tags"},
        {"<row><include file=\"gone\"/><text name=\"rest\"/></row>", "there is no layout layouts/gone.xml"},
        {"<row><include file=\"test\"/><text name=\"rest\"/></row>", "includes test, which is being included already"},
        {"<column height=\"40\"><text name=\"rest\"/><fill width=\"20\" height=\"60\"/></column>",
         "is 40 points high and"},
        {"<row><text name=\"rest\"/><motion name=\"m\"><fade node=\"gone\"/></motion></row>",
         "names an unknown node: gone"},
    };
    for (const Case& c : cases) {
        // The message must not be in the log yet, or an older line could satisfy the check after
        // loading.
        EXPECT_FALSE(theLog().recentLinesContain(c.told));
        const auto root = load(c.xml);
        // "rest" stands beside the mistake in each case. One mistake must cost no more than its
        // own element or attribute, and even a layout that includes itself must finish loading.
        EXPECT_TRUE(ui.has("rest")) << c.xml;
        EXPECT_TRUE(theLog().recentLinesContain(c.told)) << c.told;
    }
}

TEST_F(LayoutTest, MissingAndBrokenLayoutsShowTheirName) {
    const auto words = [](const Node& root) { return root.children().at(0)->displayedText(); };
    // The node shows the name as it was asked for, while the log names the .xml file that was
    // looked for.
    EXPECT_EQ(words(*loadLayout("shop/gone.ccbi", ui, {.sizeOverride = {100, 50}})), "shop/gone.ccbi");
    EXPECT_TRUE(theLog().recentLinesContain("there is no layout layouts/shop/gone.xml"));
    EXPECT_EQ(words(*load("<row>\n<text></row>")), "test");
    EXPECT_TRUE(theLog().recentLinesContain("layouts/test.xml:2: "));
}

TEST_F(LayoutTest, UpdatedLayoutsReplaceOlderOnes) {
    const auto width = [&](const std::string& name) { return loadLayout(name, ui)->size().width; };
    folder.put("layouts/shop/row.xml", R"(<row width="1"/>)");
    // These are four spellings of one layout: the extension may be .ccbi, .xml or absent, and a
    // leading "ccbi/" is dropped.
    for (const char* name : {"shop/row", "shop/row.ccbi", "ccbi/shop/row.ccbi", "shop/row.xml"})
        EXPECT_EQ(width(name), 1) << name;

    folder.put("layouts/outer.xml", R"(<stack><include file="shop/row"/></stack>)");
    EXPECT_EQ(width("outer"), 1);
    // Layouts under updateres come before those in the plain folder. outer.xml itself does not
    // change, so a copy of it kept from the first load must not hide the new row.
    folder.put("updateres/layouts/shop/row.xml", R"(<row width="2"/>)");
    EXPECT_EQ(width("shop/row"), 2);
    EXPECT_EQ(width("outer"), 2) << "an updated layout also replaces the included one";
}

TEST_F(LayoutTest, IncludedNodesAndAnimationsGetThePrefix) {
    folder.put("layouts/hero.xml", R"(<row width="10" height="10"><fill name="icon"/>
        <motion name="show"><hide node="icon"/></motion></row>)");
    // The prefix goes before the names of nodes and motions, and before the names that a motion
    // refers to, so two copies of one layout do not clash. The width on the second include
    // replaces the 10 of the file.
    const auto root = load(R"(<row gap="0" width="60" height="10"><include file="hero" prefix="left_"/>
        <include file="hero" prefix="right_" name="right" width="50"/></row>)");
    EXPECT_EQ(place("left_icon"), (Rect{0, 0, 10, 10}));
    EXPECT_EQ(place("right_icon"), (Rect{10, 0, 50, 10}));
    EXPECT_EQ(ui["right_icon"].parent(), &ui["right"]);
    Scope scope;
    scope.runAction(*root, ui.animation("right_show"), {}, {.runsBelowOtherScenes = true});
    // No frame loop runs here, so the time must be moved on by hand before the motion has any
    // effect.
    taskScheduler().advanceTasks(1, 1);
    EXPECT_TRUE(ui["left_icon"].isVisible());
    EXPECT_FALSE(ui["right_icon"].isVisible());
}

TEST_F(LayoutTest, AnimationsReturnNodesToTheirPlace) {
    const auto root = load(R"(<row width="100" height="100"><fill name="thing" width="20" height="20" opacity="200"/>
        <motion name="come"><move node="thing" from="0 -50" seconds="1" ease="linear"/>
                            <fade node="thing" from="0" seconds="1" after="1" ease="linear"/></motion>
        <motion name="go"><move node="thing" to="30 0" seconds="1"/></motion></row>)");
    Scope scope;
    const auto play = [&](const char* motion, double seconds) {
        scope.runAction(*root, ui.animation(motion), {}, {.runsBelowOtherScenes = true});
        taskScheduler().advanceTasks(seconds, seconds);
    };
    Node& thing = ui["thing"];
    play("come", 0.5);
    // Half of the way from 50 below the resting place is left after 0.5 of 1 second: 50 - 25 = 25.
    EXPECT_EQ(thing.position(), (Point{50, 25}));
    EXPECT_EQ(thing.opacity255(), 0) << "the node is transparent until its fade begins";
    thing.setX(60);  // The code moves the node while the animation runs.
    play("go", 1);   // This ends the other animation early.
    // The first motion stops halfway, but its offset must not remain: y is back at 50, and x is
    // the 60 set by the code plus 30.
    EXPECT_EQ(thing.position(), (Point{90, 50}));
    play("come", 1.5);
    // The resting place is still the 60 set by the code, not the 90 where the other motion ended.
    // The fade began after 1 second and is half done, which gives 100 of the opacity 200.
    EXPECT_EQ(thing.position(), (Point{60, 50}));
    EXPECT_EQ(thing.opacity255(), 100);
    // The fade still has half a second to go, and must not touch the destroyed node.
    thing.destroy();
    taskScheduler().advanceTasks(1, 1);
}

TEST_F(LayoutTest, ButtonTitlesStayWithinTheirButtons) {
    const auto root = load(
        R"(<row><button name="wide" text="一二三四五六七八九十"/><button name="seal" skin="seal" label="背包"/></row>)");
    const Button& wide = ui.get<Button>("wide");
    EXPECT_GT(wide.size().width, 240);
    // Twice as long as the title that the button was made for, so it must be fitted into the
    // button.
    ui.setText("wide", "一二三四五六七八九十一二三四五六七八九十");
    const auto inside = [](const Node& button) {
        // Relies on the title or label being the last child of the button.
        const Rect box = button.children().back()->unrotatedBoundsInParent();
        return box.x >= 0 && box.y >= 0 && box.x + box.width <= button.size().width &&
               box.y + box.height <= button.size().height;
    };
    EXPECT_TRUE(inside(wide));
    EXPECT_TRUE(inside(ui["seal"])) << "the label lies within the button, so that taps on it count";
}

TEST_F(LayoutTest, PicturesWithAGivenSizeKeepIt) {
    const auto root = load(R"(<row><picture name="given" file="icon/frame_1" width="92" height="92"/>
        <picture name="own" file="icon/frame_1"/><picture name="half" file="icon/frame_1" width="46"/></row>)");
    EXPECT_EQ(ui["half"].size(), (Size{46, 46}));
    // Another picture is set on both. The one with a width and a height in the file keeps them,
    // while the other takes the size of its new picture.
    for (const char* name : {"given", "own"}) ui.setPicture(name, "badge");
    EXPECT_EQ(ui["given"].size(), (Size{92, 92}));
    EXPECT_NE(ui["own"].size(), (Size{92, 92}));
}

// The code sets these pictures later. They must be visible then, and grow away from the side that they are aligned to.
TEST_F(LayoutTest, PicturesSetLaterGetAVisibleSize) {
    const auto root = load(R"(<column width="400" align="left"><picture name="icon" width="92"/>
        <picture name="figure" height="60"/><picture name="stars"/></column>)");
    for (const char* name : {"icon", "figure", "stars"}) ui.setPicture(name, "icon/frame_1");
    // One given side is enough: the other follows from the proportions of the picture, which is
    // square. Without any side the picture's own size counts.
    EXPECT_EQ(ui["icon"].size(), (Size{92, 92}));
    EXPECT_EQ(ui["figure"].size(), (Size{60, 60}));
    EXPECT_GT(ui["stars"].size().width, 0);
    EXPECT_EQ(place("stars").x, 0);
}

TEST_F(LayoutTest, CustomElementsAndTextKeysWorkInLayouts) {
    elementFactories()["moons"] = [](const LayoutElement& e) {
        return std::make_unique<Node>(Size{e.number("count") * 30, 30});
    };
    // The lookup and the factories are shared by the whole program, so the old lookup is kept here
    // and put back at the end, and the factory is removed. The checks between are EXPECT and not
    // ASSERT, as a failed ASSERT would leave the test before that.
    const auto before =
        std::exchange(layoutTextLookup(), [](std::string_view key) { return "<" + std::string(key) + ">"; });
    const auto root =
        load(R"(<row gap="0" align="left" width="200"><moons count="3"/><text name="words" text="@ok"/></row>)");
    // Three moons of 30 points each stand before the text.
    EXPECT_EQ(place("words").x, 90);
    EXPECT_EQ(ui["words"].displayedText(), "<@ok>");
    layoutTextLookup() = before;
    elementFactories().erase("moons");
}

// Loads the layouts of the program itself. Each logged line is a mistake that a player would see.
TEST_F(LayoutTest, ShippedLayoutsLoadWithoutLoggedMistakes) {
    const std::filesystem::path layouts = run.options.assetsFolder + "/layouts";
    ASSERT_TRUE(std::filesystem::exists(layouts)) << "there is no assets folder; run the tests in the project's folder";
    // The lowest scene that the program supports leaves the least room for layouts that are too
    // high.
    scenes().setWindowSize(640, int(SceneManager::minSceneHeight));
    for (const auto& file : std::filesystem::recursive_directory_iterator(layouts)) {
        const std::string name = file.path().lexically_relative(layouts).string();
        if (file.path().extension() != ".xml" || name == "skins.xml") continue;
        // Counts the lines for each file anew, so that a mistake in one layout does not fail those
        // after it.
        const auto lines = theLog().recentLines().size();
        Ui names;  // This class knows the toolkit's elements.
        loadLayout(name, names);
        // The message is built only on failure, when the log has grown and back() has a line to
        // return.
        EXPECT_EQ(theLog().recentLines().size(), lines) << name << ": " << theLog().recentLines().back();
    }
}

}  // namespace
