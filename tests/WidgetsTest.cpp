/*
 * Checks widgets inside a running game, so each test creates a TestGame first. Where a screen is
 * needed, the test shows a Stand, places a label, list or picture on it and binds the behaviour to
 * be tested. It then changes shared state such as player() or serverClock(), or sends touches, and
 * reads back texts, positions and scales. game.seconds() and game.frames() let time pass, so their
 * numbers decide which moment of a countdown or an animation is checked.
 */
#include "data/Player.h"
#include "data/ServerClock.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/ListView.h"
#include "tests/UiStand.h"
#include "ui/Animations.h"
#include "ui/Badges.h"
#include "ui/CardNameLabel.h"
#include "ui/Countdown.h"
#include "ui/FeatureLock.h"
#include "ui/RowList.h"
#include "ui/Sections.h"
#include "ui/Stars.h"
#include "ui/Swipe.h"
#include "ui/Wallet.h"

TEST(Countdown, CountdownsFollowTheServerClockAndEndOnce) {
    TestGame game;
    Text& label = game.show<Stand>().label("rest");
    int ended = 0;
    // 3661 seconds are one hour, one minute and one second. The formatted time replaces #v1# in
    // the template.
    startCountdown(label, TimePoint(serverClock().now() + 3661), [&] { ++ended; }, {.textTemplate = "#v1# left"});
    EXPECT_EQ(label.text(), "01:01:01 left");
    game.seconds(1.5);
    EXPECT_EQ(label.text(), "01:01:00 left");

    auto& button = scenes().topScene()->makeChild<Button>("button/jade", "draw");
    // On a button the time is written into its title.
    startCountdown(button, TimePoint(serverClock().now() + 61), [] {}, {.timeFormat = DurationFormat::MinutesSeconds});
    EXPECT_EQ(button.title().text(), "01:01");

    Text& other = dynamic_cast<Stand&>(*scenes().topScene()).label("wait");
    startCountdown(other, TimePoint::in(60), [] {}, {.timeFormat = DurationFormat::MinutesSeconds});
    // About 3660 seconds were left for the first label. The jump takes away 3600 of them and the
    // wait one more, which leaves 59. The other countdown loses only the second that really
    // passed.
    serverClock().setServerTime(serverClock().now() + 3600);  // The server corrects the clock.
    game.seconds(1.1);
    EXPECT_EQ(label.text(), "00:00:59 left");
    EXPECT_EQ(other.text(), "00:59") << "a countdown that was set in seconds ignores the correction";

    // Covers the screen while its countdown runs out. The callback must wait until the screen is
    // on top again, since it may act on that screen.
    scenes().push(*scenes().topScene(), std::make_unique<Stand>());
    game.seconds(70);
    EXPECT_EQ(ended, 0);
    scenes().pop(scenes().topScene());
    // Waits well past the end, so that a callback that ran repeatedly would be noticed.
    game.seconds(3);
    EXPECT_EQ(label.text(), "00:00:00 left");
    EXPECT_EQ(ended, 1);
}

TEST(Countdown, ALabelHasOnlyOneCountdown) {
    TestGame game;
    Text& label = game.show<Stand>().label("rest");
    int first = 0, second = 0;
    startCountdown(label, TimePoint(serverClock().now() + 2), [&] { ++first; });
    // Replaces the first countdown along with its format and callback. After three of its four
    // seconds the label shows 00:01, although the first would have ended by then.
    startCountdown(label, TimePoint(serverClock().now() + 4), [&] { ++second; },
                   {.timeFormat = DurationFormat::MinutesSeconds});
    game.seconds(3);
    EXPECT_EQ(label.text(), "00:01");
    stopCountdown(label);
    label.setText("over");
    // Both end times pass here. Neither countdown may write over the new text or run its callback.
    game.seconds(3);
    EXPECT_EQ(label.text(), "over");
    EXPECT_EQ(first + second, 0);

    // A countdown that restarts itself when it ends does so at most about once a second.
    int rounds = 0;
    std::function<void()> again = [&] {
        // The end time already lies in the past, so the new countdown is due at once. The limit of
        // 100 stops the recursion if the callback ever ran directly inside startCountdown, and the
        // test would then fail by its count instead of overflowing the stack.
        if (++rounds < 100) startCountdown(label, TimePoint(serverClock().now() - 5), again);
    };
    again();
    game.seconds(3.5);
    // The first round runs at once and the others about a second apart, so 3.5 seconds allow for
    // three to five.
    EXPECT_GE(rounds, 3);
    EXPECT_LE(rounds, 5);
}

TEST(Badges, BadgesFollowThePlayersCounts) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    screen.label("mail", {100, 100});
    // One badge stands for both kinds of mail. It must disappear only when both counts are zero.
    bindBadges(screen, screen.ui, {{"mail", {Badge::SystemMail, Badge::FriendMail}, BadgeStyle::Number}});
    EXPECT_FALSE(game.sees("badge"));
    player().setBadgeCount(Badge::SystemMail, 100);
    player().setBadgeCount(Badge::FriendMail, 2);
    ASSERT_TRUE(game.sees("badge"));
    // The label is part of the picture's name, and numbers above 99 are shown as 99+.
    EXPECT_EQ(dynamic_cast<Picture&>(*screen.ui["mail"].children().front()).pictureName(), "bubble?label=99+");
    player().setBadgeCount(Badge::SystemMail, 0);
    player().setBadgeCount(Badge::FriendMail, 0);
    EXPECT_FALSE(game.sees("badge"));
}

TEST(MoneyAndStaminaLabels, MoneyLabelsFollowThePlayersMoney) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    Text& gold = screen.label("goldLabel");
    bindWalletLabels(screen, screen.ui);
    EXPECT_EQ(gold.text(), "0");
    player().updateMoney({.gold = 50});
    // Stops in the middle of the pulse that follows a change of money. The next change arrives
    // while the label is still enlarged.
    game.seconds(0.15);
    EXPECT_GT(gold.scaleX(), 1.1f);
    player().updateMoney({.gold = 70});
    game.seconds(1);
    EXPECT_EQ(gold.text(), "70");
    // Must be exactly 1: a second pulse that took the enlarged scale as its starting size would
    // leave the label too big.
    EXPECT_EQ(gold.scaleX(), 1);
}

TEST(MoneyAndStaminaLabels, MoneyLabelsWaitForTheEndOfAllPauses) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    const Text& gold = screen.label("goldLabel");
    bindWalletLabels(screen, screen.ui);
    // Each handle holds one pause, which ends when the handle is released. Money that arrives
    // meanwhile is not lost but shown after the last release.
    std::shared_ptr<void> pause = pauseWalletUpdates(), other = pauseWalletUpdates();
    player().updateMoney({.gold = 50});
    game.seconds(1);
    pause = nullptr;
    game.seconds(1);
    EXPECT_EQ(gold.text(), "0");
    other = nullptr;
    game.seconds(1);
    EXPECT_EQ(gold.text(), "50");
}

TEST(UiController, TapsHaveTheUsualSoundUnlessTheOptionsNameAnother) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    screen.onTap(screen.label("usual", {320, 200}), [] {});
    screen.onTap(screen.label("silent", {320, 400}), [] {}, {.soundName = sfx::none});
    screen.onTap(screen.label("closing", {320, 600}), [] {}, {.soundName = sfx::close});
    game.tap("usual").tap("silent").tap("closing");
    // The silent label adds no entry, and the order is that of the taps.
    EXPECT_EQ(audio().namesPlayedOffscreen(), (std::vector<std::string>{sfx::confirm, sfx::close}));
}

TEST(FeatureLock, ALockedFeatureNamesTheLevelThatOpensIt) {
    TestGame game;
    game.show<Stand>();
    player().updateStats({.level = 1});
    EXPECT_FALSE(checkAccess(Feature::Arena));
    // Gives the message time to appear on the screen.
    game.frames(2);
    EXPECT_TRUE(game.sees("需14级开启"));
    player().updateStats({.level = 100});
    EXPECT_TRUE(checkAccess(Feature::Arena));
}

TEST(RowList, ListsReopenAtTheirLastScrollPosition) {
    TestGame game;
    std::vector<int> rows;
    // Opens the list on a new screen each time, with a RowList of the caller's choice. The scroll
    // position can thus survive only through the key, not through the widgets.
    const auto open = [&](RowList<int>& list) -> ListView& {
        auto& view = game.show<Stand>().makeChild<ListView>(Size{640, 600});
        list.attachTo(view, {.records = [&] { return rows; },
                             .layout = "demo/list_row",
                             .fillRow = [](Ui&, int) {},
                             .lastVisitOffsetKey = "heroes"});
        return view;
    };
    for (int i = 0; i < 50; ++i) rows.push_back(i);
    RowList<int> list, again;
    open(list).setOffset({0, 1234});
    // Empties the records, as when a screen opens before the server has replied.
    const std::vector<int> all = std::exchange(rows, {});
    ListView& view = open(again);
    // An empty list cannot scroll, but its offset of 0 must not replace the saved 1234, which is
    // needed once the rows arrive.
    EXPECT_EQ(view.offset().y, 0);
    rows = all;  // The reply arrives.
    again.refresh();
    EXPECT_EQ(view.offset().y, 1234);
}

TEST(RowList, SingleListRowsCanBeRefreshed) {
    TestGame game;
    std::vector<std::string> rows{"first", "second"};
    auto& view = game.show<Stand>().makeChild<ListView>(Size{640, 600});
    RowList<std::string> list;
    list.attachTo(view, {.records = [&] { return rows; },
                         .layout = "demo/list_row",
                         .fillRow = [](Ui& row, const std::string& text) { row.setText("nameLabel", text); }});
    rows = {"first", "changed"};
    list.refreshRecord(1);
    EXPECT_TRUE(game.sees("changed"));
    // The number of records changes as well, from two to one. Refreshing a single record must then
    // also remove the row that no longer has one.
    rows = {"last"};
    list.refreshRecord(0);
    EXPECT_TRUE(game.sees("last"));
    EXPECT_FALSE(game.sees("changed"));
}

TEST(RowList, RowListsWorkInBothDirections) {
    TestGame game;
    for (const ScrollDirection way : {ScrollDirection::Vertical, ScrollDirection::Horizontal}) {
        auto& view = game.show<Stand>().makeChild<ListView>(Size{300, 200}, way);
        RowList<int> list;
        int scrolled = 0;
        list.attachTo(view, {.records = [] { return std::vector<int>(20); },
                             .layout = "demo/head",
                             .fillRow = [](Ui&, int) {},
                             .onScrolled = [&] { ++scrolled; },
                             .lastVisitOffsetKey = "heads"});
        const Size row = view.visibleRowAt(0)->size();
        // Rows fill the list across the scroll direction: 300 wide in a vertical list, 200 high in
        // a horizontal one. Along the scroll direction they keep the size of their layout.
        EXPECT_EQ(way == ScrollDirection::Vertical ? row.width : row.height,
                  way == ScrollDirection::Vertical ? 300 : 200);
        EXPECT_LE(way == ScrollDirection::Vertical ? row.height : row.width, 110);
        // Attaching may already have scrolled the list, as the second round finds the offset that
        // the first one saved under the same key.
        const int before = scrolled;
        list.scrollToRow(19, ScrollMotion::Instant);
        // An instant scroll is reported once, not once for each row that it passes.
        EXPECT_EQ(scrolled, before + 1);
        EXPECT_EQ(player().scrollOffsets()["heads"], view.offset());
        EXPECT_NE(view.offset(), Point());
    }
}

TEST(RowList, ListArrowsShowABadgeForWaitingRowsOutOfView) {
    TestGame game;
    auto& view = game.show<Stand>().makeChild<ListView>(Size{300, 200}, ScrollDirection::Horizontal);
    view.setPosition({100, 100});  // The arrows are beside the list.
    std::vector<int> rows(20);
    // Only row 12 asks for a badge. It begins beyond the right edge, comes into view, and later
    // lies beyond the left edge, so both arrows are tested.
    rows[12] = 1;
    RowList<int> list;
    list.attachTo(view, {.records = [&] { return rows; },
                         .layout = "demo/head",
                         .fillRow = [](Ui&, int) {},
                         .hasArrows = true,
                         .needsArrowBadge = [](int row) { return row == 1; }});
    EXPECT_TRUE(game.sees("badge"));
    list.scrollToRow(12, ScrollMotion::Instant);
    EXPECT_FALSE(game.sees("badge"));
    list.scrollToRow(19, ScrollMotion::Instant);
    EXPECT_TRUE(game.sees("badge"));
    rows[12] = 0;
    // The arrows ask needsArrowBadge again on a refresh, even if the list does not move.
    list.refresh();
    EXPECT_FALSE(game.sees("badge"));
}

TEST(ScrollContent, AnArrowShowsThatATextContinuesBelow) {
    TestGame game;
    auto& view = game.show<Stand>().makeChild<ScrollView>(Size{300, 200});
    setContentKeepingOffset(view, "A line.");
    EXPECT_FALSE(game.sees("goesOn"));
    // The first part is 190 high in a view of 200, so just 10 units of the last part are visible.
    // What that part is decides whether an arrow is needed.
    const auto fill = [&view](std::unique_ptr<Node> last) {
        List<std::unique_ptr<Node>> parts;
        parts.push_back(std::make_unique<Node>(Size{300, 190}));
        parts.push_back(std::move(last));
        setContentKeepingOffset(view, std::move(parts), 0);
    };
    fill(std::make_unique<Node>(Size{300, 100}));  // A row that is cut off shows by itself that the list continues.
    EXPECT_FALSE(game.sees("goesOn"));
    // Cut off text can look complete, so here the arrow has to tell that more follows.
    fill(makeBodyText("One.\nTwo.\nThree.\nFour.", 300));
    EXPECT_TRUE(game.sees("goesOn"));
    view.setOffset(view.maxOffset());
    EXPECT_FALSE(game.sees("goesOn"));
}

// A list that shows several pages must not mix up their positions.
TEST(RowList, ListsKeepAScrollPositionForEachPage) {
    TestGame game;
    auto& view = game.show<Stand>().makeChild<ListView>(Size{640, 600});
    RowList<int> list;
    // Attaches the same list to the same view under another key, as a screen with tabs does.
    const auto open = [&](const char* place) {
        list.attachTo(view, {.records = [] { return std::vector<int>(50); },
                             .layout = "demo/list_row",
                             .fillRow = [](Ui&, int) {},
                             .lastVisitOffsetKey = place});
    };
    open("heroes");
    view.setOffset({0, 1234});
    // This page has no saved position and starts at the top. The switch must not store that 0
    // under the key of the page before.
    open("souls");
    EXPECT_EQ(view.offset().y, 0);
    open("heroes");
    EXPECT_EQ(view.offset().y, 1234);
}

TEST(NodeActions, ShakenNodesReturnToTheirPlace) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    auto& node = screen.makeChild<Picture>("panel/parchment", Size{600, 800});
    node.setPosition({320, 480});
    screen.runAction(node, shake(2));
    game.seconds(0.12);
    EXPECT_NE(node.position(), (Point{320, 480}));
    // Starts while the node is displaced. A shake that took the current position as the node's
    // place would make it drift further with each call.
    screen.runAction(node, shake(3));
    game.seconds(0.1);
    screen.runAction(node, shake(1));
    screen.runAction(node, shake(0));
    game.seconds(0.13);
    // Stops a shake before its end, which must also bring the node back. The checks below leave
    // room for rounding.
    screen.stopOwnActions(node);
    game.seconds(0.1);
    EXPECT_NEAR(node.position().x, 320, 0.01);
    EXPECT_NEAR(node.position().y, 480, 0.01);
}

TEST(SwipeArea, SwipingAThirdOfAnAreaTurnsItOver) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    auto& area = screen.makeChild<Picture>("panel/parchment", Size{600, 600});
    area.setPosition({320, 480});
    Node& figure = area.makeChild<Picture>("figure", Size{200, 200});
    figure.setPosition({300, 300});
    std::string told;
    int index = 1;
    const auto showNeighbour = [&](int indexStep) {
        // Noted before the limits are checked, so a swipe that is refused at the last page is
        // recorded as well.
        told += indexStep > 0 ? "next " : "previous ";
        if (index + indexStep < 0 || index + indexStep > 2) return false;
        index += indexStep;
        return true;
    };
    addSwipeArea(area, {.onSwipeToNeighbour = showNeighbour, .onTap = [&] { told += "tap "; }, .movedNode = &figure});
    // A third of the area is 200. Moving by 210 turns it over, 190 does not, a vertical move does
    // nothing, and 3 still counts as a tap. The index goes from 1 to 2, is refused at 3, and
    // returns to 1.
    const struct {
        Point from, to;
        const char* tells;
    } cases[] = {{{500, 500}, {290, 520}, "next "}, {{500, 500}, {290, 520}, "next "},
                 {{500, 500}, {310, 500}, ""},      {{200, 500}, {410, 500}, "previous "},
                 {{300, 500}, {300, 700}, ""},      {{300, 500}, {303, 500}, "tap "}};
    for (const auto& [from, to, tells] : cases) {
        told.clear();
        scenes().dispatchTouch(Touch::Phase::Began, {from.x, from.y});
        scenes().dispatchTouch(Touch::Phase::Moved, {to.x, to.y});
        // Only the horizontal part counts: from 500 to 290 the figure goes to 90 and keeps its
        // height of 300, although the finger also moved by 20 vertically.
        EXPECT_EQ(figure.position(), (Point{300 + to.x - from.x, 300})) << "the figure follows the finger";
        scenes().dispatchTouch(Touch::Phase::Ended, {to.x, to.y});
        EXPECT_EQ(told, tells);
        // Lets the movement end before the next case, which again expects the figure to start at
        // 300.
        game.seconds(0.4);
        EXPECT_EQ(figure.position(), (Point{300, 300})) << "the figure returns, or the next one takes its place";
    }
    EXPECT_EQ(index, 1);
}

TEST(NodeActions, FlippedCardsKeepTheirSize) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    auto& card = screen.makeChild<Picture>("figure", Size{200, 200});
    card.setScale(0.8f);
    // Starts at 1 so that the check below also fails if the callback never runs.
    float whenChanged = 1;
    screen.runAction(card, flipCard([&] { whenChanged = card.scaleX(); }));
    game.seconds(1);
    // The picture is exchanged while the card is seen edge-on, with almost no width, so the change
    // is not noticed.
    EXPECT_LT(whenChanged, 0.05f);
    // The card returns to its own scale and not to 1.
    EXPECT_EQ(card.scaleX(), 0.8f);
    EXPECT_EQ(card.scaleY(), 0.8f);
}

TEST(Stars, NoMoreThanTenStarsAreShown) {
    const TestGame game;
    Stars stars;
    // Two of five gives five children, since missing stars are drawn too. Negative counts give
    // none, and huge ones must be cut before any nodes are made for them.
    const std::tuple<int, int, std::size_t> cases[] = {
        {3, 0, 3}, {2, 5, 5}, {-1, 0, 0}, {2'000'000'000, 0, 10}, {1, 2'000'000'000, 10}};
    for (const auto& [count, outOf, shown] : cases) {
        // The same object is used for all cases, so each call has to replace the stars of the one
        // before.
        stars.setCount(count, outOf);
        EXPECT_EQ(stars.children().size(), shown) << count << " of " << outOf;
    }
}

TEST(NameLabels, TheLongestNamesFitTheirLabels) {
    TestGame game;
    // Names of a length that the labels must still hold. A layout with a narrower label or a
    // larger font fails here first.
    const std::string player = "独孤求败之剑冢传人第一人", server = "一百六十七区 青竹听雨孤城万仞";
    const struct {
        const char *layout, *label;
        std::string name;
    } cases[] = {
        {"public/hero_head", "heroNameLabel", player},
        {"escort/cart", "nameLabel", player},
        {"equip/piece_row", "equipHeroName", tr("@EquipAt", player)},
        {"start/server", "serverNameLabel", server},
        {"start/login", "chooseServerName", server},
    };
    for (const auto& c : cases) {
        Ui ui;
        const auto root = loadLayout(c.layout, ui, {640, 960});
        ui.setText(c.label, c.name);
        EXPECT_FALSE(ui.get<Text>(c.label).isTruncated()) << c.layout;
    }
    for (const float width : {132.f, 184.f}) {
        const CardNameLabel name(player, width);
        EXPECT_FALSE(name.isTruncated()) << width;
        // The twelve characters need both lines, while a name of three stays on one.
        EXPECT_EQ(name.lineCount(), 2) << width;
        EXPECT_EQ(CardNameLabel("云中客", width).lineCount(), 1) << width;
    }
}
