#include <set>

#include "engine/Clock.h"
#include "engine/ListView.h"
#include "engine/PageView.h"
#include "engine/ScrollView.h"
#include "engine/TaskScheduler.h"
#include "tests/TestGame.h"

namespace {

constexpr Size view{600, 500};

struct ListTest : testing::Test {
    TestGame game;
    Scene& scene = game.show<Scene>();
    int made = 0, count = 0;
    std::vector<std::string> pressed;

    // Makes rows that show their index and have a button in their right half.
    ListView::RowSource rows(int number, Size size = {600, 100}) {
        count = number;
        return {.rowCount = [this] { return count; },
                .makeRow =
                    [this, size] {
                        ++made;
                        auto row = std::make_unique<Node>(size);
                        row->makeChild<Text>();
                        auto& button = row->makeChild<Button>("", "", Size{size.width / 2, size.height});
                        button.setPosition({size.width * 0.75f, size.height / 2});
                        return row;
                    },
                .fillRow =
                    [this](Node& row, int index) {
                        const std::string name = std::to_string(index);
                        static_cast<Text&>(*row.children()[0]).setText(name);
                        static_cast<Button&>(*row.children()[1])
                            .setTapHandler([this, name] { pressed.push_back(name); }, {.minIntervalSeconds = 0});
                    }};
    }

    ListView& list(int number) {
        auto& made_ = scene.makeChild<ListView>(view);
        made_.setRows(rows(number));
        return made_;
    }

    void touch(ScenePoint from, Point by, int steps = 10) {
        scenes().dispatchTouch(Touch::Phase::Began, from);
        for (int i = 1; i <= steps && by != Point{}; ++i) {
            const Point way = by * (float(i) / float(steps));
            scenes().dispatchTouch(Touch::Phase::Moved, {from.x + way.x, from.y + way.y});
            game.frames(1);
        }
        scenes().dispatchTouch(Touch::Phase::Ended, {from.x + by.x, from.y + by.y});
    }
    void tap(ScenePoint at) { touch(at, {}); }
};

const ScenePoint button{450, 450}, beside{150, 450};  // Both points lie in the first row.

// Returns the visible rows by their index, and checks that each shows it.
std::map<int, Rect> seen(const ListView& list) {
    std::map<int, Rect> all;
    for (int i = 0; i < list.rowCount(); ++i) {
        const Node* row = list.visibleRowAt(i);
        if (!row) continue;
        EXPECT_EQ(row->children()[0]->displayedText(), std::to_string(i));
        EXPECT_TRUE(row->isVisible());
        const Rect box = row->unrotatedBoundsInParent();
        const Point at = list.content().position();
        all[i] = {box.x + at.x, box.y + at.y, box.width, box.height};
    }
    const auto& nodes = list.content().children();
    EXPECT_EQ(all.size(),
              std::size_t(std::count_if(nodes.begin(), nodes.end(), [](auto& row) { return row->isVisible(); })));
    return all;
}

TEST_F(ListTest, ListsCreateOnlyTheRowsThatFillTheirView) {
    struct Case {
        ScrollDirection way;
        int columns;
        int mostRows;
    };
    for (const auto& [way, columns, mostRows] : {Case{ScrollDirection::Vertical, 1, 8},
                                                 {ScrollDirection::Horizontal, 1, 8},
                                                 {ScrollDirection::Vertical, 3, 24},
                                                 {ScrollDirection::Horizontal, 2, 16}}) {
        SCOPED_TRACE(testing::Message() << "way " << int(way) << ", columns " << columns);
        made = 0;
        const bool upright = way == ScrollDirection::Vertical;
        auto& list = scene.makeChild<ListView>(Size{600, 600}, way);
        ListView::RowSource plan = rows(10000, {100, 100});
        plan.rowsPerLine = columns;
        plan.rowGap = 10;
        plan.padding = {20, 20, 20, 20};
        list.setRows(plan);

        std::set<int> all;
        const float last = upright ? list.maxOffset().y : list.maxOffset().x;
        for (const float at : {0.f, 95.f, 130.f, 5000.f, last / 2, last - 137, last, 60.f, 0.f}) {
            list.setOffset(upright ? Point{0, at} : Point{at, 0});
            const auto rows = seen(list);
            // Each point of the view must belong to a row or to the gap beside one.
            for (float x = 5; x < 600; x += 10)
                for (float y = 5; y < 600; y += 10) {
                    const float along = upright ? 600 - y : x;
                    const bool atEnd = along + at < 20 || along > 580 + last - at;
                    const bool covered = std::any_of(rows.begin(), rows.end(), [&](const auto& row) {
                        const Rect& box = row.second;
                        return upright ? y > box.y - 11 && y < box.y + box.height + 11
                                       : x > box.x - 11 && x < box.x + box.width + 11;
                    });
                    ASSERT_TRUE(covered || atEnd) << "at " << at << " nothing is at " << x << ", " << y;
                }
            for (const auto& [index, box] : rows) all.insert(index);
        }
        EXPECT_TRUE(all.contains(0) && all.contains(9999));
        list.setOffset({last, last});
        count -= 2;  // The removed rows share a line with others that stay.
        list.refreshRows();
        EXPECT_EQ(seen(list).rbegin()->first, 9997);
        EXPECT_LE(made, mostRows);
        list.destroy();
    }
}

TEST_F(ListTest, RowsThatResizeWhenFilledDoNotMoveVisibleOnes) {
    ListView::RowSource plan = rows(10000);
    plan.fillRow = [fill = plan.fillRow](Node& row, int index) {
        fill(row, index);
        row.setSize({600, 50.f + 50 * float(index % 4)});
    };
    auto& list = scene.makeChild<ListView>(view);
    list.setRows(plan);
    EXPECT_EQ(seen(list).at(0).y, 450);
    const auto showsTheEnd = [&] {
        const auto all = seen(list);
        EXPECT_EQ(all.rbegin()->first, count - 1);
        EXPECT_NEAR(all.rbegin()->second.y, 0, 0.01);
    };
    list.refreshRows(ScrollReset::ToEnd);
    showsTheEnd();
    ++count;
    list.refreshRows(ScrollReset::ToEnd);
    showsTheEnd();

    for (int step = 0; step < 60; ++step) {
        const auto before = seen(list);
        list.setOffset({0, list.offset().y - 37});
        const auto after = seen(list);
        for (const auto& [index, box] : after) {
            if (const auto old = before.find(index); old != before.end()) {
                ASSERT_NEAR(box.y, old->second.y - 37, 1) << "row " << index;
            }
            if (const auto next = after.find(index + 1); next != after.end()) {
                ASSERT_NEAR(box.y, next->second.y + next->second.height, 0.01);
            }
        }
    }
    EXPECT_LE(made, 11);
    list.setOffset({});
    EXPECT_EQ(seen(list).at(0).y, 450);
}

TEST_F(ListTest, ListsKeepTheirOffsetWithinTheNewRowCount) {
    ListView& rows = list(100);
    struct Case {
        float from;
        int count;
        ScrollReset keep;
        float to;
    };
    for (const auto& [from, next, keep, to] : {Case{3000, 100, ScrollReset::None, 3000},
                                               {3000, 200, ScrollReset::None, 3000},
                                               {3000, 20, ScrollReset::None, 1500},
                                               {9500, 99, ScrollReset::None, 9400},
                                               {3000, 3, ScrollReset::None, 0},
                                               {3000, 0, ScrollReset::None, 0},
                                               {3000, 100, ScrollReset::ToStart, 0},
                                               {0, 200, ScrollReset::ToEnd, 19500}}) {
        count = 100;
        rows.refreshRows();
        rows.setOffset({0, from});
        count = next;
        rows.refreshRows(keep);
        EXPECT_EQ(rows.offset().y, to) << from << " with " << next;
        EXPECT_EQ(seen(rows).size(), std::size_t(std::min(next, 5))) << from << " with " << next;
    }
}

TEST_F(ListTest, ListsShortenedWhileScrollingStopAtTheirNewEnd) {
    ListView& rows = list(1000);
    for (const bool underTheFinger : {false, true}) {
        count = 1000;
        rows.refreshRows();
        rows.setOffset({0, 90000});
        scenes().dispatchTouch(Touch::Phase::Began, beside);
        for (int i = 1; i <= 6; ++i) {
            scenes().dispatchTouch(Touch::Phase::Moved, {beside.x, beside.y + 20 * float(i)});
            if (i == 5 && underTheFinger) count = 10, rows.refreshRows();
            game.frames(1);
        }
        scenes().dispatchTouch(Touch::Phase::Ended, {beside.x, beside.y + 120});
        if (!underTheFinger) count = 10, rows.refreshRows();
        for (int i = 0; i < 200; ++i, game.frames(1)) ASSERT_LE(rows.offset().y, 500 + 100);
        EXPECT_EQ(rows.offset().y, 500);
    }
}

TEST_F(ListTest, DraggingAListPressesNoButtons) {
    ListView& rows = list(100);
    tap(button);
    touch(button, {0, 250});
    EXPECT_GT(rows.offset().y, 200);
    game.seconds(3);
    const float before = rows.offset().y;
    touch(button, {250, 20});  // This drag is horizontal, but the list scrolls vertically.
    EXPECT_EQ(rows.offset().y, before);
    EXPECT_EQ(pressed, std::vector<std::string>{"0"});
}

TEST_F(ListTest, FlickedListsGlideOnAndThenStopDrawing) {
    ListView& rows = list(1000);
    touch(beside, {0, 300}, 5);
    const float let = rows.offset().y;
    game.seconds(4);
    EXPECT_GT(rows.offset().y, let + 200);
    EXPECT_EQ(taskScheduler().taskCount(), 0u);
    app().drawFrame();
    game.frames(10);
    EXPECT_FALSE(Node::sceneNeedsRedraw);
}

TEST_F(ListTest, ReleasingARestingFingerLeavesTheListInPlace) {
    ListView& rows = list(1000);
    scenes().dispatchTouch(Touch::Phase::Began, beside);
    for (int i = 1; i <= 5; ++i) {
        scenes().dispatchTouch(Touch::Phase::Moved, {beside.x, beside.y + 60 * float(i)});
        game.frames(1);
    }
    game.frames(20);
    const float there = rows.offset().y;
    scenes().dispatchTouch(Touch::Phase::Ended, {beside.x, beside.y + 300});
    game.seconds(2);
    EXPECT_NEAR(rows.offset().y, there, 2);
}

TEST_F(ListTest, OverscrolledListsBounceOnlyIfAllowed) {
    ListView& rows = list(100);
    for (const bool bounces : {true, false}) {
        rows.setBounces(bounces);
        float least = 0;
        rows.onScroll([&] { least = std::min(least, rows.offset().y); });
        touch({150, 400}, {0, -300});
        game.seconds(2);
        EXPECT_EQ(least < 0, bounces);
        EXPECT_EQ(rows.offset().y, 0);
    }
}

TEST_F(ListTest, TouchingAGlidingListStopsItAndPressesNoButtons) {
    ListView& rows = list(1000);
    touch(button, {0, 400}, 4);
    game.frames(5);
    const float there = rows.offset().y;
    tap(button);
    EXPECT_TRUE(pressed.empty());
    game.seconds(2);
    EXPECT_LT(rows.offset().y, there + 10);
    tap(button);
    EXPECT_EQ(pressed.size(), 1u);
}

TEST_F(ListTest, InputBlocksStopTapsAndScrollLocksStopScrolling) {
    ListView& rows = list(100);
    int rowTaps = 0;
    ListView::RowSource plan = this->rows(100);
    plan.onRowTap = [&](int, Node&, ScenePoint) { ++rowTaps; };
    rows.setRows(plan);

    InputBlock hold = rows.blockInput();
    tap(button);
    tap(beside);
    EXPECT_EQ(pressed.size() + std::size_t(rowTaps), 0u);
    touch(button, {0, 200});
    EXPECT_GT(rows.offset().y, 100);
    hold.reset();

    rows.setOffset({});
    rows.setScrollLocked(true);
    touch(beside, {0, 200});
    scenes().dispatchWheel(beside, -3);
    scenes().dispatchKey(Key::End);
    game.seconds(1);
    EXPECT_EQ(rows.offset().y, 0);
    tap(button);
    tap(beside);
    EXPECT_EQ(pressed.size(), 1u);
    EXPECT_EQ(rowTaps, 1);
}

TEST_F(ListTest, RowTapsReportTheirRowEvenIfTheHandlerChangesTheList) {
    ListView& rows = list(0);
    ListView::RowSource plan = this->rows(100);
    std::string told;
    plan.onRowTap = [&](int index, Node& row, ScenePoint point) {
        told += fmt::format("{}:{},{} ", index, row.toLocal(point).x, row.toLocal(point).y);
        if (index == 31) count = 1, rows.refreshRows();
        if (index == 0) rows.destroy();
    };
    rows.setRows(plan);
    rows.setOffset({0, 3030});
    tap({150, 440});  // This is 60 points below the top.
    tap({150, 380});
    game.frames(1);
    tap(beside);
    tap(beside);  // The list has been destroyed.
    EXPECT_EQ(told, "30:150,10 31:150,50 0:150,50 ");
}

TEST_F(ListTest, TouchesCountOnlyIfTheRowStillShowsTheSameRecord) {
    std::vector<std::string> records;
    ListView::RowSource plan = rows(0);
    plan.rowCount = [&] { return int(records.size()); };
    plan.fillRow = [&, fill = plan.fillRow](Node& row, int index) {
        fill(row, index);
        static_cast<Text&>(*row.children()[0]).setText(records[std::size_t(index)]);
    };
    plan.onRowTap = [&](int index, Node&, ScenePoint) { pressed.push_back(std::to_string(index)); };
    auto& list = scene.makeChild<ListView>(view);
    list.setRows(plan);
    const struct {
        std::vector<std::string> now;
        bool counts;
    } cases[] = {{{"a", "b"}, true}, {{"a", "c"}, true}, {{"b", "a"}, false}, {{}, false}};
    for (const auto& [now, counts] : cases)
        for (const ScenePoint at : {button, beside})
            for (const bool anew : {false, true}) {
                records = {"a", "b"};
                list.refreshRows();
                pressed.clear();
                scenes().dispatchTouch(Touch::Phase::Began, at);
                records = now;
                anew ? list.setRows(plan) : list.refreshRows();
                scenes().dispatchTouch(Touch::Phase::Ended, at);
                EXPECT_EQ(pressed.size(), std::size_t(counts && !anew)) << now.size() << " at " << at.x << ", " << anew;
                game.frames(1);
            }
}

TEST_F(ListTest, ReusedRowsLoseTheirAnimatedState) {
    ListView& rows = list(100);
    rows.visibleRowAt(2)->setOpacity(0);
    rows.visibleRowAt(2)->setScale(0.5f);
    rows.visibleRowAt(3)->destroy();  // This simulates a row that an animation removed.
    rows.refreshRows();
    for (const auto& [index, box] : seen(rows)) {
        EXPECT_EQ(rows.visibleRowAt(index)->opacity255(), 255) << index;
        EXPECT_EQ(box.height, 100) << index;
    }
    EXPECT_EQ(seen(rows).size(), 5u);
}

TEST_F(ListTest, GrowingRowsPushTheFollowingOnesDown) {
    ListView& list = scene.makeChild<ListView>(view);
    ListView::RowSource plan = rows(100);
    int opened = -1;
    plan.fillRow = [&, fill = plan.fillRow](Node& row, int index) {
        fill(row, index);
        row.setSize({600, index == opened ? 250.f : 100.f});
    };
    list.setRows(plan);
    list.setOffset({0, 1000});
    opened = 11;
    list.refreshRow(11);
    const auto rows = seen(list);
    EXPECT_EQ(rows.at(10).y, 400);
    EXPECT_EQ(rows.at(11).y, 150);
    EXPECT_EQ(rows.at(12).y, 50);
}

TEST_F(ListTest, ScrollToRowMovesNoFurtherThanNeeded) {
    ListView& rows = list(100);
    struct Case {
        float from;
        int index;
        float to;
    };
    for (const auto& [from, index, to] :
         {Case{1000, 12, 1000}, {1000, 5, 500}, {1000, 20, 1600}, {0, 99, 9500}, {50, 100, 50}})
        for (const ScrollMotion motion : {ScrollMotion::Instant, ScrollMotion::Animated}) {
            rows.setOffset({0, from});
            rows.scrollToRow(index, motion);
            if (motion == ScrollMotion::Animated) game.seconds(2);
            EXPECT_EQ(rows.offset().y, to) << index;
        }
}

TEST_F(ListTest, WheelAndKeysScrollTheTopmostList) {
    ListView& below = list(100);
    ListView& above = list(100);
    scenes().dispatchWheel(beside, -2);
    game.seconds(2);
    EXPECT_GT(above.offset().y, 100);
    for (const auto& [key, to] :
         {std::pair(Key::End, 9500.f), {Key::PageUp, 9050.f}, {Key::PageDown, 9500.f}, {Key::Home, 0.f}}) {
        EXPECT_TRUE(scenes().dispatchKey(key));
        game.seconds(2);
        EXPECT_EQ(above.offset().y, to);
    }
    EXPECT_EQ(below.offset().y, 0);
}

TEST_F(ListTest, TheWheelScrollsTheOuterPageWhenAStripIsAtItsEnd) {
    auto& page = scene.makeChild<ScrollView>(view);
    auto& strip =
        static_cast<ListView&>(page.content().addChild(std::make_unique<ListView>(view, ScrollDirection::Horizontal)));
    strip.setRows(rows(8, {100, 500}));
    page.content().makeChild<Node>(Size{600, 2000});
    page.fitContent();
    page.scrollToShow(strip.unrotatedBoundsInParent(), ScrollMotion::Instant);
    const float before = page.offset().y;
    ASSERT_GT(before, 0);
    for (const float steps : {-1.f, 9.f, 9.f}) {
        scenes().dispatchWheel(beside, steps);
        game.seconds(2);
    }
    EXPECT_EQ(strip.offset().x, 0);
    EXPECT_LT(page.offset().y, before);
}

TEST_F(ListTest, DragDirectionDecidesBetweenNestedScrollViews) {
    auto& pages = scene.makeChild<PageView>(view);
    pages.setPageDotsVisible(true);
    std::string turned;
    pages.onPageChange([&](int page) { turned += std::to_string(page); });
    std::vector<ListView*> lists;
    for (int i = 0; i < 3; ++i) {
        lists.push_back(&pages.addPage(std::make_unique<ListView>(view)));
        lists.back()->setRows(rows(100));
    }
    struct Case {
        Point by;
        int page;
        bool scrolls;
    };
    for (const auto& [by, page, scrolls] : {Case{{-190, 30}, 0, false},  // This is less than a third of the page.
                                            {{-210, 30}, 1, false},
                                            {{-100, 250}, 1, true},
                                            {{-300, 0}, 2, false},
                                            {{-300, 0}, 2, false},  // There is no further page.
                                            {{250, -40}, 1, false}}) {
        ListView& inner = *lists[std::size_t(pages.pageIndex())];
        inner.setOffset({});
        touch({400, 200}, by);
        EXPECT_EQ(inner.offset().y > 0, scrolls) << by.x << ", " << by.y;
        game.seconds(1);
        EXPECT_EQ(pages.pageIndex(), page) << by.x << ", " << by.y;
        EXPECT_EQ(pages.offset().x, 600 * float(page));
    }
    EXPECT_EQ(turned, "121");
    EXPECT_TRUE(game.sees("○●○"));
    EXPECT_TRUE(pressed.empty());
}

TEST_F(ListTest, FreeScrollContentStartsAtTheTopLeftAndScrollsBothWays) {
    auto& map = scene.makeChild<ScrollView>(view, ScrollDirection::Both);
    map.content().makeChild<Node>(Size{900, 300});
    map.content().makeChild<Node>(Size{100, 1200});
    map.fitContent();
    EXPECT_EQ(map.content().toScene({0, 1200}), (ScenePoint{0, 500}));
    touch({300, 200}, {-200, 150});
    game.seconds(3);
    EXPECT_GT(map.offset().x, 150);
    EXPECT_GT(map.offset().y, 100);
    map.scrollToShow({0, 0, 50, 50}, ScrollMotion::Instant);
    EXPECT_EQ(map.offset(), (Point{0, 700}));
    // Areas larger than the view are shown from their beginning.
    map.scrollToShow({0, 0, 900, 1200}, ScrollMotion::Instant);
    EXPECT_EQ(map.offset(), (Point{0, 0}));
}

}  // namespace
