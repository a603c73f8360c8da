#include "engine/Scroller.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/Clock.h"
#include "engine/Picture.h"
#include "engine/Stage.h"

namespace {

constexpr float frame = 1 / 60.f;
constexpr float friction = 2.8f;  // share of the speed that a second takes, as an exponent
constexpr float pull = 18;        // how hard it is drawn to where it has to be
constexpr float give = 0.4f;      // of a drag past the end
constexpr float fastest = 6000, slowest = 20, tooFastToTap = 60;
constexpr float wheelStep = 90;
constexpr float markWidth = 4;

}  // namespace

// Lies over the content and takes what nothing in there may take: every touch during a hold, and one that can only mean
// to stop what flies past.
struct Scroller::Lid : Node {
    explicit Lid(Scroller& over) : Node(over.size()), scroller(over) { setTouchable(true); }
    bool covers(Point local) const override { return Node::covers(local) && scroller.lidded(); }
    bool touchBegan(const Touch& touch) override { return scroller.Scroller::touchBegan(touch); }
    Scroller& scroller;
};

Scroller::Scroller(Size size, Scroll way)
    : Control(size),
      way_(way),
      content_(make<Node>()),
      mark_(make<ColorLayer>(Size{}, rgb(0x8a5a2b).withAlpha(170))),
      lid_(make<Lid>(*this)) {
    setClip(true);
    mark_.setOpacity(0);
}

float Scroller::Axis::inRange(float place) const {
    return std::max(0.f, std::min(place, most));
}

// A finger that is dragging goes on from there.
void Scroller::Axis::jump(float place) {
    before += place - at;
    at = place;
}

void Scroller::Axis::setRange(float furthest, Keep keep) {
    const float over = std::max(0.f, at - most);  // a bounce goes on
    most = furthest < 1 ? 0 : furthest;
    if (keep == Keep::Place) {
        jump(std::min(at, most + over));
        if (goal) goal = inRange(*goal);
    } else {
        jump(keep == Keep::Top ? 0 : most);
        speed = 0;
        goal.reset();
    }
}

void Scroller::Axis::grab() {
    before = at;
    speed = 0;
    goal.reset();
}

void Scroller::Axis::drag(float by, bool bounces) {
    if (!moves()) return;
    const float within = inRange(at), finger = within + (at - within) / give + by, end = inRange(finger);
    at = bounces ? end + (finger - end) * give : end;
}

void Scroller::Axis::feel(float seconds) {
    speed = std::clamp((speed + (at - before) / seconds) / 2, -fastest, fastest);
    before = at;
}

bool Scroller::Axis::glide(float seconds, bool bounces) {
    const float to = goal.value_or(inRange(at));
    if (goal || at != to) {  // as on a spring that never swings
        const float away = at - to, push = speed + pull * away, left = std::exp(-pull * seconds);
        at = to + (away + push * seconds) * left;
        speed = (speed - pull * push * seconds) * left;
        if (std::abs(at - to) < 0.5f && std::abs(speed) < slowest) {
            at = to;
            speed = 0;
            goal.reset();
        }
    } else {
        at += speed * seconds;
        speed *= std::exp(-friction * seconds);
        if (std::abs(speed) < slowest) speed = 0;
    }
    if (!bounces && at != inRange(at)) {
        at = inRange(at);
        speed = 0;
    }
    return speed != 0 || goal || at != inRange(at);
}

void Scroller::setContentSize(Size size, Keep keep) {
    content_.setSize(size);
    x_.setRange(way_ == Scroll::Vertical ? 0 : size.width - this->size().width, keep);
    y_.setRange(way_ == Scroll::Horizontal ? 0 : size.height - this->size().height, keep);
    follow();
}

void Scroller::onSize() {
    lid_.setSize(size());
    setContentSize(content_.size());
}

void Scroller::setOffset(Point offset, bool animated) {
    if (animated) {
        glideTo(x_, offset.x);
        glideTo(y_, offset.y);
        return;
    }
    for (const auto& [axis, place] : {std::pair(&x_, offset.x), std::pair(&y_, offset.y)}) {
        axis->jump(axis->inRange(place));
        axis->speed = 0;
        axis->goal.reset();
    }
    follow();
}

void Scroller::show(Rect part, bool animated) {
    const auto nearest = [](float at, float view, float from, float length) {
        return std::min(from, std::max(at, from + length - view));
    };
    const float top = content_.size().height - part.y - part.height;
    setOffset({nearest(x_.at, size().width, part.x, part.width), nearest(y_.at, size().height, top, part.height)},
              animated);
}

void Scroller::setLocked(bool locked) {
    locked_ = locked;
    if (locked) setOffset(offset());
}

void Scroller::setMark(bool shown) {
    mark_.setVisible(shown);
}

bool Scroller::lidded() const {
    return !takesTouches() || std::hypot(x_.speed, y_.speed) > tooFastToTap;
}

bool Scroller::touchBegan(const Touch&) {
    x_.speed = y_.speed = 0;
    return true;
}

bool Scroller::claims(const Touch& touch) {
    if (!enabled() || locked_) return false;
    const Point moved = local(touch.at) - local(touch.start);
    const float x = std::abs(moved.x), y = std::abs(moved.y);
    const bool across = x_.moves() && x > slop && (y_.moves() || x >= y);
    const bool along = y_.moves() && y > slop && (x_.moves() || y >= x);
    if (!across && !along) return false;
    x_.grab();
    y_.grab();
    dragging_ = true;
    glide();
    return true;
}

void Scroller::touchMoved(const Touch& touch) {
    if (!dragging_) return;
    const Point by = local(touch.at) - local(touch.previous);
    x_.drag(-by.x, bounces_);
    y_.drag(by.y, bounces_);
    follow();
}

void Scroller::touchEnded(const Touch& touch) {
    if (std::exchange(dragging_, false)) letGo(local(touch.at) - local(touch.start));
}

void Scroller::touchCancelled(const Touch&) {
    if (!std::exchange(dragging_, false)) return;
    x_.speed = y_.speed = 0;
    letGo({});
}

// At its end, the one around it may go on.
bool Scroller::wheel(float steps) {
    const Axis& axis = y_.moves() ? y_ : x_;
    const float now = axis.goal.value_or(axis.at), way = -steps * wheelStep;
    return axis.inRange(now + way) != now && scrollBy(way);
}

bool Scroller::key(Key key) {
    const float page = 0.9f * (y_.moves() ? size().height : size().width);
    constexpr float all = 1e9f;
    switch (key) {
        case Key::PageUp:
            return scrollBy(-page);
        case Key::PageDown:
            return scrollBy(page);
        case Key::Home:
            return scrollBy(-all);
        case Key::End:
            return scrollBy(all);
        default:
            return false;
    }
}

bool Scroller::scrollBy(float way) {
    Axis& axis = y_.moves() ? y_ : x_;
    if (!enabled() || locked_ || !axis.moves()) return false;
    glideTo(axis, axis.goal.value_or(axis.at) + way);
    return true;
}

void Scroller::glideTo(Axis& axis, float place) {
    axis.goal = axis.inRange(place);
    glide();
}

// The one thing that runs, from the first movement until all is at rest. While a finger drags, it measures its speed.
void Scroller::glide() {
    if (gliding_.going()) return;
    stop(mark_);
    time_ = theClock().game();
    gliding_ = every(0, [this] {
        const double now = theClock().game();
        step(float(now - std::exchange(time_, now)));
    });
}

void Scroller::step(float seconds) {
    if (seconds <= 0) return;
    if (dragging_) {
        x_.feel(seconds);
        y_.feel(seconds);
        return;
    }
    bool moving = true;
    for (; moving && seconds > 1e-5f; seconds -= frame) {
        const float part = std::min(seconds, frame);
        const bool across = x_.glide(part, bounces_), along = y_.glide(part, bounces_);
        moving = across || along;
    }
    if (!moving) {
        gliding_.stop();
        if (mark_.visible()) run(mark_, fadeTo(0.4, 0));
    }
    follow();
}

// Puts the content where the offset says, on whole pixels, so that nothing in it trembles.
void Scroller::follow() {
    const float pixels = stage().scale();
    const auto whole = [pixels](float place) { return std::round(place * pixels) / pixels; };
    content_.setPosition({whole(-x_.at), whole(size().height - content_.size().height + y_.at)});
    placeMark();
    onOffset();
    if (std::exchange(told_, offset()) != offset()) use(Handler(scrolled_));
}

void Scroller::placeMark() {
    if (!gliding_.going()) return;
    const Size view = size();
    const bool upright = y_.moves();
    const Axis& axis = upright ? y_ : x_;
    const float whole = upright ? view.height : view.width;
    const float length = std::max(30.f, whole * whole / (whole + axis.most));
    const float from = axis.inRange(axis.at) / std::max(1.f, axis.most) * (whole - length);
    mark_.setOpacity(255);
    mark_.setSize(upright ? Size{markWidth, length} : Size{length, markWidth});
    mark_.setPosition(upright ? Point{view.width - markWidth - 1, view.height - from - length} : Point{from, 1});
}
