/*
 * Makes handlers throw and checks what the player is left with: the home screen, or the title if
 * the home screen fails too, while timers outside the failed screen keep ticking. The fixture
 * opens a mail screen, a test plants something that fails in it, and running frames brings the
 * error about. A Pilot::Failure is treated differently and has to come out of the frame loop into
 * the test. The last test leaves screens aside and pins down how List answers reads, erasures and
 * searches that miss.
 */
#include "data/Player.h"
#include "engine/HandlerErrors.h"
#include "engine/Log.h"
#include "engine/PendingCalls.h"
#include "game/Core/Navigator.h"
#include "net/requests/Account.h"
#include "tests/TestGame.h"

namespace {

[[noreturn]] void throwError() {
    throw std::runtime_error("test error");
}

// Throws an exception at the chosen moment.
struct ThrowingNode : Node {
    enum Where { Entering, Leaving, Drawn, Touched } where;
    explicit ThrowingNode(Where there) : Node({640, 960}), where(there) { setTouchable(true); }
    void onEnterActiveScene() override { happens(Entering); }
    void onExitActiveScene() override { happens(Leaving); }
    void draw(Painter&) override { happens(Drawn); }
    // The comma runs happens() first and then yields true, so a node set to fail at another moment
    // still claims the touch.
    bool touchBegan(const Touch&) override { return happens(Touched), true; }
    void happens(Where here) const {
        if (here == where) throwError();
    }
};

struct HandlerErrorsTest : testing::Test {
    TestGame game;

    // The returned reference is good only while the mail screen is open. A failing handler closes
    // that screen, so each case has to call this again.
    Scene& openMail() {
        game.open(ScreenId::MailScreen);
        touch();
        return *scenes().topScene();
    }
    void touch() {
        scenes().dispatchTouch(Touch::Phase::Began, {1, 1});
        scenes().dispatchTouch(Touch::Phase::Ended, {1, 1});
    }
};

}  // namespace

TEST_F(HandlerErrorsTest, AnErrorInAnyHandlerOnlyClosesTheScreen) {
    const std::pair<const char*, std::function<void(Scene&)>> cases[] = {
        {"a timer", [](Scene& on) { on.runAfter(0.1, throwError); }},
        {"the end of an action", [](Scene& on) { on.runAction(on, wait(0.1), throwError); }},
        {"a notice",
         [](Scene& on) {
             on.onNotice("news", throwError);
             postNotice("news");
         }},
        {"a deferred call", [](Scene& on) { callAfterCurrentHandler(on, throwError); }},
        {"a reply", [](Scene& on) { send(on, request::playerInfo, {}, {.then = [](const Json&) { throwError(); }}); }},
        {"a button",
         [this](Scene& on) {
             auto& button =
                 on.addChild(std::make_unique<Button>("", "", Size{50, 50}), {.offset = Point{300, 500}, .zOrder = 99});
             button.setName("careless");
             button.setTapHandler(throwError);
             game.tap("careless");
         }},
        {"a screen that cannot be built",
         [](Scene&) {
             // The return type must be spelled out: throwError() returns void, so the lambda would
             // otherwise be deduced as void and not fit a builder of scenes.
             const auto build = [](const Json&, const List<Json>&) -> std::unique_ptr<Scene> { throwError(); };
             navigator().add(ScreenId::ChapterScreen, {.build = build});
             navigator().goToScreen(ScreenId::ChapterScreen);
         }},
        {"a node that enters", [](Scene& on) { on.makeChild<ThrowingNode>(ThrowingNode::Entering); }},
        {"a node that leaves", [](Scene& on) { on.makeChild<ThrowingNode>(ThrowingNode::Leaving).destroy(); }},
        {"a node that is drawn", [](Scene& on) { on.makeChild<ThrowingNode>(ThrowingNode::Drawn); }},
        {"a node that is touched",
         [this](Scene& on) {
             // The node has to be in the scene before touch() sends Began, because touchBegan() is
             // where it throws.
             on.makeChild<ThrowingNode>(ThrowingNode::Touched);
             touch();
         }},
        {"a missing entry of a list",
         [](Scene& on) { on.runAfter(0.1, [] { player().heroes().find("nobody")->name(); }); }},
        {"a node that was destroyed", [](Scene& on) { on.runAfter(0.1, [] { WeakRef<Node>()->destroy(); }); }},
    };
    int others = 0;
    // This timer belongs to no screen, so it shows whether the rest of the game still runs after a
    // screen was closed by an error.
    Scope other;
    other.runEvery(0.1, [&] { ++others; });
    for (const auto& [what, happens] : cases) {
        Scene& mail = openMail();
        others = 0;
        happens(mail);
        // Some cases fail at once and others only after 0.1 seconds, so this waits for the home
        // screen. The limit of 600 frames turns a screen that never closes into a failed check
        // instead of an endless loop.
        for (int i = 0; i < 600 && navigator().currentScreenId() != ScreenId::HomeScreen; ++i) game.frames(1);
        EXPECT_EQ(navigator().currentScreenId(), ScreenId::HomeScreen) << what;
        game.seconds(0.5);
        // Half a second holds about five ticks of 0.1 seconds; asking for four leaves room for one
        // that falls just outside.
        EXPECT_GE(others, 4) << what;
    }
    game.misses("error in a handler of MailScene: std::runtime_error: test error").misses("missing entry of type");
}

// Returning to a home screen that fails would never end.
TEST_F(HandlerErrorsTest, IfTheHomeScreenFailsThePlayerStaysAtTheTitle) {
    Scene& mail = openMail();
    // The builders capture these counters by reference, so they may run only while this test body
    // does.
    int homes = 0, titles = 0;
    navigator().add(ScreenId::HomeScreen, {.build = [&](const Json&, const List<Json>&) {
                        ++homes;
                        auto home = std::make_unique<Scene>();
                        home->runEvery(0.1, throwError);
                        return home;
                    }});
    navigator().add(ScreenId::VersionCheckAndLoginScreen, {.build = [&](const Json&, const List<Json>&) {
                        ++titles;
                        auto title = std::make_unique<Scene>();
                        title->makeChild<ThrowingNode>(ThrowingNode::Drawn);
                        return title;
                    }});
    // The mail error leads to the home screen, whose timer throws after 0.1 seconds and leads to
    // the title. The title throws when drawn but has to stay. Five seconds leave time for many
    // more rounds, so counts of one prove that neither screen was built again.
    mail.runAfter(0, throwError);
    game.seconds(5);
    EXPECT_EQ(homes, 1);
    EXPECT_EQ(titles, 1);
    EXPECT_EQ(navigator().currentScreenId(), ScreenId::VersionCheckAndLoginScreen);
    game.misses("test error");
}

TEST_F(HandlerErrorsTest, AnErrorInAReplyHandlerUnblocksItsButton) {
    Button& asks = openMail().makeChild<Button>("", "", Size{50, 50});
    // Being optional lets the blocker be created inside the tracked handler, which ties it to the
    // button, and outlive that handler until reset() ends it.
    std::optional<TouchedControlBlocker> question;
    asks.runHandlerAndTrackControl([&] { question.emplace(); });
    EXPECT_FALSE(asks.isEnabledAndUnblocked());
    question->runExtendingBlock(throwError);
    question.reset();
    EXPECT_TRUE(asks.isEnabledAndUnblocked());
    game.misses("test error");
}

TEST_F(HandlerErrorsTest, AFailureOfThePilotIsRethrown) {
    // Unlike the errors above, this one must not be swallowed as a handler error, or a test whose
    // pilot failed would carry on.
    openMail().runAfter(0, [] { throw Pilot::Failure("nothing of that name"); });
    EXPECT_THROW(game.seconds(1), Pilot::Failure);
}

TEST(List, ReadingBeyondAListGivesABlankEntry) {
    const Context run({.isOffscreen = true});
    struct Record {
        int id = 0;
        std::string name = {};
    };
    List<Record> all{{1, "一"}, {2, "二"}, {3, "三"}};
    // Index 7, the largest std::size_t and a dereferenced end iterator all miss the three entries,
    // and each gives a blank name.
    EXPECT_EQ(all[7].name + all[std::size_t(-1)].name + std::ranges::find(all, 9, &Record::id)->name, "");
    // Writing to a blank entry must leave no trace: the next read beyond the end is blank again.
    std::ranges::find(all, 9, &Record::id)->name = "lost";
    EXPECT_EQ(all[3].name, "");
    EXPECT_TRUE(theLog().recentLinesContain("a list was read beyond its end"));
    EXPECT_EQ(all.find(2, &Record::id)->name, "二");
    EXPECT_FALSE(all.find(9, &Record::id));
    // The list's own find() is stricter than the end iterator: a miss tests false, and going
    // through it throws.
    EXPECT_THROW(all.find(9, &Record::id)->name.clear(), std::out_of_range);

    // Erasing at the end, or from a start beyond it, removes nothing.
    all.erase(std::ranges::find(all, 9, &Record::id));
    all.erase(all.begin() + 7, all.end());
    EXPECT_EQ(all.size(), 3u);
    std::string seen;
    for (const Record& one : all) {  // Handlers may change the list in such a loop.
        seen += one.name;
        // Dropping the last entry during the first pass leaves one more to visit, so the names
        // gathered are the first two.
        if (one.id == 1) all.pop_back();
    }
    EXPECT_EQ(seen, "一二");
    std::ranges::sort(all, std::greater(), &Record::id);
    // The sort leaves ids 2, 1, and an insert position beyond the end appends, giving 2, 1, 4 and
    // so 200 + 10 + 4 = 214.
    all.insert(all.begin() + 9, {4, "四"});
    EXPECT_EQ(all.front().id * 100 + all[1].id * 10 + all.back().id, 214);
    // Three entries remain, so the last two calls meet an empty list and must do nothing.
    for (int i = 0; i < 5; ++i) all.pop_back();
    EXPECT_EQ(all.back().id, 0);
    EXPECT_THROW(List<Record*>().front(), std::out_of_range);
}
