/*
 * Throws exceptions from every kind of place listed here, such as timers, answers, taps, drawing
 * and building a screen, and checks that the game goes on. A mistake leads from the open screen to
 * the main menu, and if that fails as well, to the title, where the player stays. Timers outside
 * the failed screen must keep running. A failure of the test pilot is the exception and must get
 * through. The last test covers the lists, which give a blank record instead of reading past their
 * end.
 */
#include "data/Player.h"
#include "engine/Carefully.h"
#include "engine/Log.h"
#include "engine/Soon.h"
#include "game/Core/Navigator.h"
#include "net/requests/Account.h"
#include "tests/TestGame.h"

namespace {

// As it never returns, a builder that only calls it needs no return value.
[[noreturn]] void slip() {
    throw std::runtime_error("a slip");
}

// Wherever it is, it goes wrong there.
struct Careless : Node {
    enum Where { Entering, Leaving, Drawn, Touched } where;
    // It fills the screen and takes touches, so the touch at {1, 1} reaches it.
    explicit Careless(Where there) : Node({640, 960}), where(there) { setTouchable(true); }
    void onEnter() override { happens(Entering); }
    void onExit() override { happens(Leaving); }
    void draw(Painter&) override { happens(Drawn); }
    // The comma runs happens() first; `true` is returned only if that did not throw.
    bool touchBegan(const Touch&) override { return happens(Touched), true; }
    void happens(Where here) const {
        if (here == where) slip();
    }
};

struct MistakesTest : testing::Test {
    TestGame game;

    // The returned scene belongs to the stage, so the reference is good only until the screen
    // changes.
    Scene& openMail() {
        game.open(GAME_STATE::STATE_MAIL);
        touch();  // the player goes on by himself
        return *stage().scene();
    }
    void touch() {
        stage().touch(Touch::Phase::Began, {1, 1});
        stage().touch(Touch::Phase::Ended, {1, 1});
    }
};

}  // namespace

TEST_F(MistakesTest, AMistakeAnywhereCostsTheScreenAndNothingElse) {
    // Each case gets the open mail screen and must cause a mistake, at once or within the 600
    // frames of the loop below.
    const std::pair<const char*, std::function<void(Scene&)>> cases[] = {
        {"a timer", [](Scene& on) { on.after(0.1, slip); }},
        {"the end of an action", [](Scene& on) { on.run(on, wait(0.1), slip); }},
        {"a notice",
         [](Scene& on) {
             on.on("news", slip);
             post("news");
         }},
        {"what comes soon", [](Scene& on) { soon(on, slip); }},
        {"an answer", [](Scene& on) { send(on, request::playerInfo, {}, {.then = [](const Value&) { slip(); }}); }},
        {"a button",
         [this](Scene& on) {
             // The high `z` puts the button above the contents of the mail screen, so that the tap
             // reaches it.
             auto& button = on.add(std::make_unique<Button>("", "", Size{50, 50}), {.at = Point{300, 500}, .z = 99});
             button.setName("careless");
             button.setTap(slip);
             game.tap("careless");
         }},
        {"a screen that cannot be built",
         [](Scene&) {
             const auto build = [](const Value&, const List<Value>&) -> std::unique_ptr<Scene> { slip(); };
             // Replaces the builder of a real screen, so the mistake happens in the middle of a
             // change of screens.
             navigator().add(GAME_STATE::STATE_SUBMAP, {.build = build});
             navigator().changeState(GAME_STATE::STATE_SUBMAP);
         }},
        {"a node that enters", [](Scene& on) { on.make<Careless>(Careless::Entering); }},
        {"one that leaves", [](Scene& on) { on.make<Careless>(Careless::Leaving).remove(); }},
        {"one that is drawn", [](Scene& on) { on.make<Careless>(Careless::Drawn); }},
        {"one that is touched",
         [this](Scene& on) {
             on.make<Careless>(Careless::Touched);
             touch();
         }},
        {"nothing where something was looked for",
         [](Scene& on) { on.after(0.1, [] { player().heroes().find("nobody")->name(); }); }},
        {"something that is gone", [](Scene& on) { on.after(0.1, [] { Ref<Node>()->remove(); }); }},
    };
    int others = 0;
    // This timer does not belong to the mail screen, so it must outlive the mistake.
    Scope other;
    other.every(0.1, [&] { ++others; });
    for (const auto& [what, happens] : cases) {
        Scene& mail = openMail();
        others = 0;
        happens(mail);
        // Stops as soon as the main menu is reached; the limit only ends a case in which that
        // never happens.
        for (int i = 0; i < 600 && navigator().currentState() != GAME_STATE::STATE_MAIN_MENU; ++i) game.frames(1);
        EXPECT_EQ(navigator().currentState(), GAME_STATE::STATE_MAIN_MENU) << what;
        game.seconds(0.5);
        // Half a second has room for five ticks of 0.1; asking for four leaves one to spare for
        // rounding.
        EXPECT_GE(others, 4) << what;
    }
    game.misses("a mistake on MailScene: std::runtime_error: a slip").misses("there is no such");
}

// Then it would begin again and again.
TEST_F(MistakesTest, WhereHomeFailsThePlayerBeginsAtTheTitleAndStaysThere) {
    Scene& mail = openMail();
    int homes = 0, titles = 0;
    navigator().add(GAME_STATE::STATE_MAIN_MENU, {.build = [&](const Value&, const List<Value>&) {
                        ++homes;
                        auto home = std::make_unique<Scene>();
                        // Home can be built but fails a moment later. The title below fails
                        // whenever it is drawn.
                        home->every(0.1, slip);
                        return home;
                    }});
    navigator().add(GAME_STATE::STATE_VERSIONCHECK, {.build = [&](const Value&, const List<Value>&) {
                        ++titles;
                        auto title = std::make_unique<Scene>();
                        title->make<Careless>(Careless::Drawn);
                        return title;
                    }});
    mail.after(0, slip);
    // Long enough for many rounds if the screens kept replacing each other; each must have been
    // built just once.
    game.seconds(5);
    EXPECT_EQ(homes, 1);
    EXPECT_EQ(titles, 1);
    EXPECT_EQ(navigator().currentState(), GAME_STATE::STATE_VERSIONCHECK);
    game.misses("a slip");
}

TEST_F(MistakesTest, AMistakeBehindAQuestionHoldsItsButtonNoLonger) {
    Button& asks = openMail().make<Button>("", "", Size{50, 50});
    std::optional<Begun> question;
    // The question begins within the button's own handler, and from then on the button takes no
    // touches.
    asks.use([&] { question.emplace(); });
    EXPECT_FALSE(asks.takesTouches());
    // The exception must not come out here, and it must not keep the button held once the question
    // is gone.
    question->goOn(slip);
    question.reset();
    EXPECT_TRUE(asks.takesTouches());
    game.misses("a slip");
}

TEST_F(MistakesTest, APilotThatFailsWithinAHandlerIsHeard) {
    // Other exceptions in a handler are caught and cost the screen. This one must reach the test,
    // or a failed step of the pilot would pass unnoticed.
    openMail().after(0, [] { throw Pilot::Failure("nothing of that name"); });
    EXPECT_THROW(game.seconds(1), Pilot::Failure);
}

TEST(Records, GiveABlankBeyondTheirEnd) {
    const Context run({.offscreen = true});
    struct Record {
        int id = 0;
        std::string name = {};
    };
    List<Record> all{{1, "一"}, {2, "二"}, {3, "三"}};
    // An index past the end, a negative one turned into a huge one, and the end iterator all give
    // an empty name.
    EXPECT_EQ(all[7].name + all[std::size_t(-1)].name + std::ranges::find(all, 9, &Record::id)->name, "");
    // Writing to the blank is allowed but has no effect on what the next reader gets.
    std::ranges::find(all, 9, &Record::id)->name = "lost";
    EXPECT_EQ(all[3].name, "");
    EXPECT_TRUE(theLog().has("a list has no such"));
    // The list's own find() is stricter: its result can be tested, and using an empty one throws.
    EXPECT_EQ(all.find(2, &Record::id)->name, "二");
    EXPECT_FALSE(all.find(9, &Record::id));
    EXPECT_THROW(all.find(9, &Record::id)->name.clear(), std::out_of_range);

    // Erasing the end removes nothing, and a start beyond the end counts as the end, so all three
    // records remain.
    all.erase(std::ranges::find(all, 9, &Record::id));
    all.erase(all.begin() + 7, all.end());
    EXPECT_EQ(all.size(), 3u);
    std::string seen;
    for (const Record& one : all) {  // as a handler may do
        seen += one.name;
        // Removes the third record during the first round; the loop must notice and stop after the
        // second.
        if (one.id == 1) all.pop_back();
    }
    EXPECT_EQ(seen, "一二");
    std::ranges::sort(all, std::greater(), &Record::id);
    // A position beyond the end appends. After sorting, the ids are 2, 1 and now 4, which gives
    // 200 + 10 + 4 = 214.
    all.insert(all.begin() + 9, {4, "四"});
    EXPECT_EQ(all.front().id * 100 + all[1].id * 10 + all.back().id, 214);
    // Two more than there are records; the surplus calls do nothing.
    for (int i = 0; i < 5; ++i) all.pop_back();
    EXPECT_EQ(all.back().id, 0);
    // A list of pointers has no blank record to offer, so it throws instead.
    EXPECT_THROW(List<Record*>().front(), std::out_of_range);
}
