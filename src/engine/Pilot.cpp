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
#include "engine/Eye.h"
#include "engine/FlickerDetector.h"
#include "engine/Log.h"
#include "engine/PageView.h"
#include "engine/Stage.h"
#include "engine/Tasks.h"
#include "engine/Texture.h"

namespace {

constexpr double betweenTaps = 0.42;  // faster ones would count as one
constexpr double longestShow = 1;     // for which a picture waits

// A node that is drawn, and the part of the screen that it shows in.
struct Seen {
    Node* node;
    Rect area;
    bool any() const { return area.width >= 1 && area.height >= 1; }
    ScreenPoint middle() const { return {area.x + area.width / 2, area.y + area.height / 2}; }
};

Rect common(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.f, std::min(a.x + a.width, b.x + b.width) - x),
            std::max(0.f, std::min(a.y + a.height, b.y + b.height) - y)};
}

Rect around(const Affine& at, Size size) {
    const Point corners[] = {at({}), at({size.width, 0}), at({0, size.height}), at({size.width, size.height})};
    const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const auto [low, high] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
    return {left, low, right - left, high - low};
}

// In the order in which they are drawn.
void look(Node& node, const Affine& parent, Rect window, std::vector<Seen>& seen) {
    if (!node.visible() || node.opacity() <= 0) return;
    const Affine at = parent * node.transform();
    const Rect area = common(window, around(at, node.size()));
    if (node.clips()) window = area;
    auto child = node.children().begin();
    for (; child != node.children().end() && (*child)->z() < 0; ++child) look(**child, at, window, seen);
    seen.push_back({&node, area});
    for (; child != node.children().end(); ++child) look(**child, at, window, seen);
}

std::vector<Seen> look() {
    std::vector<Seen> seen;
    Scene* scene = stage().scene();
    if (scene && scene->entered()) look(*scene, {}, {0, 0, scene->size().width, scene->size().height}, seen);
    return seen;
}

// Those that are called so; else those that say just this; else those that say it among other things.
std::vector<Seen> find(const std::vector<Seen>& all, std::string_view what) {
    std::vector<Seen> found[3];
    for (const Seen& seen : all) {
        if (!seen.any()) continue;
        const std::string words = seen.node->words();
        if (seen.node->name() == what) found[0].push_back(seen);
        if (words == what) found[1].push_back(seen);
        if (words.find(what) != words.npos) found[2].push_back(seen);
    }
    return !found[0].empty() ? found[0] : !found[1].empty() ? found[1] : found[2];
}

std::string describe(const Node& node) {
    const std::string words = node.words();
    return node.name() + (words.empty() ? "" : (node.name().empty() ? "“" : " “") + words + "”");
}

std::string describeWithFamily(const Node& node) {
    for (const Node* named = &node; named; named = named->parent())
        if (const std::string told = describe(*named); !told.empty()) return told;
    return "something without a name";
}

// A button without a look of its own is pressed through what it lies on.
bool isGlass(const Node& node) {
    const auto& children = node.children();
    return dynamic_cast<const Button*>(&node) && std::none_of(children.begin(), children.end(), [](const auto& child) {
               return child->visible() && child->size() != Size{};
           });
}

// What keeps a touch from reaching it; nothing if the way is free.
std::string obstacle(const Seen& target, const std::vector<Seen>& all) {
    if (stage().covered()) return "the screen takes no touches";
    bool noticed = false;
    for (const Ref<Node>& taker : stage().under(target.middle())) {
        if (taker->looksOn()) {
            noticed = true;
            continue;
        }
        const auto order = [&](const Node* node) {
            return std::find_if(all.begin(), all.end(), [&](const Seen& seen) { return seen.node == node; });
        };
        const bool free = taker->isWithin(*target.node) || target.node->isWithin(*taker) ||
                          order(taker.get()) < order(target.node) ||
                          (isGlass(*taker) && target.node->isWithin(*taker->parent()));
        if (!free) return "it lies under " + describeWithFamily(*taker);
        const auto* control = dynamic_cast<const Control*>(taker.get());
        if (control && !control->enabled()) return describeWithFamily(*taker) + " is switched off";
        if (control && !control->takesTouches()) return describeWithFamily(*taker) + " is held";
        return {};
    }
    return noticed ? "" : "nothing there takes touches";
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

struct Misspelt {};

// The script is wrong, whatever the screen shows: no `try` passes over that.
struct Nonsense : Pilot::Failure {
    using Failure::Failure;
};

// The last numbers of a line, which are taken off it.
template <int Count>
std::array<float, Count> numbers(std::string_view& rest, char between = ' ') {
    std::array<float, Count> found{};
    for (int i = Count - 1; i >= 0; --i) {
        const auto gap = rest.find_last_of(between);
        const std::string_view word = gap == rest.npos ? rest : rest.substr(gap + 1);
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), found[std::size_t(i)]);
        if (error != std::errc() || end != word.data() + word.size()) throw Misspelt();
        rest = gap == rest.npos ? std::string_view() : trimmed(rest.substr(0, gap));
    }
    return found;
}

// `goesOn`: a failure costs no more than its line.
void play(Pilot& pilot, const std::string& file, bool goesOn = false) {
    std::ifstream script(file);
    if (!script) throw Nonsense(file + ": cannot be read");
    std::string line;
    for (int number = 1; std::getline(script, line); ++number) {
        const auto told = [&](const Pilot::Failure& failure) {
            return fmt::format("{}:{}: {}: {}", file, number, trimmed(line), failure.what());
        };
        try {
            pilot.command(line);
        } catch (const Nonsense& nonsense) {
            throw Nonsense(told(nonsense));
        } catch (const Pilot::Failure& failure) {
            if (!goesOn) throw Pilot::Failure(told(failure));
            std::cerr << told(failure) << std::endl;
        }
    }
}

// Scripts are written for the usual screen. On others, what lies in its upper half is as far from the top.
Point here(Point usual) {
    constexpr float high = 960;
    return {usual.x, usual.y > high / 2 ? usual.y + stage().room().height - high : usual.y};
}

struct Command {
    std::string_view name, wants;
    void (*carryOut)(Pilot& pilot, std::string_view rest);
};

const Command commands[] = {
    {"tap", "NAME|TEXT [beside NAME|TEXT]",
     [](Pilot& pilot, std::string_view rest) {
         constexpr std::string_view beside = " beside ";
         const auto at = std::min(rest.find(beside), rest.size());
         pilot.tap(rest.substr(0, at), rest.substr(std::min(at + beside.size(), rest.size())));
     }},
    {"see", "NAME|TEXT", [](Pilot& pilot, std::string_view rest) { pilot.see(rest); }},
    {"gone", "NAME|TEXT", [](Pilot& pilot, std::string_view rest) { pilot.gone(rest); }},
    {"until", "NAME|TEXT SECONDS",
     [](Pilot& pilot, std::string_view rest) {
         const auto [seconds] = numbers<1>(rest);
         if (rest.empty()) throw Misspelt();
         pilot.until(rest, seconds);
     }},
    {"type", "TEXT", [](Pilot& pilot, std::string_view rest) { pilot.type(std::string(rest)); }},
    {"drag", "X Y X Y",
     [](Pilot& pilot, std::string_view rest) {
         const auto [x, y, toX, toY] = numbers<4>(rest);
         pilot.drag(here({x, y}), here({toX, toY}));
     }},
    {"wheel", "N", [](Pilot& pilot, std::string_view rest) { pilot.wheel(numbers<1>(rest)[0]); }},
    {"back", "", [](Pilot& pilot, std::string_view) { pilot.back(); }},
    {"wait", "SECONDS", [](Pilot& pilot, std::string_view rest) { pilot.wait(numbers<1>(rest)[0]); }},
    {"size", "WIDTHxHEIGHT",
     [](Pilot& pilot, std::string_view rest) {
         const auto [width, height] = numbers<2>(rest, 'x');
         pilot.size(int(width), int(height));
     }},
    {"shot", "FILE", [](Pilot& pilot, std::string_view rest) { pilot.shot(std::string(rest)); }},
    {"film", "FOLDER EVERY",
     [](Pilot& pilot, std::string_view rest) {
         const auto [every] = numbers<1>(rest);
         if (rest.empty() || every < 1) throw Misspelt();
         pilot.film(std::string(rest), int(every));
     }},
    {"cut", "", [](Pilot& pilot, std::string_view) { pilot.cut(); }},
    {"log", "TEXT", [](Pilot& pilot, std::string_view rest) { pilot.log(rest); }},
    {"monkey", "N", [](Pilot& pilot, std::string_view rest) { pilot.monkey(int(numbers<1>(rest)[0])); }},
    {"play", "FILE", [](Pilot& pilot, std::string_view rest) { play(pilot, std::string(rest)); }},
    {"try", "COMMAND",
     [](Pilot& pilot, std::string_view rest) {
         try {
             pilot.command(rest);
         } catch (const Nonsense&) {
             throw;
         } catch (const Pilot::Failure&) {  // then it is left out
         }
     }},
    {"if", "NAME|TEXT then COMMAND",
     [](Pilot& pilot, std::string_view rest) {
         constexpr std::string_view then = " then ";
         const auto at = rest.find(then);
         if (at == rest.npos) throw Misspelt();
         if (pilot.sees(rest.substr(0, at))) pilot.command(rest.substr(at + then.size()));
     }},
    {"repeat", "N COMMAND",
     [](Pilot& pilot, std::string_view rest) {
         const auto gap = std::min(rest.find(' '), rest.size());
         std::string_view count = rest.substr(0, gap);
         for (int times = int(numbers<1>(count)[0]); times > 0; --times) pilot.command(rest.substr(gap));
     }},
};

// Whether a player takes the change for what it is:
// - an effect may flash, as a card does that is struck, and so may a button that is pressed;
// - a touch may change all that lies between the bars of a screen at once, as a tab does.
bool isMeant(FlickerDetector::Kind kind, const Rect& area, double touched) {
    constexpr double answerSeconds = 1;
    constexpr float mostOfScreen = 0.9f, muchOfArea = 0.3f;
    const bool isAnswer = theClock().real() - touched < answerSeconds;
    if (kind == FlickerDetector::Kind::Jump && isAnswer && area.height < stage().room().height * mostOfScreen)
        return true;
    const std::vector<Seen> all = look();
    return std::ranges::any_of(all, [&](const Seen& seen) {
        const bool isPressed = isAnswer && dynamic_cast<Button*>(seen.node);
        const bool mayFlash = isPressed || dynamic_cast<Effect*>(seen.node);
        if (!mayFlash || seen.area.height > stage().room().height * mostOfScreen) return false;
        const Rect both = common(seen.area, area);
        return both.width * both.height > area.width * area.height * muchOfArea;
    });
}

// The thing in whose place the screen has changed: the smallest one that holds most of the area.
std::string thingAt(const Rect& area) {
    const Seen* found = nullptr;
    const std::vector<Seen> all = look();
    for (const Seen& seen : all) {
        const Rect both = common(seen.area, area);
        const bool holdsMost = both.width * both.height > area.width * area.height * 0.8f;
        if (holdsMost && (!found || seen.area.width * seen.area.height <= found->area.width * found->area.height))
            found = &seen;
    }
    return found ? describeWithFamily(*found->node) : "";
}

}  // namespace

// Hands every frame that was drawn to the detector.
class FlickerWatch {
public:
    std::optional<FlickerDetector::Finding> look() {
        if (std::exchange(scene_, Ref<Scene>(stage().scene())).get() != stage().scene())
            restart();  // it may look quite different
        if (Node::anythingChanged) app().draw();
        if (std::exchange(drawnFrames_, app().drawnFrames()) != app().drawnFrames()) last_ = read();
        return last_ ? detector_.add(last_) : std::nullopt;
    }
    void restart() { detector_.restart(); }
    bool save(const std::string& file) const { return detector_.save(file); }

    int findings = 0;

private:
    static std::shared_ptr<const FramePixels> read() {
        const auto frame = std::make_shared<FramePixels>();
        SDL_GetRendererOutputSize(textures().renderer(), &frame->width, &frame->height);
        frame->pixels.resize(std::size_t(frame->width * frame->height));
        SDL_RenderReadPixels(textures().renderer(), nullptr, SDL_PIXELFORMAT_ARGB8888, frame->pixels.data(),
                             frame->width * int(sizeof(std::uint32_t)));
        return frame;
    }

    FlickerDetector detector_;
    Ref<Scene> scene_;
    std::shared_ptr<const FramePixels> last_;
    int drawnFrames_ = -1;
};

Pilot::Pilot(std::string shots, bool eye) : shots_(std::move(shots)), eye_(eye) {}
Pilot::~Pilot() = default;

void Pilot::reportFlicker() {
    flickerWatch_ = std::make_unique<FlickerWatch>();
}

void Pilot::frame(const std::function<void()>& input) {
    if (!app().frame(input)) throw Failure("the program was closed");
    if (film_ && film_->passed++ % film_->every == 0)
        app().screenshot(fmt::format("{}/{}/{:05}.png", shots_, film_->folder, film_->passed - 1));
    if (flickerWatch_) lookForFlicker();
}

void Pilot::lookForFlicker() {
    const auto found = flickerWatch_->look();
    if (!found) return;
    const float pixels = stage().scale();
    const Rect area{float(found->area.x) / pixels,
                    stage().room().height - float(found->area.y + found->area.h) / pixels,
                    float(found->area.w) / pixels, float(found->area.h) / pixels};
    if (isMeant(found->kind, area, touched_)) return;
    const std::string picture = fmt::format("{}/flicker/{}_{:03}.png", shots_, script_, ++flickerWatch_->findings);
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(picture).parent_path(), ignored);
    if (!flickerWatch_->save(picture)) fail("there is no picture in " + picture);
    std::cout << fmt::format("{}\t{}\t{}\t{}x{}\t{}", picture,
                             found->kind == FlickerDetector::Kind::Blink ? "blinks" : "jumps", thingAt(area),
                             int(area.width), int(area.height), command_)
              << std::endl;
}

// Lets frames pass until it happens, or until the time is over.
template <class F>
bool Pilot::within(double seconds, const F& happens) {
    while (!happens()) {
        if (seconds <= 0) return false;
        const double before = theClock().real();
        frame();
        seconds -= theClock().real() - before;
    }
    return true;
}

void Pilot::fail(const std::string& why) const {
    throw Failure(why + "\non the screen: " + screen());
}

void Pilot::touch(ScreenPoint from, ScreenPoint to, int frames) {
    wait(touched_ + betweenTaps - theClock().real());
    frame([&] { stage().touch(Touch::Phase::Began, from); });
    for (int i = 1; i <= frames; ++i) {
        frame([&] {
            const Point way = (to - from) * (float(i) / float(frames));
            if (from != to) stage().touch(Touch::Phase::Moved, {from.x + way.x, from.y + way.y});
            if (i == frames) stage().touch(Touch::Phase::Ended, to);
        });
    }
    touched_ = theClock().real();
    frame();
}

// Turns over each list from its beginning, as somebody does who looks for something, until it comes to light.
bool Pilot::bringToLight(const std::function<const Node*()>& wanted) {
    const auto forget = [this] {  // no player could move a list like this
        if (flickerWatch_) flickerWatch_->restart();
    };
    std::vector<Ref<Scroller>> lists;
    for (const Seen& seen : look()) {
        auto* const list = dynamic_cast<Scroller*>(seen.node);
        if (!list || !seen.any() || dynamic_cast<PageView*>(list)) continue;
        const std::vector<Ref<Node>> under = stage().under(seen.middle());
        if (!under.empty() && under.front()->isWithin(*list)) lists.emplace_back(*list);
    }
    for (const Ref<Scroller>& list : lists) {
        if (!list || !list->key(Key::Home)) continue;  // it is locked, or shows all that it has
        const Point before = list->offset();
        for (Point at, last{-1, -1}; list && at != last;) {
            list->setOffset(at);
            forget();
            frame();
            if (const Node* const node = wanted()) {
                const Affine place = list->content().toScene().inverse() * node->toScene();
                list->show(around(place, node->size()), false);
                forget();
                return true;
            }
            if (!list) break;
            last = at;
            at = {std::min(at.x + list->size().width / 2, list->furthest().x),
                  std::min(at.y + list->size().height / 2, list->furthest().y)};
        }
        if (list) list->setOffset(before);
        forget();
    }
    return false;
}

// Of several, the first as one reads, or the one at the height of another thing.
void Pilot::tap(std::string_view what, std::string_view beside) {
    wait(touched_ + betweenTaps - theClock().real());  // things may move meanwhile
    std::string why;
    ScreenPoint at;
    const auto meant = [&](const std::vector<Seen>& all) {
        std::vector<Seen> found = find(all, what);
        std::sort(found.begin(), found.end(), [](const Seen& a, const Seen& b) {
            return std::pair(-a.middle().y, a.middle().x) < std::pair(-b.middle().y, b.middle().x);
        });
        if (!beside.empty()) {
            const std::vector<Seen> marks = find(all, beside);
            std::erase_if(found, [&](const Seen& seen) {
                return std::none_of(marks.begin(), marks.end(), [&](const Seen& mark) {
                    return std::abs(mark.middle().y - seen.middle().y) < (mark.area.height + seen.area.height) / 2;
                });
            });
        }
        return found;
    };
    const auto isFree = [&] {
        const std::vector<Seen> all = look();
        why = "it is not on the screen";
        for (const Seen& seen : meant(all)) {
            why = obstacle(seen, all);
            if (!why.empty()) continue;
            const ScreenPoint before = std::exchange(at, seen.middle());
            return before == at;  // it has come to rest
        }
        return false;
    };
    const auto first = [&]() -> const Node* {
        const std::vector<Seen> found = meant(look());
        return found.empty() ? nullptr : found.front().node;
    };
    const bool free = within(patience, isFree) || (!first() && bringToLight(first) && within(patience, isFree));
    if (!free && !why.empty()) fail(why);
    touch(at, at, 2);
}

bool Pilot::sees(std::string_view what) const {
    return !find(look(), what).empty();
}

void Pilot::until(std::string_view what, double seconds) {
    if (!within(seconds, [&] { return sees(what); })) fail("it is not on the screen");
}

void Pilot::gone(std::string_view what) {
    if (!within(patience, [&] { return !sees(what); })) fail("it is still on the screen");
}

void Pilot::type(const std::string& text) {
    if (!within(patience, [&] { return stage().typed(text); })) fail("nothing takes text");
    frame();
}

void Pilot::drag(Point from, Point to) {
    touch({from.x, from.y}, {to.x, to.y}, 12);
}

void Pilot::wheel(float steps) {
    const Size size = stage().room();
    frame([&] { stage().wheel({size.width / 2, size.height / 2}, steps); });
    frame();
}

void Pilot::back() {
    frame([] { stage().key(Key::Back); });
    frame();
}

void Pilot::wait(double seconds) {
    for (const double end = theClock().real() + seconds; theClock().real() < end;) frame();
}

void Pilot::size(int width, int height) {
    app().resize(width, height);
    frame();
}

// Waits for what is moving, but not for what never stops.
void Pilot::shot(const std::string& file) {
    frame();
    within(longestShow, [] { return !stage().fading() && tasks().due() > 0; });
    const std::string path = shots_ + "/" + file + (file.ends_with(".png") ? "" : ".png");
    std::optional<Eye> eye;
    if (eye_) eye.emplace(app().painter());
    if (!app().screenshot(path)) fail("there is no picture in " + path);
    if (!eye) return;
    for (const std::string& flaw : eye->flaws()) std::cout << path << '\t' << flaw << std::endl;
}

void Pilot::film(const std::string& folder, int every) {
    film_ = Film{folder, every};
}

void Pilot::cut() {
    film_.reset();
}

void Pilot::log(std::string_view text) {
    if (!within(patience, [&] { return theLog().has(text); })) fail("it was not logged");
}

// Mostly on things that take touches, sometimes anywhere, sometimes dragged.
void Pilot::monkey(int touches) {
    for (int i = 0; i < touches; ++i) {
        std::vector<Seen> takers = look();
        std::erase_if(takers, [](const Seen& seen) { return !seen.any() || !seen.node->touchable(); });
        const Size size = stage().room();
        const auto anywhere = [&] {
            return ScreenPoint{float(random_.between(0.0, size.width)), float(random_.between(0.0, size.height))};
        };
        const ScreenPoint from = takers.empty() || random_.between(1, 4) == 1
                                     ? anywhere()
                                     : takers[std::size_t(random_.between(0, int(takers.size()) - 1))].middle();
        const bool drags = random_.between(1, 5) == 1;
        touch(from, drags ? anywhere() : from, drags ? 8 : 2);
    }
}

void Pilot::teach(const std::string& name, std::function<void(Pilot& pilot, std::string_view rest)> carryOut) {
    taught_[name] = std::move(carryOut);
}

void Pilot::command(std::string_view line) {
    line = trimmed(withoutComment(line));
    if (line.empty()) return;
    const auto gap = std::min(line.find_first_of(" \t"), line.size());
    const std::string_view name = line.substr(0, gap), rest = trimmed(line.substr(gap));
    command_ = line;
    for (const Command& command : commands) {
        if (command.name != name) continue;
        try {
            if (rest.empty() != command.wants.empty()) throw Misspelt();
            return command.carryOut(*this, rest);
        } catch (Misspelt) {
            throw Nonsense(fmt::format("it is written: {} {}", command.name, command.wants));
        }
    }
    const auto taught = taught_.find(name);
    if (taught == taught_.end()) throw Nonsense(fmt::format("there is no command “{}”", name));
    taught->second(*this, rest);
}

bool Pilot::run(const std::string& file) try {
    script_ = std::filesystem::path(file).stem().string();
    play(*this, file, eye_);  // a screen of another shape may not show all that the script speaks of
    return true;
} catch (const Failure& failure) {
    std::cerr << failure.what() << std::endl;
    return false;
}

std::string Pilot::screen() const {
    std::string told;
    for (const Seen& seen : look()) {
        const std::string thing = seen.any() ? describe(*seen.node) : "";
        if (!thing.empty()) told += (told.empty() ? "" : ", ") + thing;
    }
    return told.empty() ? "nothing that has a name or a text" : told;
}
