#include "engine/Pilot.h"

#include <algorithm>
#include <charconv>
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
#include "engine/ReadabilityChecker.h"
#include "engine/SceneManager.h"
#include "engine/TaskScheduler.h"
#include "engine/Texture.h"

namespace {

constexpr double minSecondsBetweenTaps = 0.42;  // faster ones would count as one
constexpr double maxSettleSeconds = 1;          // for which a picture waits

// A node that is drawn, and the part of the screen that it shows in.
struct VisibleNode {
    Node* node;
    Rect area;
    bool isAnythingVisible() const { return area.width >= 1 && area.height >= 1; }
    ScreenPoint center() const { return {area.x + area.width / 2, area.y + area.height / 2}; }
};

Rect intersection(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.f, std::min(a.x + a.width, b.x + b.width) - x),
            std::max(0.f, std::min(a.y + a.height, b.y + b.height) - y)};
}

Rect boundingRect(const AffineTransform& transform, Size size) {
    const Point corners[] = {transform({}), transform({size.width, 0}), transform({0, size.height}),
                             transform({size.width, size.height})};
    const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const auto [low, high] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
    return {left, low, right - left, high - low};
}

// In the order in which they are drawn.
void collectVisibleNodes(Node& node, const AffineTransform& parent, Rect window,
                         std::vector<VisibleNode>& visibleNodes) {
    if (!node.isVisible() || node.opacity() <= 0) return;
    const AffineTransform transform = parent * node.transformToParent();
    const Rect area = intersection(window, boundingRect(transform, node.size()));
    if (node.clipsChildren()) window = area;
    auto child = node.children().begin();
    for (; child != node.children().end() && (*child)->zOrder() < 0; ++child)
        collectVisibleNodes(**child, transform, window, visibleNodes);
    visibleNodes.push_back({&node, area});
    for (; child != node.children().end(); ++child) collectVisibleNodes(**child, transform, window, visibleNodes);
}

std::vector<VisibleNode> collectVisibleNodes() {
    std::vector<VisibleNode> visibleNodes;
    Scene* scene = scenes().currentScene();
    if (scene && scene->isInActiveScene())
        collectVisibleNodes(*scene, {}, {0, 0, scene->size().width, scene->size().height}, visibleNodes);
    return visibleNodes;
}

// Those that are called so; else those that say just this; else those that say it among other things.
std::vector<VisibleNode> findByNameOrText(const std::vector<VisibleNode>& all, std::string_view nameOrText) {
    std::vector<VisibleNode> matches[3];
    for (const VisibleNode& seen : all) {
        if (!seen.isAnythingVisible()) continue;
        const std::string text = seen.node->displayedText();
        if (seen.node->name() == nameOrText) matches[0].push_back(seen);
        if (text == nameOrText) matches[1].push_back(seen);
        if (text.find(nameOrText) != text.npos) matches[2].push_back(seen);
    }
    return !matches[0].empty() ? matches[0] : !matches[1].empty() ? matches[1] : matches[2];
}

std::string describe(const Node& node) {
    const std::string text = node.displayedText();
    return node.name() + (text.empty() ? "" : (node.name().empty() ? "“" : " “") + text + "”");
}

std::string describeNearestNamed(const Node& node) {
    for (const Node* named = &node; named; named = named->parent())
        if (const std::string description = describe(*named); !description.empty()) return description;
    return "something without a name";
}

// A button without a look of its own is pressed through what it lies on.
bool isInvisibleButton(const Node& node) {
    const auto& children = node.children();
    return dynamic_cast<const Button*>(&node) && std::none_of(children.begin(), children.end(), [](const auto& child) {
               return child->isVisible() && child->size() != Size{};
           });
}

// What keeps a touch from reaching it; nothing if the way is free.
std::string whyNotTouchable(const VisibleNode& target, const std::vector<VisibleNode>& visibleNodes) {
    if (scenes().isScreenInputBlocked()) return "the screen takes no touches";
    bool isObserved = false;
    for (const WeakRef<Node>& touched : scenes().touchableNodesAt(target.center())) {
        if (touched->observesTouches()) {
            isObserved = true;
            continue;
        }
        const auto order = [&](const Node* node) {
            return std::find_if(visibleNodes.begin(), visibleNodes.end(),
                                [&](const VisibleNode& seen) { return seen.node == node; });
        };
        const bool isReachable = touched->isWithin(*target.node) || target.node->isWithin(*touched) ||
                                 order(touched.get()) < order(target.node) ||
                                 (isInvisibleButton(*touched) && target.node->isWithin(*touched->parent()));
        if (!isReachable) return "it lies under " + describeNearestNamed(*touched);
        const auto* control = dynamic_cast<const Control*>(touched.get());
        if (control && !control->isEnabled()) return describeNearestNamed(*touched) + " is switched off";
        if (control && !control->acceptsTouches()) return describeNearestNamed(*touched) + " is held";
        return {};
    }
    return isObserved ? "" : "nothing there takes touches";
}

std::string_view trimmed(std::string_view text) {
    const auto first = text.find_first_not_of(" \t\r");
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

std::string_view withoutComment(std::string_view line) {
    for (std::size_t i = line.find('#'); i != line.npos; i = line.find('#', i + 1))
        if (i == 0 || line[i - 1] == ' ' || line[i - 1] == '\t') return line.substr(0, i);
    return line;
}

struct InvalidArguments {};

// The script is wrong, whatever the screen shows: no `try` passes over that.
struct ScriptError : Pilot::Failure {
    using Failure::Failure;
};

// The last numbers of a line, which are taken off it.
template <int Count>
std::array<float, Count> takeNumbers(std::string_view& rest, char separator = ' ') {
    std::array<float, Count> found{};
    for (int i = Count - 1; i >= 0; --i) {
        const auto gap = rest.find_last_of(separator);
        const std::string_view word = gap == rest.npos ? rest : rest.substr(gap + 1);
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), found[std::size_t(i)]);
        if (error != std::errc() || end != word.data() + word.size()) throw InvalidArguments();
        rest = gap == rest.npos ? std::string_view() : trimmed(rest.substr(0, gap));
    }
    return found;
}

// `continueOnFailure`: a failure costs no more than its line.
void runScriptFile(Pilot& pilot, const std::string& file, bool continueOnFailure = false) {
    std::ifstream script(file);
    if (!script) throw ScriptError(file + ": cannot be read");
    std::string line;
    for (int number = 1; std::getline(script, line); ++number) {
        const auto describeFailure = [&](const Pilot::Failure& failure) {
            return fmt::format("{}:{}: {}: {}", file, number, trimmed(line), failure.what());
        };
        try {
            pilot.runCommand(line);
        } catch (const ScriptError& nonsense) {
            throw ScriptError(describeFailure(nonsense));
        } catch (const Pilot::Failure& failure) {
            if (!continueOnFailure) throw Pilot::Failure(describeFailure(failure));
            std::cerr << describeFailure(failure) << std::endl;
        }
    }
}

// Scripts are written for the usual screen. On others, what lies in its upper half is as far from the top.
Point fromDefaultScreen(Point defaultPoint) {
    constexpr float defaultHeight = 960;
    return {defaultPoint.x, defaultPoint.y > defaultHeight / 2
                                ? defaultPoint.y + scenes().currentSceneSize().height - defaultHeight
                                : defaultPoint.y};
}

struct Command {
    std::string_view name, usage;
    void (*run)(Pilot& pilot, std::string_view rest);
};

const Command commands[] = {
    {"tap", "NAME|TEXT [beside NAME|TEXT]",
     [](Pilot& pilot, std::string_view rest) {
         constexpr std::string_view beside = " beside ";
         const auto at = std::min(rest.find(beside), rest.size());
         pilot.tap(rest.substr(0, at), rest.substr(std::min(at + beside.size(), rest.size())));
     }},
    {"see", "NAME|TEXT", [](Pilot& pilot, std::string_view rest) { pilot.expectVisible(rest); }},
    {"gone", "NAME|TEXT", [](Pilot& pilot, std::string_view rest) { pilot.expectGone(rest); }},
    {"until", "NAME|TEXT SECONDS",
     [](Pilot& pilot, std::string_view rest) {
         const auto [seconds] = takeNumbers<1>(rest);
         if (rest.empty()) throw InvalidArguments();
         pilot.waitUntilVisible(rest, seconds);
     }},
    {"type", "TEXT", [](Pilot& pilot, std::string_view rest) { pilot.typeText(std::string(rest)); }},
    {"drag", "X Y X Y",
     [](Pilot& pilot, std::string_view rest) {
         const auto [x, y, toX, toY] = takeNumbers<4>(rest);
         pilot.drag(fromDefaultScreen({x, y}), fromDefaultScreen({toX, toY}));
     }},
    {"wheel", "N", [](Pilot& pilot, std::string_view rest) { pilot.turnWheel(takeNumbers<1>(rest)[0]); }},
    {"back", "", [](Pilot& pilot, std::string_view) { pilot.pressBack(); }},
    {"wait", "SECONDS", [](Pilot& pilot, std::string_view rest) { pilot.wait(takeNumbers<1>(rest)[0]); }},
    {"size", "WIDTHxHEIGHT",
     [](Pilot& pilot, std::string_view rest) {
         const auto [width, height] = takeNumbers<2>(rest, 'x');
         pilot.resizeWindow(int(width), int(height));
     }},
    {"shot", "FILE", [](Pilot& pilot, std::string_view rest) { pilot.saveScreenshot(std::string(rest)); }},
    {"film", "FOLDER EVERY",
     [](Pilot& pilot, std::string_view rest) {
         const auto [every] = takeNumbers<1>(rest);
         if (rest.empty() || every < 1) throw InvalidArguments();
         pilot.startRecording(std::string(rest), int(every));
     }},
    {"cut", "", [](Pilot& pilot, std::string_view) { pilot.stopRecording(); }},
    {"log", "TEXT", [](Pilot& pilot, std::string_view rest) { pilot.expectLogged(rest); }},
    {"monkey", "N", [](Pilot& pilot, std::string_view rest) { pilot.touchRandomly(int(takeNumbers<1>(rest)[0])); }},
    {"play", "FILE", [](Pilot& pilot, std::string_view rest) { runScriptFile(pilot, std::string(rest)); }},
    {"try", "COMMAND",
     [](Pilot& pilot, std::string_view rest) {
         try {
             pilot.runCommand(rest);
         } catch (const ScriptError&) {
             throw;
         } catch (const Pilot::Failure&) {  // then it is left out
         }
     }},
    {"if", "NAME|TEXT then COMMAND",
     [](Pilot& pilot, std::string_view rest) {
         constexpr std::string_view then = " then ";
         const auto at = rest.find(then);
         if (at == rest.npos) throw InvalidArguments();
         if (pilot.isVisible(rest.substr(0, at))) pilot.runCommand(rest.substr(at + then.size()));
     }},
    {"repeat", "N COMMAND",
     [](Pilot& pilot, std::string_view rest) {
         const auto gap = std::min(rest.find(' '), rest.size());
         std::string_view count = rest.substr(0, gap);
         for (int times = int(takeNumbers<1>(count)[0]); times > 0; --times) pilot.runCommand(rest.substr(gap));
     }},
};

// Whether a player takes the change for what it is:
// - an effect may flash, as a card does that is struck, and so may a button that is pressed;
// - a touch may change all that lies between the bars of a screen at once, as a tab does.
bool isIntendedChange(FlickerDetector::Kind kind, const Rect& area, double lastTouchAt) {
    constexpr double maxSecondsAfterTouch = 1;
    constexpr float maxScreenShare = 0.9f, minAreaShare = 0.3f;
    const bool followsTouch = theClock().realSeconds() - lastTouchAt < maxSecondsAfterTouch;
    if (kind == FlickerDetector::Kind::Jump && followsTouch &&
        area.height < scenes().currentSceneSize().height * maxScreenShare)
        return true;
    const std::vector<VisibleNode> all = collectVisibleNodes();
    return std::ranges::any_of(all, [&](const VisibleNode& seen) {
        const bool isPressed = followsTouch && dynamic_cast<Button*>(seen.node);
        const bool mayFlash = isPressed || dynamic_cast<Effect*>(seen.node);
        if (!mayFlash || seen.area.height > scenes().currentSceneSize().height * maxScreenShare) return false;
        const Rect overlap = intersection(seen.area, area);
        return overlap.width * overlap.height > area.width * area.height * minAreaShare;
    });
}

// The thing in whose place the screen has changed: the smallest one that holds most of the area.
std::string describeNodeAt(const Rect& area) {
    const VisibleNode* found = nullptr;
    const std::vector<VisibleNode> all = collectVisibleNodes();
    for (const VisibleNode& seen : all) {
        const Rect overlap = intersection(seen.area, area);
        const bool holdsMost = overlap.width * overlap.height > area.width * area.height * 0.8f;
        if (holdsMost && (!found || seen.area.width * seen.area.height <= found->area.width * found->area.height))
            found = &seen;
    }
    return found ? describeNearestNamed(*found->node) : "";
}

}  // namespace

// Hands every frame that was drawn to the detector.
class FlickerWatch {
public:
    std::optional<FlickerDetector::Finding> checkFrame() {
        if (std::exchange(scene_, WeakRef<Scene>(scenes().currentScene())).get() != scenes().currentScene())
            restart();  // it may look quite different
        if (Node::sceneNeedsRedraw) app().drawFrame();
        if (std::exchange(drawnFrames_, app().drawnFrameCount()) != app().drawnFrameCount()) lastFrame_ = readPixels();
        return lastFrame_ ? detector_.addFrame(lastFrame_) : std::nullopt;
    }
    void restart() { detector_.forgetFrames(); }
    bool save(const std::string& file) const { return detector_.saveLastFinding(file); }

    int findingCount = 0;

private:
    static std::shared_ptr<const FramePixels> readPixels() {
        const auto frame = std::make_shared<FramePixels>();
        SDL_GetRendererOutputSize(textures().renderer(), &frame->width, &frame->height);
        frame->pixels.resize(std::size_t(frame->width * frame->height));
        SDL_RenderReadPixels(textures().renderer(), nullptr, SDL_PIXELFORMAT_ARGB8888, frame->pixels.data(),
                             frame->width * int(sizeof(std::uint32_t)));
        return frame;
    }

    FlickerDetector detector_;
    WeakRef<Scene> scene_;
    std::shared_ptr<const FramePixels> lastFrame_;
    int drawnFrames_ = -1;
};

Pilot::Pilot(std::string screenshotFolder, bool checksReadability)
    : screenshotFolder_(std::move(screenshotFolder)), checksReadability_(checksReadability) {}
Pilot::~Pilot() = default;

void Pilot::enableFlickerReports() {
    flickerWatch_ = std::make_unique<FlickerWatch>();
}

void Pilot::runFrame(const std::function<void()>& input) {
    if (!app().runFrame(input)) throw Failure("the program was closed");
    if (recording_ && recording_->frameCount++ % recording_->frameInterval == 0)
        app().saveScreenshot(
            fmt::format("{}/{}/{:05}.png", screenshotFolder_, recording_->folder, recording_->frameCount - 1));
    if (flickerWatch_) reportNewFlicker();
}

void Pilot::reportNewFlicker() {
    const auto finding = flickerWatch_->checkFrame();
    if (!finding) return;
    const float pixelsPerPoint = scenes().pixelsPerPoint();
    const Rect area{
        float(finding->changedArea.x) / pixelsPerPoint,
        scenes().currentSceneSize().height - float(finding->changedArea.y + finding->changedArea.h) / pixelsPerPoint,
        float(finding->changedArea.w) / pixelsPerPoint, float(finding->changedArea.h) / pixelsPerPoint};
    if (isIntendedChange(finding->kind, area, lastTouchAt_)) return;
    const std::string picture =
        fmt::format("{}/flicker/{}_{:03}.png", screenshotFolder_, scriptName_, ++flickerWatch_->findingCount);
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(picture).parent_path(), ignored);
    if (!flickerWatch_->save(picture)) fail("there is no picture in " + picture);
    std::cout << fmt::format("{}\t{}\t{}\t{}x{}\t{}", picture,
                             finding->kind == FlickerDetector::Kind::Blink ? "blinks" : "jumps", describeNodeAt(area),
                             int(area.width), int(area.height), currentCommand_)
              << std::endl;
}

// Lets frames pass until it happens, or until the time is over.
template <class F>
bool Pilot::runFramesUntil(double timeoutSeconds, const F& condition) {
    while (!condition()) {
        if (timeoutSeconds <= 0) return false;
        const double before = theClock().realSeconds();
        runFrame();
        timeoutSeconds -= theClock().realSeconds() - before;
    }
    return true;
}

void Pilot::fail(const std::string& reason) const {
    throw Failure(reason + "\non the screen: " + screenDescription());
}

void Pilot::performTouch(ScreenPoint from, ScreenPoint to, int frameCount) {
    wait(lastTouchAt_ + minSecondsBetweenTaps - theClock().realSeconds());
    runFrame([&] { scenes().dispatchTouch(Touch::Phase::Began, from); });
    for (int i = 1; i <= frameCount; ++i) {
        runFrame([&] {
            const Point way = (to - from) * (float(i) / float(frameCount));
            if (from != to) scenes().dispatchTouch(Touch::Phase::Moved, {from.x + way.x, from.y + way.y});
            if (i == frameCount) scenes().dispatchTouch(Touch::Phase::Ended, to);
        });
    }
    lastTouchAt_ = theClock().realSeconds();
    runFrame();
}

// Turns over each list from its beginning, as somebody does who looks for something, until it comes to light.
bool Pilot::scrollUntilFound(const std::function<const Node*()>& findNode) {
    const auto ignoreThisChange = [this] {  // no player could move a list like this
        if (flickerWatch_) flickerWatch_->restart();
    };
    std::vector<WeakRef<Scroller>> lists;
    for (const VisibleNode& seen : collectVisibleNodes()) {
        auto* const list = dynamic_cast<Scroller*>(seen.node);
        if (!list || !seen.isAnythingVisible() || dynamic_cast<PageView*>(list)) continue;
        const std::vector<WeakRef<Node>> under = scenes().touchableNodesAt(seen.center());
        if (!under.empty() && under.front()->isWithin(*list)) lists.emplace_back(*list);
    }
    for (const WeakRef<Scroller>& list : lists) {
        if (!list || !list->handleKey(Key::Home)) continue;  // it is locked, or shows all that it has
        const Point before = list->offset();
        for (Point at, last{-1, -1}; list && at != last;) {
            list->setOffset(at);
            ignoreThisChange();
            runFrame();
            if (const Node* const node = findNode()) {
                const AffineTransform place = list->content().transformToScene().inverse() * node->transformToScene();
                list->scrollToShow(boundingRect(place, node->size()), false);
                ignoreThisChange();
                return true;
            }
            if (!list) break;
            last = at;
            at = {std::min(at.x + list->size().width / 2, list->maxOffset().x),
                  std::min(at.y + list->size().height / 2, list->maxOffset().y)};
        }
        if (list) list->setOffset(before);
        ignoreThisChange();
    }
    return false;
}

// Of several, the first as one reads, or the one at the height of another thing.
void Pilot::tap(std::string_view nameOrText, std::string_view besideNameOrText) {
    wait(lastTouchAt_ + minSecondsBetweenTaps - theClock().realSeconds());  // things may move meanwhile
    std::string reason;
    ScreenPoint at;
    const auto findTargets = [&](const std::vector<VisibleNode>& all) {
        std::vector<VisibleNode> found = findByNameOrText(all, nameOrText);
        std::sort(found.begin(), found.end(), [](const VisibleNode& a, const VisibleNode& b) {
            return std::pair(-a.center().y, a.center().x) < std::pair(-b.center().y, b.center().x);
        });
        if (!besideNameOrText.empty()) {
            const std::vector<VisibleNode> neighbours = findByNameOrText(all, besideNameOrText);
            std::erase_if(found, [&](const VisibleNode& seen) {
                return std::none_of(neighbours.begin(), neighbours.end(), [&](const VisibleNode& neighbour) {
                    return std::abs(neighbour.center().y - seen.center().y) <
                           (neighbour.area.height + seen.area.height) / 2;
                });
            });
        }
        return found;
    };
    const auto isTouchable = [&] {
        const std::vector<VisibleNode> all = collectVisibleNodes();
        reason = "it is not on the screen";
        for (const VisibleNode& seen : findTargets(all)) {
            reason = whyNotTouchable(seen, all);
            if (!reason.empty()) continue;
            const ScreenPoint before = std::exchange(at, seen.center());
            return before == at;  // it has come to rest
        }
        return false;
    };
    const auto first = [&]() -> const Node* {
        const std::vector<VisibleNode> found = findTargets(collectVisibleNodes());
        return found.empty() ? nullptr : found.front().node;
    };
    const bool canTap = runFramesUntil(defaultTimeoutSeconds, isTouchable) ||
                        (!first() && scrollUntilFound(first) && runFramesUntil(defaultTimeoutSeconds, isTouchable));
    if (!canTap && !reason.empty()) fail(reason);
    performTouch(at, at, 2);
}

bool Pilot::isVisible(std::string_view nameOrText) const {
    return !findByNameOrText(collectVisibleNodes(), nameOrText).empty();
}

void Pilot::waitUntilVisible(std::string_view nameOrText, double timeoutSeconds) {
    if (!runFramesUntil(timeoutSeconds, [&] { return isVisible(nameOrText); })) fail("it is not on the screen");
}

void Pilot::expectGone(std::string_view nameOrText) {
    if (!runFramesUntil(defaultTimeoutSeconds, [&] { return !isVisible(nameOrText); }))
        fail("it is still on the screen");
}

void Pilot::typeText(const std::string& text) {
    if (!runFramesUntil(defaultTimeoutSeconds, [&] { return scenes().dispatchTextInput(text); }))
        fail("nothing takes text");
    runFrame();
}

void Pilot::drag(Point from, Point to) {
    performTouch({from.x, from.y}, {to.x, to.y}, 12);
}

void Pilot::turnWheel(float steps) {
    const Size size = scenes().currentSceneSize();
    runFrame([&] { scenes().dispatchWheel({size.width / 2, size.height / 2}, steps); });
    runFrame();
}

void Pilot::pressBack() {
    runFrame([] { scenes().dispatchKey(Key::Back); });
    runFrame();
}

void Pilot::wait(double seconds) {
    for (const double end = theClock().realSeconds() + seconds; theClock().realSeconds() < end;) runFrame();
}

void Pilot::resizeWindow(int pixelWidth, int pixelHeight) {
    app().resizeWindow(pixelWidth, pixelHeight);
    runFrame();
}

// Waits for what is moving, but not for what never stops.
void Pilot::saveScreenshot(const std::string& fileName) {
    runFrame();
    runFramesUntil(maxSettleSeconds, [] { return !scenes().isFading() && taskScheduler().secondsUntilDue() > 0; });
    const std::string path = screenshotFolder_ + "/" + fileName + (fileName.ends_with(".png") ? "" : ".png");
    std::optional<ReadabilityChecker> eye;
    if (checksReadability_) eye.emplace(app().painter());
    if (!app().saveScreenshot(path)) fail("there is no picture in " + path);
    if (!eye) return;
    for (const std::string& flaw : eye->problems()) std::cout << path << '\t' << flaw << std::endl;
}

void Pilot::startRecording(const std::string& folder, int frameInterval) {
    recording_ = Recording{folder, frameInterval};
}

void Pilot::stopRecording() {
    recording_.reset();
}

void Pilot::expectLogged(std::string_view text) {
    if (!runFramesUntil(defaultTimeoutSeconds, [&] { return theLog().contains(text); })) fail("it was not logged");
}

// Mostly on things that take touches, sometimes anywhere, sometimes dragged.
void Pilot::touchRandomly(int touchCount) {
    for (int i = 0; i < touchCount; ++i) {
        std::vector<VisibleNode> touchableNodes = collectVisibleNodes();
        std::erase_if(touchableNodes,
                      [](const VisibleNode& seen) { return !seen.isAnythingVisible() || !seen.node->isTouchable(); });
        const Size size = scenes().currentSceneSize();
        const auto randomPoint = [&] {
            return ScreenPoint{float(random_.between(0.0, size.width)), float(random_.between(0.0, size.height))};
        };
        const ScreenPoint from =
            touchableNodes.empty() || random_.between(1, 4) == 1
                ? randomPoint()
                : touchableNodes[std::size_t(random_.between(0, int(touchableNodes.size()) - 1))].center();
        const bool drags = random_.between(1, 5) == 1;
        performTouch(from, drags ? randomPoint() : from, drags ? 8 : 2);
    }
}

void Pilot::addCommand(const std::string& name, std::function<void(Pilot& pilot, std::string_view rest)> handler) {
    customCommands_[name] = std::move(handler);
}

void Pilot::runCommand(std::string_view line) {
    line = trimmed(withoutComment(line));
    if (line.empty()) return;
    const auto gap = std::min(line.find_first_of(" \t"), line.size());
    const std::string_view name = line.substr(0, gap), rest = trimmed(line.substr(gap));
    currentCommand_ = line;
    for (const Command& command : commands) {
        if (command.name != name) continue;
        try {
            if (rest.empty() != command.usage.empty()) throw InvalidArguments();
            return command.run(*this, rest);
        } catch (InvalidArguments) {
            throw ScriptError(fmt::format("it is written: {} {}", command.name, command.usage));
        }
    }
    const auto taught = customCommands_.find(name);
    if (taught == customCommands_.end()) throw ScriptError(fmt::format("there is no command “{}”", name));
    taught->second(*this, rest);
}

bool Pilot::runScript(const std::string& path) try {
    scriptName_ = std::filesystem::path(path).stem().string();
    runScriptFile(*this, path,
                  checksReadability_);  // a screen of another shape may not show all that the script speaks of
    return true;
} catch (const Failure& failure) {
    std::cerr << failure.what() << std::endl;
    return false;
}

std::string Pilot::screenDescription() const {
    std::string description;
    for (const VisibleNode& seen : collectVisibleNodes()) {
        const std::string thing = seen.isAnythingVisible() ? describe(*seen.node) : "";
        if (!thing.empty()) description += (description.empty() ? "" : ", ") + thing;
    }
    return description.empty() ? "nothing that has a name or a text" : description;
}
