// Measures the client's performance and prints a line for each value: its name, the result, the limit, and "within" or
// "over".
#include <SDL.h>
#include <dlfcn.h>
#include <spdlog/spdlog.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <ctime>
#include <filesystem>
#include <fstream>

#include "engine/App.h"
#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/ListView.h"
#include "engine/Picture.h"
#include "engine/Random.h"
#include "engine/SceneManager.h"
#include "engine/Text.h"
#include "game/Bag/BagScene.h"
#include "game/Battle/BattleScene.h"
#include "game/Player/Bag.h"

// This must be the last include, because the headers above define macros for names that it declares.
#include <simdjson.h>

namespace {

// The steady clock never jumps when the system time is set, so differences between two calls are
// never negative.
double nowSeconds() {
    using namespace std::chrono;
    return duration<double>(steady_clock::now().time_since_epoch()).count();
}

// How many times as long `measured` takes as `reference`. They run alternately and the shortest run of each counts,
// because disturbances only make a run longer.
template <class A, class B>
double ratio(const A& measured, const B& reference, int turns) {
    // Both start far above any real run, so the first turn replaces them.
    double best[2] = {1e9, 1e9};
    for (int i = 0; i < turns; ++i) {
        double start = nowSeconds();
        // The measured side must run first in each turn: a reference may draw the geometry that
        // the measured side has just recorded.
        measured();
        best[0] = std::min(best[0], nowSeconds() - start);
        start = nowSeconds();
        reference();
        best[1] = std::min(best[1], nowSeconds() - start);
    }
    // With 2.6 ms as the best measured run and 2 ms as the best reference, this gives 1.3.
    return best[0] / best[1];
}

// The limit itself still counts as within. A result that is not valid prints "over" however small
// it is, which lets a caller add a second condition, such as no drawn frames. An infinite result,
// which stands for a failed run, is over too.
void printResult(const char* name, double result, double limit, const char* unit, const std::string& note = {},
                 bool isValid = true) {
    fmt::print("{:<44}{:>8.2f} {:<4}{:<22}{:>7.2f} {:<4}{}\n", name, result, unit, note, limit, unit,
               isValid && result <= limit ? "within" : "over");
    // Shows each line at once, even if the output goes to a pipe, since the next measurement can
    // take seconds.
    std::fflush(stdout);
}

// The geometry that the engine passes to SDL, recorded so that it can be drawn without the engine.
struct Batch {
    // The batch does not own the texture, so it can be drawn only while the engine keeps that
    // texture alive. Vertices and indices are copies, because the caller's arrays need not outlive
    // the call.
    SDL_Texture* texture;
    std::vector<SDL_Vertex> vertices;
    std::vector<int> indices;
};
// Null means that nothing is recorded. It is set just around a call of drawFrame and points to a
// local vector of the measuring function, so it has to be reset before that vector goes away.
std::vector<Batch>* recording = nullptr;

}  // namespace

// These two functions replace those of SDL's library.
extern "C" int SDL_RenderGeometry(SDL_Renderer* renderer, SDL_Texture* texture, const SDL_Vertex* vertices, int count,
                                  const int* indices, int indexCount) {
    // RTLD_NEXT finds the next definition after this one, which is SDL's own. Looking up the plain
    // name would find this function again and recurse. The result is kept, so the lookup happens
    // once.
    static const auto real = reinterpret_cast<decltype(&SDL_RenderGeometry)>(dlsym(RTLD_NEXT, "SDL_RenderGeometry"));
    // drawWithoutEngine passes through here as well. It runs while recording is null; otherwise it
    // would append to the vector that it is iterating over.
    if (recording) recording->push_back({texture, {vertices, vertices + count}, {indices, indices + indexCount}});
    return real(renderer, texture, vertices, count, indices, indexCount);
}

// The dummy video driver cannot wake SDL up, so SDL would poll every millisecond. Real drivers let it sleep.
extern "C" int SDL_WaitEventTimeout(SDL_Event*, int milliseconds) {
    // Sleeps for the whole time and then returns 0, SDL's answer for a timeout without an event.
    // Nothing is ever written to the event.
    SDL_Delay(Uint32(milliseconds));
    return 0;
}

namespace {

// A scene with 300 pictures and 120 texts that all change in each frame.
struct MovingNodesScene : Scene {
    MovingNodesScene() {
        const char* const names[] = {"seal/red", "seal/jade", "badge", "button/round", "icon/frame_3", "avatar"};
        // Each of the six names serves 50 pictures in a row: i = 49 still takes the first, i = 50
        // the second, i = 299 the last. Changing the count of pictures or names means changing the
        // 50 too.
        for (int i = 0; i < 300; ++i) pictures.push_back(&makeChild<Picture>(names[i / 50], Size{48, 48}));
        for (int i = 0; i < 120; ++i)
            texts.push_back(&makeChild<Text>("", TextStyle{.fontSize = 20, .shadowColor = {0, 0, 0, 150}}));
        // Gives the texts their first content and all nodes their first place, so the scene is
        // complete before any frame.
        step();
    }
    // Advances every node by one step. The number in each text grows by 7 per step, so no text is
    // the same as in the step before: at time 1 the text with i = 2 shows 7 + 262 = 269, at time 2
    // it shows 276.
    void step() {
        ++time;
        const auto place = [this](std::size_t i, float speed) {
            const float t = float(time) * speed + float(i);
            // The sines keep x between 40 and 600 and y between 40 and 920, so on a screen of 640
            // x 960 the centres never leave it and no node is skipped for that reason.
            return Point{320 + 280 * std::sin(t * 1.3f), 480 + 440 * std::sin(t)};
        };
        for (std::size_t i = 0; i < pictures.size(); ++i) pictures[i]->setPosition(place(i, 0.01f));
        for (std::size_t i = 0; i < texts.size(); ++i) {
            texts[i]->setText("气血 " + std::to_string(std::size_t(time) * 7 + i * 131));
            // The scale swings between 0.8 and 1.2.
            texts[i]->setScale(1 + 0.2f * std::sin(float(time) * 0.1f + float(i)));
            texts[i]->setPosition(place(i, 0.02f));
        }
    }
    std::vector<Picture*> pictures;
    std::vector<Text*> texts;
    int time = 0;
};

// Draws recorded geometry without the engine.
void drawWithoutEngine(const std::vector<Batch>& batches) {
    // An SDL texture works only with the renderer that created it, so the recorded batches need
    // the engine's renderer.
    SDL_Renderer* renderer = textures().renderer();
    SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
    SDL_RenderClear(renderer);
    for (const Batch& batch : batches)
        SDL_RenderGeometry(renderer, batch.texture, batch.vertices.data(), int(batch.vertices.size()),
                           batch.indices.data(), int(batch.indices.size()));
    SDL_RenderPresent(renderer);
}

// Compares a frame by the engine with drawing the same geometry directly. What remains above 1 is
// the engine's own work: moving nodes, laying out texts and collecting vertices.
void measureMovingNodes() {
    const Context context(LaunchOptions{.isOffscreen = true, .randomSeed = 1});
    app();
    auto made = std::make_unique<MovingNodesScene>();
    // The reference stays valid after the move below, since moving a unique_ptr leaves the scene
    // at its address.
    MovingNodesScene& crowd = *made;
    scenes().replaceAll(std::move(made), 0);
    app().runFrame();
    app().drawFrame();
    std::vector<Batch> batches;
    const auto frame = [&] {
        crowd.step();
        // Without this the batches of earlier frames would pile up, and the reference would draw
        // more than one frame's geometry. The copying into batches is part of the measured time.
        batches.clear();
        recording = &batches;
        app().drawFrame();
        recording = nullptr;
    };
    const double figure = ratio(
        frame, [&] { drawWithoutEngine(batches); }, 200);
    printResult("a frame of 300 pictures and 120 texts", figure, 1.3, "x");
}

// A list of 10,000 rows that counts how many row nodes it was asked to make. Rows are made without
// content and get their text from fillRow, so the same node can serve another index later.
struct LongListScene : Scene {
    LongListScene() : list(makeChild<ListView>(size())) {
        list.setRows({.rowCount = [] { return 10'000; },
                      .makeRow =
                          [this] {
                              // measureLongList compares this count with the number of rows that
                              // fit on the screen.
                              ++rows;
                              auto row = std::make_unique<Node>(Size{600, 110});
                              row->makeChild<Picture>("row/parchment", Size{600, 106}).setPosition({300, 55});
                              row->makeChild<Picture>("icon/frame_3", Size{80, 80}).setPosition({60, 55});
                              row->makeChild<Text>("", TextStyle{.color = rgb(0x402a18)}).setPosition({240, 70});
                              row->makeChild<Button>("button/jade", "使用").setPosition({500, 55});
                              return row;
                          },
                      .fillRow =
                          [](Node& row, int index) {
                              // Index 2 is the text because makeRow adds it as the third child.
                              // The cast is unchecked, so a child inserted before it in makeRow
                              // requires a new index here.
                              static_cast<Text&>(*row.children()[2]).setText("第" + std::to_string(index) + "件宝物");
                          }});
    }
    ListView& list;
    int rows = 0;
};

// Measures the processor time used while nothing changes. Unlike the other measurements it does
// not run offscreen, and it calls runFrame alone, so the app decides itself whether to draw and
// how long to wait.
void measureUnchangedScreen() {
    const Context context(LaunchOptions{.randomSeed = 1});
    scenes().replaceAll(app().isReady() ? std::make_unique<LongListScene>() : nullptr, 0);
    // One second for the screen to settle, so that loading and the first frames stay out of the
    // figures below.
    for (double end = nowSeconds() + 1; nowSeconds() < end;) app().runFrame();
    const int before = app().drawnFrameCount();
    const double start = nowSeconds();
    // std::clock counts the processor time of this process, not the time spent asleep. 0.03 s of
    // it in 3 s of real time make a share of 1 %.
    const std::clock_t busy = std::clock();
    while (nowSeconds() < start + 3) app().runFrame();
    const double share = 100 * double(std::clock() - busy) / CLOCKS_PER_SEC / (nowSeconds() - start);
    const int drawn = app().drawnFrameCount() - before;
    // A single drawn frame makes the result "over", even if the share is small.
    printResult("an unchanged screen", share, 1, "%", fmt::format("of a core, {} drawn", drawn), drawn == 0);
}

// Compares drawing the list after a scroll with drawing it again unmoved, and checks that rows are
// reused and not made anew.
void measureLongList() {
    const Context context(LaunchOptions{.isOffscreen = true, .randomSeed = 1});
    app();
    auto made = std::make_unique<LongListScene>();
    LongListScene& scene = *made;
    scenes().replaceAll(std::move(made), 0);
    app().runFrame();
    // The 110 is the row height from makeRow. The 2 covers the fraction lost in rounding and a row
    // cut off at the edge: a height of 960 gives 8 + 2 = 10.
    const int visible = int(scene.list.size().height / 110) + 2;
    float offset = 0;
    const double figure = ratio(
        [&] {
            // 300 turns scroll by 6,900, which is about 62 rows. A list that made a node for each
            // new row would exceed the permitted count by far.
            scene.list.setOffset({0, offset += 23});
            app().drawFrame();
        },
        [] { app().drawFrame(); }, 300);
    printResult("scrolling a list of 10,000 rows", figure, 1.1, "x", fmt::format("{} rows for {}", scene.rows, visible),
                scene.rows <= visible + 4);
}

// A reply of one megabyte, similar to a list of heroes.
std::string compressedReply() {
    Random chance;
    std::string json = R"({"0":"","1":[)";
    // The size is checked before each hero is added, so the text ends up at most one hero beyond a
    // million bytes.
    for (int i = 0; json.size() < 1'000'000; ++i) {
        const auto any = [&](int most) { return chance.between(0, most); };
        json += fmt::format(
            R"({}{{"objId":{},"resId":{},"level":{},"star":{},"exp":{},"name":"英雄{}","base":[{},{},{},{}],)"
            R"("props":[{{"idx":{},"val":{}}},{{"idx":{},"val":{}}}],"rate":0.{}}})",
            i ? "," : "", any(60000) * 1000, any(900), any(100), any(6), any(60000), any(900), any(9000), any(9000),
            any(9000), any(9000), any(80), any(3000), any(80), any(3000), any(100));
    }
    return zlibCompress(json + "]}");
}

// Both sides unpack the same bytes, so the ratio covers unpacking and parsing together, not
// parsing alone.
void measureReplyParsing() {
    const Context context(LaunchOptions{.isOffscreen = true, .randomSeed = 1});
    const std::string packed = compressedReply();
    simdjson::dom::parser parser;
    std::size_t found = 0;
    // Adding up the list sizes uses both results, so the work can't be optimized away. The sum
    // also shows below that heroes were found at all.
    const double figure = ratio([&] { found += Json::parse(*zlibDecompress(packed))["1"].listSize(); },
                                [&] { found += parser.parse(*zlibDecompress(packed))["1"].get_array().size(); }, 100);
    printResult("a compressed reply of 1 MB", figure, 3, "x", {}, found > 0);
}

// From the reply to the first frame.
void measureFullBag() {
    const Context context(LaunchOptions{.isOffscreen = true, .randomSeed = 1});
    app();
    // Returns a function that opens a bag with that many entries. The text is built here and
    // captured, so making it is not part of the measured time, while parsing it is.
    const auto opening = [](int entries) {
        std::string items;
        // The ids repeat after 35 entries and run from 162 to 196, so both bags draw on a small
        // set of things and differ mainly in length. Entry 36 has id 162 again, with a count of
        // 36.
        for (int i = 0; i < entries; ++i)
            items += fmt::format(R"({}{{"itemId": {}, "itemCnt": {}}})", i ? "," : "", 162 + i % 35, i + 1);
        return [lists = "[[" + items + "], [], []]"] {
            bag().loadPagesOrMarkOutdated(Json::parse(lists));
            scenes().replaceAll(std::make_unique<BagScene>(0), 0);
            app().runFrame();
            app().drawFrame();
        };
    };
    // The bag has a hundred times as many entries but may take only 1.2 times as long, so the cost
    // of opening must hardly depend on the count.
    printResult("opening a bag of 2,000 things, not of 20", ratio(opening(2000), opening(20), 50), 1.2, "x");
}

// A battle with a recorded reply. The 99th percentile of its frame times is compared with drawing the same geometry
// without the engine, so that a slow or busy machine affects both.
void measureBattleFrames() {
    const Context context(LaunchOptions{.isOffscreen = true, .randomSeed = 1});
    app();
    // Set by showResult when the battle ends, which stops the loop below. The callback holds a
    // reference to it.
    bool over = false;
    const Json reply = Json::parse(Files::readFileAt("standin/replies/battle.pve@id=1.json").value_or(""));
    scenes().replaceAll(
        std::make_unique<BattleScene>(BattleOptions{.kind = BattleKind::ContestBattle,
                                                    .firstWaveReply = reply,
                                                    .showResult = [&](BattleScene&, const Json&) { over = true; }}),
        0);
    const auto timeOf = [](const auto& what) {
        const std::clock_t start = std::clock();  // The time of other processes does not count.
        what();
        return 1000.0 * double(std::clock() - start) / CLOCKS_PER_SEC;
    };
    std::vector<double> frames, plain;
    std::vector<Batch> batches;
    while (!over) {
        frames.push_back(timeOf([] {
            const int drawn = app().drawnFrameCount();
            app().runFrame();
            if (drawn == app().drawnFrameCount())
                app().drawFrame();  // In an offscreen run it does not draw every frame.
        }));
        // The frame is drawn once more for recording, outside timeOf, so the copying does not
        // count as the engine's time.
        batches.clear();
        recording = &batches;
        app().drawFrame();
        recording = nullptr;
        plain.push_back(timeOf([&] { drawWithoutEngine(batches); }));
    }
    // Sorts in place and returns the 99th percentile: of 400 times it takes index 396, the fourth
    // longest. It needs at least one time.
    const auto slow = [](std::vector<double>& times) {
        std::ranges::sort(times);
        return times[times.size() * 99 / 100];
    };
    const double figure = slow(frames) / slow(plain);
    // The middle element is the median only because slow has already sorted the frames above.
    printResult("a frame of a battle at 640 x 960", figure, 1.3, "x",
                fmt::format("{:.1f} ms usual, {:.1f} at most", frames[frames.size() / 2], slow(frames)));
}

// Both values are infinite if the run failed, so any limit reports it as over.
struct ClientRun {
    double seconds, megabytes;
};

// Runs the client with a pilot script.
ClientRun runClient(const std::string& client, const std::string& script) {
    // The process id keeps the folders of simultaneous benchmark runs apart.
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("client-bench-{}", ::getpid());
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "script.txt") << script;
    const double start = nowSeconds();
    const pid_t child = ::fork();
    // execl returns only if it fails. _exit then ends the child without running the parent's exit
    // handlers or writing its buffered output a second time. The status 127 makes the parent treat
    // the run as failed.
    if (child == 0) {
        ::execl(client.c_str(), client.c_str(), "--standin", "--offscreen", "--data", folder.c_str(), "--shots",
                folder.c_str(), "--pilot", (folder / "script.txt").c_str(), nullptr);
        ::_exit(127);
    }
    int status = 0;
    // wait4 reports the usage of this one child. The total for all children would keep the largest
    // memory use of earlier runs.
    rusage used{};
    ::wait4(child, &status, 0, &used);
    const double seconds = nowSeconds() - start;
    std::filesystem::remove_all(folder);
    // The folder is already removed here, so a failed run leaves nothing behind either.
    if (status != 0) return {INFINITY, INFINITY};
    // Linux gives ru_maxrss in units of 1,024 bytes, so 122,880 becomes 120 MB.
    return {seconds, double(used.ru_maxrss) / 1024};
}

}  // namespace

int main(int, char** words) {
    // These must be set before SDL starts. The 1 replaces a value from the user's environment, and
    // the client started by runClient inherits both.
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    spdlog::set_level(spdlog::level::err);
    // The client is expected beside this program. If words[0] has no folder, the path is relative
    // to the working folder.
    const std::string client = std::filesystem::path(words[0]).parent_path() / "client";

    measureMovingNodes();
    measureUnchangedScreen();
    measureLongList();
    measureReplyParsing();
    measureFullBag();
    measureBattleFrames();
    double start = INFINITY;
    // The shortest of five runs counts. A failed run is infinite and drops out, unless all of them
    // fail.
    for (int i = 0; i < 5; ++i) start = std::min(start, runClient(client, "monkey 1").seconds);
    printResult("from the start to the first touch", start, 0.5, "s");
    const auto startScript = Files::readFileAt("tests/pilot/start.txt");
    printResult("memory with one full screen", startScript ? runClient(client, *startScript).megabytes : INFINITY, 120,
                "MB");
}
