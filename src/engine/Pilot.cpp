/*
 * Plays a text script against the running game: runScript reads a file line by line, runCommand
 * picks the handler for each line, and the handlers call Pilot methods that search the scene, send
 * input and run frames. Some handlers, such as those for `if`, `try` and `repeat`, hand the rest
 * of their line back to runCommand. Each frame that Pilot runs goes through Pilot::runFrame, which
 * also records screenshots and looks for flicker. Expectations are polled between frames until
 * they hold or time runs out. Errors travel as exceptions: a Pilot::Failure can be ignored by a
 * script, a ScriptError cannot.
 */
#include "engine/Pilot.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "engine/App.h"
#include "engine/Clock.h"
#include "engine/Control.h"
#include "engine/Effect.h"
#include "engine/FlickerDetector.h"
#include "engine/Log.h"
#include "engine/PageView.h"
#include "engine/ParseFloat.h"
#include "engine/ReadabilityChecker.h"
#include "engine/SceneManager.h"
#include "engine/TaskScheduler.h"
#include "engine/Texture.h"

namespace {

constexpr double minSecondsBetweenTaps = 0.42;  // Buttons ignore a second tap that follows faster.
constexpr double maxSettleSeconds = 1;          // How long a screenshot waits for animations to end.

// A node of the current scene, and the area in which it is not clipped.
struct VisibleNode {
    // The pointer does not keep the node alive. Any frame may remove nodes, so a list of
    // VisibleNode must be used up before the next frame runs and collected again afterwards.
    Node* node;
    Rect area;
    bool isAnythingVisible() const { return area.width >= 1 && area.height >= 1; }
    // This is the middle of the unclipped part, so a touch on a node that is half scrolled out of
    // a list still lands on the part that shows.
    ScenePoint center() const { return {area.x + area.width / 2, area.y + area.height / 2}; }
};

// Adds the nodes in the order in which they are drawn.
void collectVisibleNodes(Node& node, const AffineTransform& parent, Rect window,
                         std::vector<VisibleNode>& visibleNodes) {
    // Returning here skips the children too, so a hidden or fully transparent node hides its whole
    // subtree from searches.
    if (!node.isVisible() || node.opacity255() <= 0) return;
    const AffineTransform transform = parent * node.transformToParent();
    // For a rotated node, this is the upright box around it, which is larger than the node itself.
    const Rect area = intersection(window, transform.boundingBoxOf({0, 0, node.size().width, node.size().height}));
    // The node's own area is computed before this, so the node limits its children but not itself.
    // `window` is a copy, so siblings are not affected.
    if (node.clipsChildren()) window = area;
    auto child = node.children().begin();
    // Children with a negative z-order are drawn behind their parent and must come before it in
    // the list. The split relies on the children being sorted by z-order. whyNotTouchable compares
    // positions in this list to tell what lies on top.
    for (; child != node.children().end() && (*child)->zOrder() < 0; ++child)
        collectVisibleNodes(**child, transform, window, visibleNodes);
    visibleNodes.push_back({&node, area});
    for (; child != node.children().end(); ++child) collectVisibleNodes(**child, transform, window, visibleNodes);
}

std::vector<VisibleNode> collectVisibleNodes() {
    std::vector<VisibleNode> visibleNodes;
    Scene* scene = scenes().topScene();
    // Without an active scene the list stays empty, so searches find nothing and waiting commands
    // keep running frames.
    if (scene && scene->isInActiveScene())
        collectVisibleNodes(*scene, {}, {0, 0, scene->size().width, scene->size().height}, visibleNodes);
    return visibleNodes;
}

// Returns the nodes with this name. If there are none, it returns those with this text, or else those whose text
// contains it.
std::vector<VisibleNode> findByNameOrText(const std::vector<VisibleNode>& visibleNodes, std::string_view nameOrText) {
    std::vector<VisibleNode> byName, byText, byPartOfText;
    for (const VisibleNode& visible : visibleNodes) {
        if (!visible.isAnythingVisible()) continue;
        const std::string text = visible.node->displayedText();
        if (visible.node->name() == nameOrText) byName.push_back(visible);
        if (text == nameOrText) byText.push_back(visible);
        if (text.find(nameOrText) != text.npos) byPartOfText.push_back(visible);
    }
    // With the texts “Start” and “Start again” on the screen, searching for “Start” finds only the
    // first, while “again” finds the second. A node whose name matches wins over both kinds of
    // text match.
    return !byName.empty() ? byName : !byText.empty() ? byText : byPartOfText;
}

std::string describe(const Node& node) {
    const std::string text = node.displayedText();
    // A node named `ok` that shows “Yes” becomes `ok “Yes”`, one without a name becomes `“Yes”`,
    // and one with neither becomes an empty string, which callers take as nothing to describe.
    return node.name() + (text.empty() ? "" : (node.name().empty() ? "“" : " “") + text + "”");
}

std::string describeNearestNamed(const Node& node) {
    for (const Node* named = &node; named; named = named->parent())
        if (const std::string description = describe(*named); !description.empty()) return description;
    return "a node without a name";
}

// Some buttons have no picture of their own and only make the node below them tappable.
bool isInvisibleButton(const Node& node) {
    const auto& children = node.children();
    return dynamic_cast<const Button*>(&node) && std::none_of(children.begin(), children.end(), [](const auto& child) {
               return child->isVisible() && child->size() != Size{};
           });
}

// Returns the reason why a touch does not reach the node, or "" if it does.
std::string whyNotTouchable(const VisibleNode& target, const std::vector<VisibleNode>& visibleNodes) {
    if (scenes().isScreenInputBlocked()) return "the input of the whole screen is blocked";
    bool isObserved = false;
    // The first node that does not merely observe touches decides the result, since the loop
    // returns at that node. Observers are skipped because they do not take the touch, but they are
    // enough if nothing else is there.
    for (const WeakRef<Node>& touched : scenes().touchableNodesAt(target.center())) {
        if (touched->observesTouches()) {
            isObserved = true;
            continue;
        }
        // This finds a node's place in the drawing order. A node that is not in the list gets the
        // end position and so counts as drawn above the target.
        const auto order = [&](const Node* node) {
            return std::find_if(visibleNodes.begin(), visibleNodes.end(),
                                [&](const VisibleNode& visible) { return visible.node == node; });
        };
        // The touch counts as reaching the target if it lands on a part of it, on an ancestor, on
        // something drawn beneath it (the target is then only a picture on top), or on an
        // invisible button laid over the parent that contains the target.
        const bool isReachable = touched->isSelfOrDescendantOf(*target.node) ||
                                 target.node->isSelfOrDescendantOf(*touched) ||
                                 order(touched.get()) < order(target.node) ||
                                 (isInvisibleButton(*touched) && target.node->isSelfOrDescendantOf(*touched->parent()));
        if (!isReachable) return "it is covered by " + describeNearestNamed(*touched);
        const auto* control = dynamic_cast<const Control*>(touched.get());
        // The control's own state is tested first, so that the message can tell a disabled control
        // from an enabled one whose input is blocked elsewhere.
        if (control && !control->isEnabled()) return describeNearestNamed(*touched) + " is disabled";
        if (control && !control->isEnabledAndUnblocked())
            return "the input of " + describeNearestNamed(*touched) + " is blocked";
        return {};
    }
    return isObserved ? "" : "nothing there accepts touches";
}

// The result points into the given text, which must outlive it. Removing `\r` lets scripts with
// Windows line ends work.
std::string_view trimmed(std::string_view text) {
    const auto first = text.find_first_not_of(" \t\r");
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

std::string_view withoutComment(std::string_view line) {
    // A `#` starts a comment only at the beginning or after a blank, so `see item#3 # check` keeps
    // `item#3` and loses just the last part.
    for (std::size_t i = line.find('#'); i != line.npos; i = line.find('#', i + 1))
        if (i == 0 || line[i - 1] == ' ' || line[i - 1] == '\t') return line.substr(0, i);
    return line;
}

// Thrown while a command parses its arguments. runCommand catches it and turns it into a
// ScriptError that shows the usage of the command.
struct InvalidArguments {};

// An error in the script itself, which the command `try` does not ignore.
struct ScriptError : Pilot::Failure {
    using Failure::Failure;
};

// Removes the last numbers from a line and returns them.
template <int Count>
std::array<float, Count> takeNumbers(std::string_view& rest, char separator = ' ') {
    std::array<float, Count> found{};
    // Numbers are taken from the end, so the text before them may contain blanks: for one number,
    // `Level up 5` yields 5 and leaves `Level up` in `rest`. With the separator `x`, `640x960`
    // yields 960 first, then 640, and leaves nothing.
    for (int i = Count - 1; i >= 0; --i) {
        const auto gap = rest.find_last_of(separator);
        const std::string_view word = gap == rest.npos ? rest : rest.substr(gap + 1);
        const auto [end, error] = parseFloat(word, found[std::size_t(i)]);
        // The whole word must be a number, so trailing characters as in `5s` are refused rather
        // than ignored.
        if (error != std::errc() || end != word.data() + word.size()) throw InvalidArguments();
        rest = gap == rest.npos ? std::string_view() : trimmed(rest.substr(0, gap));
    }
    return found;
}

// With `continueOnFailure`, a failure is printed and the script goes on with the next line.
void runScriptFile(Pilot& pilot, const std::string& file, bool continueOnFailure = false) {
    // The path is used as it stands, so a relative path in `play` starts at the working directory
    // and not at the folder of the calling script.
    std::ifstream script(file);
    if (!script) throw ScriptError(file + ": could not read the file");
    std::string line;
    for (int number = 1; std::getline(script, line); ++number) {
        // Each nested script puts its own place in front, so a failure reads like `a.txt:3: play
        // b.txt: b.txt:5: see Shop: ...`.
        const auto describeFailure = [&](const Pilot::Failure& failure) {
            return fmt::format("{}:{}: {}: {}", file, number, trimmed(line), failure.what());
        };
        try {
            pilot.runCommand(line);
        } catch (const ScriptError& error) {
            // This handler must come before the one for Pilot::Failure, its base class. Otherwise
            // the error would lose its type here, and `try` or `continueOnFailure` would swallow
            // it.
            throw ScriptError(describeFailure(error));
        } catch (const Pilot::Failure& failure) {
            if (!continueOnFailure) throw Pilot::Failure(describeFailure(failure));
            std::cerr << describeFailure(failure) << std::endl;
        }
    }
}

// Scripts contain coordinates for a screen of 640 x 960 points. On higher screens, points in the upper half keep their
// distance from the top.
Point fromDefaultScreen(Point defaultPoint) {
    constexpr float defaultHeight = 960;
    // The y coordinate grows upwards. On a screen 1136 points high, y = 900 becomes 900 + 1136 -
    // 960 = 1076 and stays 60 points below the top, while y = 200 stays 200 points above the
    // bottom.
    return {defaultPoint.x, defaultPoint.y > defaultHeight / 2
                                ? defaultPoint.y + scenes().topSceneSize().height - defaultHeight
                                : defaultPoint.y};
}

struct Command {
    // An empty usage means that the command takes no arguments. runCommand enforces this in both
    // directions.
    std::string_view name, usage;
    // This is a plain function pointer, so the lambdas in the table cannot capture anything and
    // work only with their parameters.
    void (*run)(Pilot& pilot, std::string_view rest);
};

const Command commands[] = {
    {"tap", "NAME|TEXT [beside NAME|TEXT]",
     [](Pilot& pilot, std::string_view rest) {
         constexpr std::string_view beside = " beside ";
         const auto at = std::min(rest.find(beside), rest.size());
         // For `Buy beside Sword`, `at` is 3 and the second part starts at 3 + 8 = 11. Without `
         // beside `, both positions are limited to the length of `rest`, which makes the second
         // part empty instead of letting substr throw.
         pilot.tap(rest.substr(0, at), rest.substr(std::min(at + beside.size(), rest.size())));
     }},
    {"see", "NAME|TEXT", [](Pilot& pilot, std::string_view rest) { pilot.expectVisible(rest); }},
    {"gone", "NAME|TEXT", [](Pilot& pilot, std::string_view rest) { pilot.expectGone(rest); }},
    {"until", "NAME|TEXT SECONDS",
     [](Pilot& pilot, std::string_view rest) {
         const auto [seconds] = takeNumbers<1>(rest);
         // After the number is taken, an empty rest means that the line named nothing to wait for.
         if (rest.empty()) throw InvalidArguments();
         pilot.waitUntilVisible(rest, seconds);
     }},
    {"type", "TEXT", [](Pilot& pilot, std::string_view rest) { pilot.typeText(std::string(rest)); }},
    {"drag", "X Y X Y",
     [](Pilot& pilot, std::string_view rest) {
         const auto [x, y, toX, toY] = takeNumbers<4>(rest);
         pilot.drag(fromDefaultScreen({x, y}), fromDefaultScreen({toX, toY}));
     }},
    {"wheel", "N", [](Pilot& pilot, std::string_view rest) { pilot.turnWheelAtCenter(takeNumbers<1>(rest)[0]); }},
    {"back", "", [](Pilot& pilot, std::string_view) { pilot.pressBack(); }},
    {"wait", "SECONDS", [](Pilot& pilot, std::string_view rest) { pilot.wait(takeNumbers<1>(rest)[0]); }},
    {"size", "WIDTHxHEIGHT",
     [](Pilot& pilot, std::string_view rest) {
         const auto [width, height] = takeNumbers<2>(rest, 'x');
         pilot.resizeWindow(int(width), int(height));
     }},
    {"shot", "FILE", [](Pilot& pilot, std::string_view rest) { pilot.settleAndSaveScreenshot(std::string(rest)); }},
    {"film", "FOLDER EVERY",
     [](Pilot& pilot, std::string_view rest) {
         const auto [every] = takeNumbers<1>(rest);
         // The interval is counted in frames and becomes a divisor in runFrame, so anything below
         // 1 has to be refused here.
         if (rest.empty() || every < 1) throw InvalidArguments();
         pilot.startRecordingScreenshots(std::string(rest), int(every));
     }},
    {"cut", "", [](Pilot& pilot, std::string_view) { pilot.stopRecordingScreenshots(); }},
    {"log", "TEXT", [](Pilot& pilot, std::string_view rest) { pilot.expectLogged(rest); }},
    {"monkey", "N", [](Pilot& pilot, std::string_view rest) { pilot.touchRandomly(int(takeNumbers<1>(rest)[0])); }},
    {"play", "FILE", [](Pilot& pilot, std::string_view rest) { runScriptFile(pilot, std::string(rest)); }},
    {"try", "COMMAND",
     [](Pilot& pilot, std::string_view rest) {
         try {
             pilot.runCommand(rest);
         } catch (const ScriptError&) {
             // Handlers are tried in order, so script errors leave here before the general handler
             // below can swallow them.
             throw;
         } catch (const Pilot::Failure&) {  // The script goes on without this command.
         }
     }},
    {"if", "NAME|TEXT then COMMAND",
     [](Pilot& pilot, std::string_view rest) {
         constexpr std::string_view then = " then ";
         // Splitting at the first ` then ` allows nesting: `if A then if B then tap C` tests A and
         // passes `if B then tap C` on. The test looks at the screen once and does not wait.
         const auto at = rest.find(then);
         if (at == rest.npos) throw InvalidArguments();
         if (pilot.isVisible(rest.substr(0, at))) pilot.runCommand(rest.substr(at + then.size()));
     }},
    {"repeat", "N COMMAND",
     [](Pilot& pilot, std::string_view rest) {
         const auto gap = std::min(rest.find(' '), rest.size());
         std::string_view count = rest.substr(0, gap);
         // `repeat 3 tap Next` runs ` tap Next` three times, and runCommand trims the leading
         // blank. A count of zero or less runs nothing, and a missing command is an empty line,
         // which does nothing.
         for (int times = int(takeNumbers<1>(count)[0]); times > 0; --times) pilot.runCommand(rest.substr(gap));
     }},
};

// Returns whether a sudden change of the picture is no fault:
// - Effects may flash, and so may a button while it is pressed.
// - A touch may replace the whole content between the upper and lower bars, as on a tab.
bool isIntendedChange(FlickerDetector::Kind kind, const Rect& area, double lastTouchAt) {
    constexpr double maxSecondsAfterTouch = 1;
    constexpr float maxScreenShare = 0.9f, minAreaShare = 0.3f;
    const bool followsTouch = theClock().realSecondsSinceStart() - lastTouchAt < maxSecondsAfterTouch;
    // A jump that covers 90% of the screen height or more is not excused by a touch at this point.
    if (kind == FlickerDetector::Kind::Jump && followsTouch &&
        area.height < scenes().topSceneSize().height * maxScreenShare)
        return true;
    const std::vector<VisibleNode> visibleNodes = collectVisibleNodes();
    return std::ranges::any_of(visibleNodes, [&](const VisibleNode& visible) {
        const bool isPressed = followsTouch && dynamic_cast<Button*>(visible.node);
        const bool mayFlash = isPressed || dynamic_cast<Effect*>(visible.node);
        if (!mayFlash || visible.area.height > scenes().topSceneSize().height * maxScreenShare) return false;
        const Rect overlap = intersection(visible.area, area);
        // The node must cover more than 30% of the changed area to explain it. In an area of 100 x
        // 100 points, an overlap of 60 x 60 is enough (3600 of 10000), but one of 50 x 50 is not.
        return overlap.width * overlap.height > area.width * area.height * minAreaShare;
    });
}

// Describes the smallest node that contains most of the area.
std::string describeNodeAt(const Rect& area) {
    const VisibleNode* found = nullptr;
    const std::vector<VisibleNode> visibleNodes = collectVisibleNodes();
    for (const VisibleNode& visible : visibleNodes) {
        const Rect overlap = intersection(visible.area, area);
        const bool containsMost = overlap.width * overlap.height > area.width * area.height * 0.8f;
        const float size = visible.area.width * visible.area.height;
        // With `<=`, a later node of equal size replaces an earlier one, so the node drawn on top
        // is named.
        if (containsMost && (!found || size <= found->area.width * found->area.height)) found = &visible;
    }
    return found ? describeNearestNamed(*found->node) : "";
}

}  // namespace

// Passes each drawn frame to the flicker detector.
class FlickerWatch {
public:
    std::optional<FlickerDetector::Finding> checkFrame() {
        // The exchange stores the current scene and returns that of the previous call, so the
        // detector is restarted just once per change of scene.
        if (std::exchange(scene_, WeakRef<Scene>(scenes().topScene())).get() != scenes().topScene())
            restart();  // A new scene looks different on purpose.
        // A pending change is drawn first, so that the pixels read below match the present state
        // of the scene.
        if (Node::sceneNeedsRedraw) app().drawFrame();
        // Reading pixels back is skipped if nothing was drawn since the last call. The detector
        // then gets the same image again, so a picture that stands still also counts as a frame.
        if (std::exchange(drawnFrames_, app().drawnFrameCount()) != app().drawnFrameCount()) lastFrame_ = readPixels();
        return lastFrame_ ? detector_.addAndExamineMiddleFrame(lastFrame_) : std::nullopt;
    }
    void restart() { detector_.forgetFrames(); }
    bool save(const std::string& file) const { return detector_.saveExaminedFrames(file); }

    int findingCount = 0;

private:
    static std::shared_ptr<const FramePixels> readPixels() {
        // Each reading has its own buffer, so frames that are still shared from earlier calls do
        // not change.
        const auto frame = std::make_shared<FramePixels>();
        SDL_GetRendererOutputSize(textures().renderer(), &frame->width, &frame->height);
        frame->argbPixels.resize(std::size_t(frame->width * frame->height));
        // The last argument is the length of a row in bytes: at 4 bytes per pixel, a width of 640
        // gives 2560, which places the rows without gaps.
        SDL_RenderReadPixels(textures().renderer(), nullptr, SDL_PIXELFORMAT_ARGB8888, frame->argbPixels.data(),
                             frame->width * int(sizeof(std::uint32_t)));
        return frame;
    }

    FlickerDetector detector_;
    WeakRef<Scene> scene_;
    std::shared_ptr<const FramePixels> lastFrame_;
    // A count of drawn frames is not negative, so the first call reads the pixels in any case.
    int drawnFrames_ = -1;
};

Pilot::Pilot(std::string screenshotFolder, bool checksReadability)
    : screenshotFolder_(std::move(screenshotFolder)), checksReadability_(checksReadability) {}
// The destructor is defined here because a unique_ptr can only delete a complete type, and
// FlickerWatch is complete only from this point on.
Pilot::~Pilot() = default;

void Pilot::enableFlickerReports() {
    flickerWatch_ = std::make_unique<FlickerWatch>();
}

void Pilot::runFrame(const std::function<void()>& input) {
    if (!app().runFrame(input)) throw Failure("the program was closed");
    // With an interval of 3, the frames counted 0, 3 and 6 are saved. The counter has already
    // moved on when the file name is built, hence the `- 1` there.
    if (screenRecording_ && screenRecording_->elapsedFrames++ % screenRecording_->frameInterval == 0)
        app().saveScreenshot(fmt::format("{}/{}/{:05}.png", screenshotFolder_, screenRecording_->screenshotSubfolder,
                                         screenRecording_->elapsedFrames - 1));
    if (flickerWatch_) findAndReportFlicker();
}

void Pilot::findAndReportFlicker() {
    const auto finding = flickerWatch_->checkFrame();
    if (!finding) return;
    const float pixelsPerPoint = scenes().pixelsPerPoint();
    // Pixel rows count down from the top, while scene points count up from the bottom. At 2 pixels
    // per point on a screen 960 points high, a change at pixel row 100 with a height of 40 gets y
    // = 960 - 140 / 2 = 890 and a height of 20.
    const Rect area{float(finding->changedPixelArea.x) / pixelsPerPoint,
                    scenes().topSceneSize().height -
                        float(finding->changedPixelArea.y + finding->changedPixelArea.h) / pixelsPerPoint,
                    float(finding->changedPixelArea.w) / pixelsPerPoint,
                    float(finding->changedPixelArea.h) / pixelsPerPoint};
    // Intended changes are dropped before the counter rises, so the numbers in the file names have
    // no gaps.
    if (isIntendedChange(finding->kind, area, lastTouchEndedAtRealSeconds_)) return;
    const std::string picture =
        fmt::format("{}/flicker/{}_{:03}.png", screenshotFolder_, scriptFileStem_, ++flickerWatch_->findingCount);
    // An error in creating the folder needs no check of its own, since saving the picture then
    // fails and is reported below.
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(picture).parent_path(), ignored);
    if (!flickerWatch_->save(picture)) fail("could not write " + picture);
    std::cout << fmt::format("{}\t{}\t{}\t{}x{}\t{}", picture,
                             finding->kind == FlickerDetector::Kind::Blink ? "blinks" : "jumps", describeNodeAt(area),
                             int(area.width), int(area.height), currentCommand_)
              << std::endl;
}

// Runs frames until the condition is true. Returns false after the timeout.
template <class F>
bool Pilot::runFramesUntil(double timeoutSeconds, const F& condition) {
    // The condition is tested before the timeout, so it is tested at least once, even with a
    // timeout of zero, and once more after the last frame. Conditions may have side effects, as in
    // typeText and tap, and run once between frames.
    while (!condition()) {
        if (timeoutSeconds <= 0) return false;
        const double before = theClock().realSecondsSinceStart();
        runFrame();
        timeoutSeconds -= theClock().realSecondsSinceStart() - before;
    }
    return true;
}

void Pilot::fail(const std::string& reason) const {
    throw Failure(reason + "\non the screen: " + screenDescription());
}

void Pilot::performTouch(ScenePoint from, ScenePoint to, int frameCount) {
    // If the last touch is long ago, the duration is negative and wait returns without running a
    // frame.
    wait(lastTouchEndedAtRealSeconds_ + minSecondsBetweenTaps - theClock().realSecondsSinceStart());
    runFrame([&] { scenes().dispatchTouch(Touch::Phase::Began, from); });
    // The touch begins in a frame of its own and ends in the last frame of this loop, so
    // `frameCount` must be at least 1 or the touch would never end. A drag over 120 points in 12
    // frames moves 10 points in each, and reaches `to` exactly before the end is sent.
    for (int i = 1; i <= frameCount; ++i) {
        runFrame([&] {
            const Point way = (to - from) * (float(i) / float(frameCount));
            if (from != to) scenes().dispatchTouch(Touch::Phase::Moved, {from.x + way.x, from.y + way.y});
            if (i == frameCount) scenes().dispatchTouch(Touch::Phase::Ended, to);
        });
    }
    lastTouchEndedAtRealSeconds_ = theClock().realSecondsSinceStart();
    runFrame();
}

// Scrolls through each visible list from its start until the node is found. Lists without it return to their offset.
bool Pilot::scrollUntilFound(const std::function<const Node*()>& findNode) {
    const auto ignoreJump = [this] {  // The flicker detector must not report that the whole list jumps.
        if (flickerWatch_) flickerWatch_->restart();
    };
    // Weak references are needed because the frames run below can remove a list. For the same
    // reason `list` is tested again after each frame.
    std::vector<WeakRef<Scroller>> lists;
    for (const VisibleNode& visible : collectVisibleNodes()) {
        auto* const list = dynamic_cast<Scroller*>(visible.node);
        if (!list || !visible.isAnythingVisible() || dynamic_cast<PageView*>(list)) continue;
        const std::vector<WeakRef<Node>> touched = scenes().touchableNodesAt(visible.center());
        // Only a list that is itself, or through a descendant, the first to be touched at its
        // center is scrolled. A list behind a dialog is left alone.
        if (!touched.empty() && touched.front()->isSelfOrDescendantOf(*list)) lists.emplace_back(*list);
    }
    for (const WeakRef<Scroller>& list : lists) {
        if (!list || !list->canPlayerScroll()) continue;
        const Point originalOffset = list->offset();
        // Steps of half the list's size make the views overlap, so a node cut off at an edge shows
        // up whole in a neighbouring step. A list 400 points high with a maximum offset of 500
        // visits 0, 200, 400 and 500, then stops because the offset no longer changes. The start
        // value of `previousOffset` differs from any valid offset, so the first pass runs.
        for (Point offset, previousOffset{-1, -1}; list && offset != previousOffset;) {
            list->setOffset(offset);
            ignoreJump();
            runFrame();
            if (const Node* const node = findNode()) {
                // This leads from the node's coordinates to the scene and from there back into
                // those of the list's content, which scrollToShow is given.
                const AffineTransform toContent =
                    list->content().transformToScene().inverse() * node->transformToScene();
                const Rect nodeArea{0, 0, node->size().width, node->size().height};
                list->scrollToShow(toContent.boundingBoxOf(nodeArea), ScrollMotion::Instant);
                ignoreJump();
                return true;
            }
            if (!list) break;
            previousOffset = offset;
            offset = {std::min(offset.x + list->size().width / 2, list->maxOffset().x),
                      std::min(offset.y + list->size().height / 2, list->maxOffset().y)};
        }
        if (list) list->setOffset(originalOffset);
        ignoreJump();
    }
    return false;
}

void Pilot::tap(std::string_view nameOrText, std::string_view besideNameOrText) {
    // The nodes may move during this time, so they are searched afterwards.
    wait(lastTouchEndedAtRealSeconds_ + minSecondsBetweenTaps - theClock().realSecondsSinceStart());
    std::string reason;
    ScenePoint position;
    const auto findTargets = [&](const std::vector<VisibleNode>& visibleNodes) {
        std::vector<VisibleNode> found = findByNameOrText(visibleNodes, nameOrText);
        // Sorts in reading order, from top to bottom and then from left to right, so the same
        // target is chosen each time if several match. The y coordinate is negated because it
        // grows upwards.
        std::sort(found.begin(), found.end(), [](const VisibleNode& a, const VisibleNode& b) {
            return std::pair(-a.center().y, a.center().x) < std::pair(-b.center().y, b.center().x);
        });
        if (!besideNameOrText.empty()) {
            const std::vector<VisibleNode> neighbours = findByNameOrText(visibleNodes, besideNameOrText);
            // Keeps only candidates whose vertical extent overlaps that of a neighbour: with
            // heights of 40 and 60, the centers must be less than 50 points apart. The horizontal
            // distance does not matter. If no neighbour is found, no candidate remains.
            std::erase_if(found, [&](const VisibleNode& candidate) {
                return std::none_of(neighbours.begin(), neighbours.end(), [&](const VisibleNode& neighbour) {
                    return std::abs(neighbour.center().y - candidate.center().y) <
                           (neighbour.area.height + candidate.area.height) / 2;
                });
            });
        }
        return found;
    };
    const auto findRestingTarget = [&] {  // Sets `position`, or `reason` if there is none.
        const std::vector<VisibleNode> visibleNodes = collectVisibleNodes();
        reason = "it is not on the screen";
        // The first target that a touch can reach is chosen. If none can be reached, `reason` is
        // that of the last one.
        for (const VisibleNode& target : findTargets(visibleNodes)) {
            reason = whyNotTouchable(target, visibleNodes);
            if (!reason.empty()) continue;
            // The target rests if its center is the same as in the previous test, one frame
            // earlier. This keeps a tap from missing a node that is still sliding in.
            const ScenePoint previousPosition = std::exchange(position, target.center());
            const bool isAtRest = previousPosition == position;
            return isAtRest;
        }
        return false;
    };
    const auto findFirst = [&]() -> const Node* {
        const std::vector<VisibleNode> found = findTargets(collectVisibleNodes());
        return found.empty() ? nullptr : found.front().node;
    };
    bool canTap = runFramesUntil(defaultTimeoutSeconds, findRestingTarget);
    // Lists are scrolled only if no target shows at all. One that shows but is covered or disabled
    // would not become tappable by scrolling.
    if (!canTap && !findFirst() && scrollUntilFound(findFirst))
        canTap = runFramesUntil(defaultTimeoutSeconds, findRestingTarget);
    // An empty reason means that the target can be touched but was still moving when the time ran
    // out. It is then tapped at its last known position, so nodes that never rest can be tapped
    // too.
    if (!canTap && !reason.empty()) fail(reason);
    performTouch(position, position, 2);
}

bool Pilot::isVisible(std::string_view nameOrText) const {
    return !findByNameOrText(collectVisibleNodes(), nameOrText).empty();
}

void Pilot::waitUntilVisible(std::string_view nameOrText, double timeoutSeconds) {
    if (!runFramesUntil(timeoutSeconds, [&] { return isVisible(nameOrText); })) fail("it is not on the screen");
}

void Pilot::expectGone(std::string_view nameOrText) {
    // A node that is fully clipped or transparent also counts as gone, since isVisible does not
    // find it.
    if (!runFramesUntil(defaultTimeoutSeconds, [&] { return !isVisible(nameOrText); }))
        fail("it is still on the screen");
}

void Pilot::typeText(const std::string& text) {
    // The condition itself sends the text. It is tried again in each frame until a call returns
    // true, which ends the loop, so accepted text is not sent twice.
    if (!runFramesUntil(defaultTimeoutSeconds, [&] { return scenes().dispatchTextInput(text); }))
        fail("no text field has the focus");
    runFrame();
}

void Pilot::drag(Point from, Point to) {
    performTouch({from.x, from.y}, {to.x, to.y}, 12);
}

void Pilot::turnWheelAtCenter(float stepsUp) {
    const Size size = scenes().topSceneSize();
    runFrame([&] { scenes().dispatchWheel({size.width / 2, size.height / 2}, stepsUp); });
    runFrame();
}

void Pilot::pressBack() {
    runFrame([] { scenes().dispatchKey(Key::Back); });
    runFrame();
}

void Pilot::wait(double realSeconds) {
    for (const double end = theClock().realSecondsSinceStart() + realSeconds; theClock().realSecondsSinceStart() < end;)
        runFrame();
}

void Pilot::resizeWindow(int pixelWidth, int pixelHeight) {
    app().resizeWindow(pixelWidth, pixelHeight);
    runFrame();
}

// Waits until animations have ended, but not longer than `maxSettleSeconds`, since some never end.
void Pilot::settleAndSaveScreenshot(const std::string& fileName) {
    runFrame();
    // The result is ignored on purpose: after the timeout, the picture is taken as it is. The
    // frame before this lets the last command take effect, so that animations it starts are seen
    // here.
    runFramesUntil(maxSettleSeconds, [] { return !scenes().isFading() && taskScheduler().secondsUntilDue() > 0; });
    const std::string path = screenshotFolder_ + "/" + fileName + (fileName.ends_with(".png") ? "" : ".png");
    std::optional<ReadabilityChecker> checker;
    // The checker is given the painter before the screenshot is taken and is asked for problems
    // only afterwards, so this order must stay.
    if (checksReadability_) checker.emplace(app().painter());
    if (!app().saveScreenshot(path)) fail("could not write " + path);
    if (!checker) return;
    for (const std::string& problem : checker->tabSeparatedProblems())
        std::cout << path << '\t' << problem << std::endl;
}

void Pilot::startRecordingScreenshots(const std::string& screenshotSubfolder, int frameInterval) {
    // Starting again replaces a recording in progress along with its frame counter.
    screenRecording_ = ScreenRecording{screenshotSubfolder, frameInterval};
}

void Pilot::stopRecordingScreenshots() {
    screenRecording_.reset();
}

void Pilot::expectLogged(std::string_view text) {
    // Recent lines from before this command count as well, so a message that came early is not
    // missed.
    if (!runFramesUntil(defaultTimeoutSeconds, [&] { return theLog().recentLinesContain(text); }))
        fail("it was not logged");
}

// Most touches hit a touchable node, some any point of the screen, and some are drags.
void Pilot::touchRandomly(int touchCount) {
    for (int i = 0; i < touchCount; ++i) {
        // Collected anew for each touch, because the previous one may have changed the scene.
        std::vector<VisibleNode> touchableNodes = collectVisibleNodes();
        std::erase_if(touchableNodes, [](const VisibleNode& visible) {
            return !visible.isAnythingVisible() || !visible.node->isTouchable();
        });
        const Size size = scenes().topSceneSize();
        const auto randomPoint = [&] {
            return ScenePoint{float(random_.between(0.0, size.width)), float(random_.between(0.0, size.height))};
        };
        const ScenePoint from =
            touchableNodes.empty() || random_.between(1, 4) == 1
                ? randomPoint()
                : touchableNodes[std::size_t(random_.between(0, int(touchableNodes.size()) - 1))].center();
        const bool isDrag = random_.between(1, 5) == 1;
        performTouch(from, isDrag ? randomPoint() : from, isDrag ? 8 : 2);
    }
}

void Pilot::addCommand(const std::string& name, std::function<void(Pilot& pilot, std::string_view arguments)> handler) {
    // A later handler with the same name replaces the earlier one. Commands of the built-in table
    // cannot be replaced, because runCommand searches that table first.
    customCommands_[name] = std::move(handler);
}

void Pilot::runCommand(std::string_view line) {
    line = trimmed(withoutComment(line));
    if (line.empty()) return;
    const auto gap = std::min(line.find_first_of(" \t"), line.size());
    const std::string_view name = line.substr(0, gap), rest = trimmed(line.substr(gap));
    // Flicker reports quote this. Nested commands overwrite it, so during `repeat 3 tap Next` a
    // report names `tap Next`.
    currentCommand_ = line;
    for (const Command& command : commands) {
        if (command.name != name) continue;
        try {
            // Refuses both missing arguments, as in `see` alone, and surplus ones, as in `back
            // now`.
            if (rest.empty() != command.usage.empty()) throw InvalidArguments();
            return command.run(*this, rest);
        } catch (InvalidArguments) {
            throw ScriptError(fmt::format("usage: {} {}", command.name, command.usage));
        }
    }
    const auto customCommand = customCommands_.find(name);
    if (customCommand == customCommands_.end()) throw ScriptError(fmt::format("there is no command “{}”", name));
    customCommand->second(*this, rest);
}

// The try block spans the whole function, so a ScriptError, which is also a Failure, is printed
// and ends the script with false.
bool Pilot::runScript(const std::string& path) try {
    scriptFileStem_ = std::filesystem::path(path).stem().string();
    // Readability is checked on screens of many sizes, and some do not show everything that a script looks for.
    const bool continueOnFailure = checksReadability_;
    // When failures are skipped, they do not change the result, and only a ScriptError makes it
    // false. Scripts started with `play` run without this option: their first failure ends them
    // and is printed as a failure of the `play` line.
    runScriptFile(*this, path, continueOnFailure);
    return true;
} catch (const Failure& failure) {
    std::cerr << failure.what() << std::endl;
    return false;
}

std::string Pilot::screenDescription() const {
    std::string description;
    for (const VisibleNode& visible : collectVisibleNodes()) {
        const std::string part = visible.isAnythingVisible() ? describe(*visible.node) : "";
        if (!part.empty()) description += (description.empty() ? "" : ", ") + part;
    }
    return description.empty() ? "no node with a name or a text" : description;
}
