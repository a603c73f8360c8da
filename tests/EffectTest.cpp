/*
 * Tests how effects play their clips: when events and end handlers are called, what interruption,
 * looping and cancelling do to them, and how descriptions are found. `EffectTest` supplies a scene
 * and small descriptions with known times. Its tests start clips whose handlers write into
 * `calls`, advance the time by `pass`, and compare the record, so both the calls and their order
 * count. The last two tests use the game's own effects instead.
 */
#include <gtest/gtest.h>

#include <set>

#include "TemporaryFolder.h"
#include "engine/Effect.h"
#include "engine/EffectDefinition.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/ParticleEffect.h"
#include "engine/SceneManager.h"
#include "engine/TaskScheduler.h"
#include "engine/Texture.h"
#include "tests/UiStand.h"

namespace {

// The tests rely on these numbers. Events are in seconds, while the lists in `body` alternate
// between a fraction of the clip and a value: "atk" reaches x = 100 at half of its 0.4 seconds.
// "hop" is another name for "atk", and a star stands for any ending.
const char* const effects = R"({
"default": {"seconds": 0.3},
"hero": {"parts": {"hand": [40, 10]}, "layers": [{"picture": "a"}], "movements": {
    "stand": {"seconds": 1, "loop": true},
    "atk":   {"seconds": 0.4, "events": {"atkEff": 0.2}, "body": {"x": [0, 0, 0.5, 100, 1, 0]}},
    "twice": {"seconds": 0.4, "events": {"atkEff": [0.1, 0.3], "step": 0.2}},
    "die":   {"seconds": 0.2, "stays": true, "body": {"fade": [0, 1, 1, 0]}},
    "hop":   "atk"}},
"spark":     {"seconds": 0.5, "events": {"atkEff": 0.1}},
"glow_*":    {"figure": "spark", "seconds": 1},
"glow_red_*": {"figure": "spark", "seconds": 2}
})";

// Provides a scene, effects of known lengths, and a record of the handlers that were called.
struct EffectTest : testing::Test {
    // The descriptions must be in the folder before an effect asks for them. A new scene becomes
    // current only when the pending changes are applied.
    EffectTest() {
        folder.put("effects/test.json", effects);
        auto made = std::make_unique<Scene>();
        scene = made.get();
        scenes().replaceAll(std::move(made));
        scenes().applyPendingChangesAndCalls();
    }
    Effect& add(const std::string& name) { return scene->addChild(std::make_unique<Effect>(name)); }
    // Returns a handler that appends its name and a space to `calls`.
    std::function<void()> note(const std::string& what) {
        return [this, what] { calls += what + " "; };
    }
    // Advances the time in steps, the last of which may be shorter: 0.12 seconds become 0.05, 0.05
    // and 0.02. The small limit prevents an extra step from rounding errors, and 0 seconds do
    // nothing. Destroyed nodes are released after every step.
    void pass(double seconds, double step = 0.05) {
        for (; seconds > 1e-6; seconds -= step) {
            taskScheduler().advanceTasks(std::min(step, seconds), std::min(step, seconds));
            context.service<DestroyedNodes>().clear();
        }
    }

    // Declared before the context, which uses the folder and must be destroyed first.
    TemporaryFolder folder;
    Context context{LaunchOptions{.dataFolder = folder, .assetsFolder = folder, .isOffscreen = true, .randomSeed = 1}};
    // Owned by the scene manager.
    Scene* scene = nullptr;
    std::string calls;
};

}  // namespace

TEST_F(EffectTest, TheNumberOfPictureCopiesPerClipIsLimited) {
    folder.put("effects/crowd.json",
               R"({"crowd": {"layers": [{"copies": 5}, {"copies": 3000000}, {"copies": 3000000}]}})");
    // The file was written after the fixture was set up, so the descriptions have to be read
    // again.
    effectLibrary().reloadDescriptions();
    int copies = 0;
    for (const EffectLayer& layer : effectLibrary().getOrDefault("crowd")->clips.at(0).layers)
        copies += layer.copyCount;
    // More than 5 shows that the huge layers are cut down rather than dropped, and the upper bound
    // holds for all layers of the clip together.
    EXPECT_GT(copies, 5);
    EXPECT_LT(copies, 10'000);
}

TEST_F(EffectTest, ClipEventsComeAtTheirTimesAndTheEndComesLast) {
    // Each case names the handlers it sets, the size of a step and the speed, then the calls
    // expected after 0.15 seconds and at the end. At double speed the event at 0.2 comes after 0.1
    // seconds. At speed 4 one step of 0.15 covers 0.6 seconds, so the whole clip passes at once
    // and must still keep its order. Handlers for events without a time are called too, before the
    // end.
    struct {
        const char* movement;
        std::vector<std::string> events;
        double step, speed;
        const char* after150ms;
        const char* inAll;
    } const cases[] = {
        {"atk", {"atkEff"}, 0.01, 1, "", "atkEff end "},
        {"atk", {"atkEff"}, 0.01, 2, "atkEff ", "atkEff end "},
        {"atk", {"atkEff"}, 0.15, 1, "", "atkEff end "},
        {"twice", {"atkEff", "step"}, 0.01, 1, "atkEff ", "atkEff step atkEff end "},
        {"twice", {"atkEff", "step"}, 0.15, 4, "atkEff step atkEff end ", "atkEff step atkEff end "},
        {"atk", {"atkEff", "nobody says when"}, 0.05, 1, "", "atkEff nobody says when end "},
        {"unheard of", {"atkEff"}, 0.05, 1, "", "atkEff end "},
        {"hop", {"atkEff"}, 0.05, 1, "", "atkEff end "},
    };
    for (const auto& c : cases) {
        calls.clear();
        ClipOptions how{.speedFactor = float(c.speed)};
        for (const std::string& event : c.events) how.eventHandlers[event] = note(event);
        Effect& hero = add("hero");
        scene->runAction(hero, playClip(c.movement, how), note("end"));
        // Callers may still be setting things up when `runAction` returns, so even an early event
        // has to wait for a later step.
        EXPECT_EQ(calls, "") << "a handler was called inside runAction";
        pass(0.15, c.step);
        EXPECT_EQ(calls, c.after150ms) << c.movement << " in steps of " << c.step;
        pass(1, c.step);
        EXPECT_EQ(calls, c.inAll) << c.movement << " in steps of " << c.step;
        // The next case starts with a fresh effect.
        hero.destroy();
    }
}

// Battles wait for these handlers, and would stop without them.
TEST_F(EffectTest, AnInterruptedClipStillCallsItsHandlersOnce) {
    Scope phase(scene);
    // Captured by reference below, because it gets its value only when a clip starts.
    TaskHandle running;
    const std::pair<const char*, std::function<void(Effect&)>> ways[] = {
        {"replaced", [&](Effect& hero) { phase.runAction(hero, playClip("die"), note("die")); }},
        {"replaced within a sequence",
         [&](Effect& hero) { phase.runAction(hero, sequence(playClip("die")), note("die")); }},
        {"stopped", [&](Effect&) { running.stop(); }},
        {"removed", [&](Effect& hero) { hero.destroy(); }},
    };
    // Interrupts once before the first step and once midway, both before the event at 0.2 seconds.
    for (const double before : {0.0, 0.1}) {
        for (const auto& [way, interrupt] : ways) {
            calls.clear();
            Effect& hero = add("hero");
            running =
                phase.runAction(hero, playClip("atk", {.eventHandlers = {{"atkEff", note("atkEff")}}}), note("end"));
            pass(before);
            interrupt(hero);
            // The interruption itself calls nothing. The outstanding handlers follow in a later
            // step.
            EXPECT_EQ(calls, "") << way;
            pass(1);
            // The handlers of the old clip come before those of its replacement. The other ways
            // start no new clip, so there is no "die".
            EXPECT_EQ(calls, std::string(way).starts_with("replaced") ? "atkEff end die " : "atkEff end ")
                << way << " after " << before;
        }
    }
}

TEST_F(EffectTest, NoHandlersAreCalledAfterTheOwnerEnds) {
    Scope phase(scene);
    Effect& hero = add("hero");
    // A step of 0.5 seconds covers the whole clip. The handler at 0.2 cancels the scope in the
    // middle of it, so the second "atkEff" at 0.3 and the end must not follow, although they are
    // due in the same step.
    phase.runAction(
        hero, playClip("twice", {.eventHandlers = {{"atkEff", note("atkEff")}, {"step", [&] { phase.cancelAll(); }}}}),
        note("end"));
    pass(1, 0.5);
    EXPECT_EQ(calls, "atkEff ");
}

TEST_F(EffectTest, ALoopingClipRepeatsItsEventsAndNeverEnds) {
    Effect& hero = add("hero");
    scene->runAction(
        hero,
        playClip("atk", {.isLooping = true, .eventHandlers = {{"atkEff", note("atkEff")}, {"other", note("other")}}}),
        note("end"));
    // Each step of 0.45 seconds goes beyond one round of 0.4. The event without a time is also
    // called once in each round.
    pass(0.9, 0.45);
    EXPECT_EQ(calls, "atkEff other atkEff other ");
    // Replacing the loop does not count as its end, so "end" stays out of the record.
    scene->runAction(hero, playClip("die"), note("die"));
    pass(1);
    EXPECT_EQ(calls, "atkEff other atkEff other die ");
}

TEST_F(EffectTest, ReplacingAClipContinuesTheSequenceAroundIt) {
    Effect& hero = add("hero");
    scene->runAction(hero, sequence(moveTo(0.1, {50, 0}), playClip("atk"), moveTo(0.1, {0, 0})), note("home"));
    // The first move takes 0.1 seconds, so "atk" is replaced 0.1 seconds after its start.
    pass(0.2);
    scene->runAction(hero, playClip("die"), note("die"));
    pass(0.3);
    // The sequence goes on with its last move at once and is home after 0.1 seconds, before the
    // 0.2 seconds of "die" are over.
    EXPECT_EQ(calls, "home die ");
    EXPECT_EQ(hero.position(), Point());
}

TEST_F(EffectTest, AttachmentsMoveWithTheEffectAndStayAboveItsLayers) {
    Effect& hero = add("hero");
    Node& hand = hero.attachmentNode("hand");
    // The place at rest, against which the movement is measured.
    const ScenePoint still = hand.toScene({});
    EXPECT_EQ((still - hero.sceneCenter()), (Point{40, 10}));
    // Asking again returns the same node, so that several users share it.
    EXPECT_EQ(&hand, &hero.attachmentNode("hand"));
    scene->runAction(hero, playClip("atk"));
    pass(0.2);
    EXPECT_FLOAT_EQ((hand.toScene({}) - still).x, 100);
    // Later children are drawn above earlier ones, and a new clip brings its own layers, so the
    // attachment must come last again.
    EXPECT_EQ(hand.parent()->children().back().get(), &hand) << "the layers of the new clip cover the attachment";

    // After another 0.2 seconds "atk" is over and the body is back at 0, which leaves only the
    // mirrored distance of the hand.
    hero.setMirrored(true);
    pass(0.2);
    EXPECT_FLOAT_EQ((hand.toScene({}) - hero.sceneCenter()).x, -40);
    // Mirroring moves the attachment to the other side but does not turn its contents around.
    EXPECT_GT(hand.transformToScene().a, 0) << "the attachment is mirrored";
    // The effect must go on without an attachment that someone else has destroyed.
    hand.destroy();
    pass(1);

    // An unknown part gives the centre of the effect and a line in the log, instead of a failure.
    EXPECT_EQ(hero.attachmentNode("tail").toScene({}), hero.sceneCenter());
    EXPECT_TRUE(theLog().recentLinesContain("no part \"tail\""));
}

TEST_F(EffectTest, TheIdleClipResumesUnlessTheLastPoseIsKept) {
    Effect& hero = add("hero");
    // The fade acts on the node that holds the layers and attachments, so its opacity shows the
    // pose.
    const Node& body = *hero.attachmentNode("hand").parent();
    scene->runAction(hero, playClip("die"));
    pass(1);
    // "die" has "stays", so it remains faded out long after its 0.2 seconds.
    EXPECT_EQ(body.opacity255(), 0) << "the last pose was not kept";
    scene->runAction(hero, playClip("atk"));
    pass(1);
    // "atk" does not stay, so the idle clip follows and the body is visible again.
    EXPECT_EQ(body.opacity255(), 255);
}

TEST_F(EffectTest, UnknownEffectsUseTheDefaultDescription) {
    // Twice, because the missing name must be logged only the first time while the handlers are
    // called each time.
    for (int i = 0; i < 2; ++i) {
        playEffectOnce(*scene, *scene, "nobody drew this",
                       {.onFinishedOrStopped = note("end"), .eventHandlers = {{"atkEff", note("atkEff")}}});
        pass(1);
    }
    EXPECT_EQ(calls, "atkEff end atkEff end ");
    const auto& lines = theLog().recentLines();
    EXPECT_EQ(std::count_if(lines.begin(), lines.end(),
                            [](auto& line) { return line.find("nobody drew this") != line.npos; }),
              1);
}

TEST_F(EffectTest, TheMostSpecificEffectDescriptionWins) {
    // "glow_red_1" fits both patterns, and the longer one has to win. The different lengths reveal
    // which description was used.
    for (const auto& [name, seconds] : {std::pair{"spark", 0.5}, {"glow_blue", 1.0}, {"glow_red_1", 2.0}}) {
        calls.clear();
        scene->runAction(add(name), playClip(), note("end"));
        // The end must come within 0.1 seconds of the expected time, on either side.
        pass(seconds - 0.1);
        EXPECT_EQ(calls, "") << name;
        pass(0.2);
        EXPECT_EQ(calls, "end ") << name;
    }
}

TEST_F(EffectTest, ShownEffectsAreDestroyedAtTheirEndOrWithTheirOwner) {
    const std::size_t before = scene->children().size();
    // The handler looks at the scene itself: the effect must already be gone when its end is
    // reported.
    playEffectOnce(*scene, *scene, "spark", {.onFinishedOrStopped = [&] {
        calls += scene->children().size() == before ? "end " : "too early ";
    }});
    pass(1);
    EXPECT_EQ(calls, "end ");

    Scope phase(scene);
    playEffectOnce(phase, *scene, "spark", {.onFinishedOrStopped = note("late")});
    loopEffect(phase, *scene, "spark", {.onFinishedOrStopped = note("never")});
    // By now the single effect is over and removed, so the one additional child is the loop.
    pass(1.2);
    EXPECT_EQ(scene->children().size(), before + 1);
    // Ending the owner removes the loop as well, but without calling its handler.
    phase.cancelAll();
    pass(0.1);
    EXPECT_EQ(scene->children().size(), before);
    EXPECT_EQ(calls, "end late ");
}

TEST_F(EffectTest, ParticlesPauseWhileTheirSceneIsCovered) {
    auto& sparks = scene->addChild(std::make_unique<ParticleEffect>(ParticleOptions{.lifeSeconds = 0.7f}));
    scene->runAction(sparks, playClip({}, {.isLooping = false}), note("end"));
    // 0.4 of the 0.7 seconds have passed when the other scene covers this one.
    pass(0.4);
    scenes().push(*scenes().topScene(), std::make_unique<Scene>());
    scenes().applyPendingChangesAndCalls();
    // These 2 seconds would be more than enough to end the particles if they did not pause.
    pass(2);
    EXPECT_EQ(calls, "");
    scenes().pop(scenes().topScene());
    scenes().applyPendingChangesAndCalls();
    // Makes 0.6 seconds of visible time, still short of the end. The next 0.2 go beyond it.
    pass(0.2);
    EXPECT_EQ(calls, "");
    pass(0.2);
    EXPECT_EQ(calls, "end ");
}

// Misspelt names of effects, tints and pictures appear in the log.
TEST(Effects, EveryEffectOfTheGameHasADescription) {
    const TemporaryFolder folder;
    Context context{LaunchOptions{.dataFolder = folder, .isOffscreen = true, .randomSeed = 1}};
    std::vector<std::string> names;
    for (const std::string& file : files().relativePathsDirectlyIn("effects", ".json")) {
        const Json lines = Json::parse(files().read(file).value_or(""));
        EXPECT_TRUE(lines.isWellFormed()) << file << ": " << lines.parseError();
        // "tints" lies beside the effects in these files but is not one of them.
        for (const auto& [name, says] : lines.entries())
            if (name.toString() != "tints") names.push_back(name.toString());
    }
    // If the files were not found, the checks below would have nothing to do and would pass.
    ASSERT_GT(names.size(), 100u);
    // The columns in which the game's tables name effects.
    const std::pair<const char*, std::vector<const char*>> tables[] = {
        {"data_effect_effect", {"effectName"}},
        {"data_buff_buff", {"special"}},
        {"data_battleskill_battleskill", {"beEffect", "beEffect2"}},
        {"data_drama_drama", {"anim"}},
        {"data_field_field", {"cloud_live_anim", "cloud_die_anim"}},
    };
    for (const auto& [table, columns] : tables)
        for (const Json row :
             Json::parseLines(files().read(std::string("tables/") + table + ".jsonl").value_or(""), table))
            for (const char* column : columns)
                if (const std::string name = row[column].toString(); name.size() > 1) names.push_back(name);

    auto made = std::make_unique<Scene>();
    Scene& scene = *made;
    scenes().replaceAll(std::move(made));
    scenes().applyPendingChangesAndCalls();
    // A name can occur several times, so each occurrence needs its own end.
    std::multiset<std::string> unfinished(names.begin(), names.end());
    for (const std::string& name : names) {
        // Erases one occurrence by its iterator, since erasing by value would remove them all. The
        // handler refers to the name in `names`, which therefore must not change any more.
        playEffectOnce(scene, scene, name, {.onFinishedOrStopped = [&] { unfinished.erase(unfinished.find(name)); }});
        for (const AnimationClip& movement : effectLibrary().getOrDefault(name)->clips)
            for (const EffectLayer& layer : movement.layers)
                if (!layer.pictureName.empty())
                    textures().pictureSize(layer.pictureName);  // This logs what is missing.
    }
    // An effect that needs more than 30 seconds counts as endless.
    for (int second = 0; second < 30; ++second) taskScheduler().advanceTasks(1, 1);
    for (const std::string& name : unfinished) ADD_FAILURE() << name << " does not end";
    // The log must be empty, so each remaining line is a failure of its own.
    for (const std::string& line : theLog().recentLines()) ADD_FAILURE() << line;
}

TEST(Effects, EffectClipsShowTheirFirstFrameAtOnceWithoutEvents) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    auto& card = screen.makeChild<Effect>("card");
    // Opacity and width of the first layer are enough to tell the frames apart.
    const auto look = [&] {
        return std::pair(card.children().front()->opacity255(), card.children().front()->scaleX());
    };
    // Lets the idle clip settle before its look is taken for comparison.
    game.frames(3);
    const auto rest = look();
    int told = 0;
    screen.runAction(card, playClip("born", {.eventHandlers = {{"atkEff", [&] { ++told; }}}}));
    // No frame has run since the clip started, so `runAction` itself must have shown the first
    // picture. The handler still has to wait.
    EXPECT_NE(look(), rest);
    EXPECT_EQ(told, 0);
    game.seconds(3);
    EXPECT_EQ(told, 1);
}
