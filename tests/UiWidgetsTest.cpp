/*
 * Exercises small interface helpers such as countdowns, badges, row lists, shakes and sweeps in a
 * running TestGame. Most tests put a Stand on the stage, attach the helper to a widget on it, let
 * time pass with game.seconds() and then read the widget back. Others act on the global player(),
 * gameTime() or stage() and check that the widgets follow without being told. The TestGame comes
 * first in each test, and its scene owns the widgets that the references point to.
 */
#include "data/GameTime.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/ListView.h"
#include "tests/UiStand.h"
#include "ui/Badges.h"
#include "ui/CardName.h"
#include "ui/Countdown.h"
#include "ui/Jumps.h"
#include "ui/Motions.h"
#include "ui/RowList.h"
#include "ui/Sections.h"
#include "ui/Stars.h"
#include "ui/Sweep.h"
#include "ui/Wallet.h"

TEST(UiCountdown, FollowsTheClockAndEndsOnce) {
    TestGame game;
    Text& label = game.show<Stand>().label("rest");
    int ended = 0;
    // 3661 seconds are 3600 + 60 + 1, hence 01:01:01, and the time takes the place of #v1# in the
    // text. After 1.5 seconds 3659.5 remain and 01:01:00 is expected, so a second that has begun
    // counts as a whole one.
    countDown(label, gameTime().now() + 3661, [&] { ++ended; }, {.text = "#v1# left"});
    EXPECT_EQ(label.text(), "01:01:01 left");
    game.seconds(1.5);
    EXPECT_EQ(label.text(), "01:01:00 left");

    auto& button = stage().scene()->make<Button>("button/jade", "draw");
    // On a button the time goes into its title. The Minutes style has no hours: 61 seconds are
    // 01:01.
    countDown(button, gameTime().now() + 61, [] {}, {.style = TimeStyle::Minutes});
    EXPECT_EQ(button.title().text(), "01:01");

    Text& other = dynamic_cast<Stand&>(*stage().scene()).label("wait");
    // This end is given as a distance from now, not as a time of the game clock, so setting that
    // clock must not move it.
    countDown(other, Moment::in(60), [] {}, {.style = TimeStyle::Minutes});
    // The first label had about 3659.5 seconds left. The jump takes away 3600 and the wait 1.1
    // more, so 58.4 remain, shown as 59. The other label only loses the 1.1 seconds.
    gameTime().set(gameTime().now() + 3600);  // the server knows better
    game.seconds(1.1);
    EXPECT_EQ(label.text(), "00:00:59 left");
    EXPECT_EQ(other.text(), "00:59") << "which changes nothing for what was told in seconds";

    // A covered scene must not run its callbacks. Less than 70 seconds were left, yet the end is
    // reported only after the upper scene is gone, and then just once, although three more seconds
    // pass.
    stage().push(*stage().scene(), std::make_unique<Stand>());
    game.seconds(70);
    EXPECT_EQ(ended, 0);
    stage().pop(stage().scene());
    game.seconds(3);
    EXPECT_EQ(label.text(), "00:00:00 left");
    EXPECT_EQ(ended, 1);
}

TEST(UiCountdown, ALabelHasOnlyOne) {
    TestGame game;
    Text& label = game.show<Stand>().label("rest");
    int first = 0, second = 0;
    countDown(label, gameTime().now() + 2, [&] { ++first; });
    // The second countdown takes the place of the first. After 3 seconds the first would have
    // ended and raised its counter, while the second shows 4 - 3 = 1.
    countDown(label, gameTime().now() + 4, [&] { ++second; }, {.style = TimeStyle::Minutes});
    game.seconds(3);
    EXPECT_EQ(label.text(), "00:01");
    // One second before the end, so the next wait would both overwrite "over" and call the
    // callback if the countdown were still alive.
    stopCountdown(label);
    label.setText("over");
    game.seconds(3);
    EXPECT_EQ(label.text(), "over");
    EXPECT_EQ(first + second, 0);

    // One that begins its own successor when it ends does so at a decent pace.
    int rounds = 0;
    // A std::function, because the lambda has to pass itself on. The end lies 5 seconds in the
    // past, so each countdown is over as soon as it begins. The limit of 100 keeps the test finite
    // if the callback were called at once instead of later.
    std::function<void()> again = [&] {
        if (++rounds < 100) countDown(label, gameTime().now() - 5, again);
    };
    again();
    // The direct call counts as the first round. About one more per second follows, which makes 3
    // to 5 in 3.5 seconds, not one per frame.
    game.seconds(3.5);
    EXPECT_GE(rounds, 3);
    EXPECT_LE(rounds, 5);
}

TEST(UiBadges, FollowThePlayer) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    screen.label("mail", {100, 100});
    // One badge can stand for several counts, here two kinds of mail. It is attached to the widget
    // registered as "mail", which therefore has to exist before.
    showBadges(screen, screen.ui, {{"mail", {Badge::SystemMail, Badge::FriendMail}, BadgeLook::Number}});
    EXPECT_FALSE(game.sees("badge"));
    player().setBadge(Badge::SystemMail, 100);
    player().setBadge(Badge::FriendMail, 2);
    ASSERT_TRUE(game.sees("badge"));
    // 102 mails wait, but the bubble stops at 99+ so that its text stays short. The badge is a
    // child of the label it belongs to.
    EXPECT_EQ(dynamic_cast<Picture&>(*screen.ui["mail"].children().front()).picture(), "bubble?label=99+");
    player().setBadge(Badge::SystemMail, 0);
    player().setBadge(Badge::FriendMail, 0);
    EXPECT_FALSE(game.sees("badge"));
}

TEST(UiWallet, LabelsFollowThePlayersMoney) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    Text& gold = screen.label("goldLabel");
    // The labels are found by their names in screen.ui, so goldLabel is created first.
    showWallet(screen, screen.ui);
    EXPECT_EQ(gold.text(), "0");
    player().setMoney({.gold = 50});
    game.seconds(0.15);
    EXPECT_GT(gold.scaleX(), 1.1f);
    // This second change arrives while the label is still enlarged by the first. If the enlarged
    // scale were taken as the normal one, the label would not return to exactly 1.
    player().setMoney({.gold = 70});
    game.seconds(1);
    EXPECT_EQ(gold.text(), "70");
    EXPECT_EQ(gold.scaleX(), 1);
}

TEST(UiJumps, LeadOnOnlyOnceTheFeatureIsOpen) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    screen.label("arena");
    std::vector<Destination> gone;
    setJumps(screen.ui, {{"arena", GAME_STATE::STATE_ARENA, OPENCHECK_TYPE::JingJiChang}},
             [&](Destination to) { gone.push_back(to); });
    player().set({.level = 1});
    // At level 1 the tap must not call the function but show a message about the level, which is
    // given two frames to appear.
    game.tap("arena").frames(2);
    EXPECT_TRUE(gone.empty());
    EXPECT_TRUE(game.sees("级"));
    player().set({.level = 100});
    game.tap("arena");
    EXPECT_EQ(gone, std::vector<Destination>{GAME_STATE::STATE_ARENA});
}

TEST(UiRowList, IsFoundWhereItWasLeft) {
    TestGame game;
    std::vector<int> rows;
    const auto open = [&](RowList<int>& list) -> ListView& {
        auto& view = game.show<Stand>().make<ListView>(Size{640, 600});
        list.open(
            view,
            {.rows = [&] { return rows; }, .layout = "demo/list_row", .bind = [](Ui&, int) {}, .place = "heroes"});
        return view;
    };
    for (int i = 0; i < 50; ++i) rows.push_back(i);
    // Two separate lists on two separate screens share only the place name "heroes", so the offset
    // has to be remembered outside the list.
    RowList<int> list, again;
    open(list).setOffset({0, 1234});
    // Empties the rows, as before a reply from the server. An empty list can only stand at 0, and
    // this 0 must not replace the remembered 1234, which is needed once refresh() finds rows
    // again.
    const std::vector<int> all = std::exchange(rows, {});
    ListView& view = open(again);
    EXPECT_EQ(view.offset().y, 0);
    rows = all;  // the reply comes
    again.refresh();
    EXPECT_EQ(view.offset().y, 1234);
}

TEST(UiRowList, OneRowIsShownAnew) {
    TestGame game;
    std::vector<std::string> rows{"first", "second"};
    auto& view = game.show<Stand>().make<ListView>(Size{640, 600});
    RowList<std::string> list;
    list.open(view, {.rows = [&] { return rows; },
                     .layout = "demo/list_row",
                     .bind = [](Ui& row, const std::string& text) { row.text("nameLabel", text); }});
    rows = {"first", "changed"};
    list.refreshRow(1);
    EXPECT_TRUE(game.sees("changed"));
    // The data has shrunk while two rows are shown. Refreshing row 0 has to notice the new count
    // and remove the row that no longer exists.
    rows = {"last"};
    list.refreshRow(0);
    EXPECT_TRUE(game.sees("last"));
    EXPECT_FALSE(game.sees("changed"));
}

TEST(UiRowList, LiesInEitherDirection) {
    TestGame game;
    for (const Scroll way : {Scroll::Vertical, Scroll::Horizontal}) {
        auto& view = game.show<Stand>().make<ListView>(Size{300, 200}, way);
        RowList<int> list;
        int scrolled = 0;
        list.open(view, {.rows = [] { return std::vector<int>(20); },
                         .layout = "demo/head",
                         .bind = [](Ui&, int) {},
                         .scrolled = [&] { ++scrolled; },
                         .place = "heads"});
        // Rows fill the view across the scroll direction: 300 wide in a vertical list, 200 high in
        // a horizontal one. Along it they keep to the height or width of their layout.
        const Size row = view.rowAt(0)->size();
        EXPECT_EQ(way == Scroll::Vertical ? row.width : row.height, way == Scroll::Vertical ? 300 : 200);
        EXPECT_LE(way == Scroll::Vertical ? row.height : row.width, 110);
        // Opening may already have reported a scroll, so only the difference counts. One jump to
        // the last row must give one report and store the new offset.
        const int before = scrolled;
        list.show(19, false);
        EXPECT_EQ(scrolled, before + 1);
        EXPECT_EQ(player().places()["heads"], view.offset());
        EXPECT_NE(view.offset(), Point());
    }
}

TEST(UiRowList, ItsArrowsSayWhereSomethingWaits) {
    TestGame game;
    auto& view = game.show<Stand>().make<ListView>(Size{300, 200}, Scroll::Horizontal);
    view.setPosition({100, 100});  // the arrows stand beside it
    std::vector<int> rows(20);
    // Row 12 of 20 lies beyond the right edge at first, so an arrow carries the badge. With row 12
    // in view no arrow needs one, and at row 19 it lies behind the other edge.
    rows[12] = 1;
    RowList<int> list;
    list.open(view, {.rows = [&] { return rows; },
                     .layout = "demo/head",
                     .bind = [](Ui&, int) {},
                     .arrows = true,
                     .calls = [](int row) { return row == 1; }});
    EXPECT_TRUE(game.sees("badge"));
    list.show(12, false);
    EXPECT_FALSE(game.sees("badge"));
    list.show(19, false);
    EXPECT_TRUE(game.sees("badge"));
    rows[12] = 0;
    // Nothing scrolls here, so refresh() itself has to ask `calls` about the rows again.
    list.refresh();
    EXPECT_FALSE(game.sees("badge"));
}

TEST(UiSections, AnArrowSaysThatATextGoesOnUntilItsEndIsInView) {
    TestGame game;
    auto& view = game.show<Stand>().make<ScrollView>(Size{300, 200});
    fillWith(view, "A line.");
    EXPECT_FALSE(game.sees("goesOn"));
    // The list is built by push_back because unique_ptrs cannot be copied out of an initializer
    // list. The first part is 190 high in a view of 200, so 10 pixels of the last part can be
    // seen.
    const auto fill = [&view](std::unique_ptr<Node> last) {
        List<std::unique_ptr<Node>> parts;
        parts.push_back(std::make_unique<Node>(Size{300, 190}));
        parts.push_back(std::move(last));
        fillWith(view, std::move(parts), 0);
    };
    fill(std::make_unique<Node>(Size{300, 100}));  // half a row says so itself
    EXPECT_FALSE(game.sees("goesOn"));
    // Here too only 10 pixels show, but of a text, where a cut is not noticed, so an arrow has to
    // say that it goes on.
    fill(storyPart("One.\nTwo.\nThree.\nFour.", 300));
    EXPECT_TRUE(game.sees("goesOn"));
    view.setOffset(view.furthest());
    EXPECT_FALSE(game.sees("goesOn"));
}

// A list that shows its pages under names of their own must not mix them up.
TEST(UiRowList, KeepsAPlaceForEachPage) {
    TestGame game;
    auto& view = game.show<Stand>().make<ListView>(Size{640, 600});
    RowList<int> list;
    // The same list and view change their place name, as tabs do. The offset of "heroes" must be
    // kept under its own name when "souls" opens at 0.
    const auto open = [&](const char* place) {
        list.open(view, {.rows = [] { return std::vector<int>(50); },
                         .layout = "demo/list_row",
                         .bind = [](Ui&, int) {},
                         .place = place});
    };
    open("heroes");
    view.setOffset({0, 1234});
    open("souls");
    EXPECT_EQ(view.offset().y, 0);
    open("heroes");
    EXPECT_EQ(view.offset().y, 1234);
}

TEST(UiMotions, AShakenNodeComesToRestWhereItWas) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    auto& node = screen.make<Picture>("panel/parchment", Size{600, 800});
    node.setPosition({320, 480});
    screen.run(node, shake(2));
    game.seconds(0.12);
    EXPECT_NE(node.position(), (Point{320, 480}));
    // Begins while the first shake holds the node away from its place. If the new shake took that
    // position as its rest, the node would drift a little with each one.
    screen.run(node, shake(3));
    game.seconds(0.1);
    screen.run(node, shake(1));
    screen.run(node, shake(0));
    game.seconds(0.13);
    // Stopped in the middle of a shake, the node must still go back. The small tolerance allows
    // for rounding.
    screen.stop(node);
    game.seconds(0.1);
    EXPECT_NEAR(node.position().x, 320, 0.01);
    EXPECT_NEAR(node.position().y, 480, 0.01);
}

TEST(UiSweep, TurnsOverAThirdOfTheAreaIfThereIsAnother) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    auto& area = screen.make<Picture>("panel/parchment", Size{600, 600});
    area.setPosition({320, 480});
    Node& figure = area.make<Picture>("figure", Size{200, 200});
    figure.setPosition({300, 300});
    std::string told;
    int place = 1;
    // Places run from 0 to 2. A refused turn is noted in `told` as well, but returns false and
    // leaves the place alone.
    const auto turn = [&](int way) {
        told += way > 0 ? "next " : "last ";
        if (place + way < 0 || place + way > 2) return false;
        place += way;
        return true;
    };
    onSweep(area, {.turn = turn, .tap = [&] { told += "tap "; }, .figure = &figure});
    // A third of the 600 pixels is 200: moves by 210 turn, one by 190 does not, an upright one
    // never does, and 3 pixels still count as a tap. The place goes from 1 to 2, stays there as 3
    // is refused, and comes back to 1 with "last".
    const struct {
        Point from, to;
        const char* tells;
    } cases[] = {{{500, 500}, {290, 520}, "next "}, {{500, 500}, {290, 520}, "next "},
                 {{500, 500}, {310, 500}, ""},      {{200, 500}, {410, 500}, "last "},
                 {{300, 500}, {300, 700}, ""},      {{300, 500}, {303, 500}, "tap "}};
    for (const auto& [from, to, tells] : cases) {
        told.clear();
        stage().touch(Touch::Phase::Began, {from.x, from.y});
        stage().touch(Touch::Phase::Moved, {to.x, to.y});
        EXPECT_EQ(figure.position(), (Point{300 + to.x - from.x, 300})) << "it goes along";
        stage().touch(Touch::Phase::Ended, {to.x, to.y});
        EXPECT_EQ(told, tells);
        // Lets the figure come to rest, since the next case measures from 300 again.
        game.seconds(0.4);
        EXPECT_EQ(figure.position(), (Point{300, 300})) << "and is back, or another is there";
    }
    EXPECT_EQ(place, 1);
}

TEST(UiMotions, ACardThatTurnsOverKeepsItsSize) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    auto& card = screen.make<Picture>("figure", Size{200, 200});
    card.setScale(0.8f);
    // Starts at 1, so the check below also fails if the function is never called. The picture has
    // to change when the card stands on its edge and is almost invisible.
    float whenChanged = 1;
    screen.run(card, turnOver([&] { whenChanged = card.scaleX(); }));
    game.seconds(1);
    EXPECT_LT(whenChanged, 0.05f);
    EXPECT_EQ(card.scaleX(), 0.8f);
    EXPECT_EQ(card.scaleY(), 0.8f);
}

TEST(UiStars, NobodyHasMoreThanCanBeSeen) {
    const TestGame game;
    Stars stars;
    // A count below zero shows nothing, and both numbers stop at 10, so a huge value from the
    // server cannot create billions of nodes. With 2 of 5, the three stars not reached are shown
    // too.
    const std::tuple<int, int, std::size_t> cases[] = {
        {3, 0, 3}, {2, 5, 5}, {-1, 0, 0}, {2'000'000'000, 0, 10}, {1, 2'000'000'000, 10}};
    for (const auto& [count, outOf, shown] : cases) {
        stars.set(count, outOf);
        EXPECT_EQ(stars.children().size(), shown) << count << " of " << outOf;
    }
}

TEST(UiNames, TheLongestOnesHaveRoom) {
    TestGame game;
    const std::string player = "独孤求败之剑冢传人第一人", server = "一百六十七区 青竹听雨孤城万仞";
    // Each label gets the longest name it may have to show, in its real layout. The equipment row
    // puts the name into a translated sentence, which needs still more room.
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
        ui.text(c.label, c.name);
        EXPECT_FALSE(ui.get<Text>(c.label).cut()) << c.layout;
    }
    // At both widths the long name must wrap into two lines without losing anything, while a name
    // of three characters stays on one.
    for (const float width : {132.f, 184.f}) {
        const CardName name(player, width);
        EXPECT_FALSE(name.cut()) << width;
        EXPECT_EQ(name.lines(), 2) << width;
        EXPECT_EQ(CardName("云中客", width).lines(), 1) << width;
    }
}
