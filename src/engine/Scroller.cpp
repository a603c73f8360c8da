/*
 * Keeps one offset per axis and shifts the content node by it. Drags change the offsets directly,
 * while wheel, keys and animated calls only set a target. One repeating task measures the speed
 * during a drag and afterwards lets the content glide by friction or spring until both axes rest.
 * A changed offset becomes visible only through `applyOffsetAndNotify`, which also updates the
 * scrollbar and calls the scroll handler.
 */
#include "engine/Scroller.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/Clock.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"

namespace {

constexpr float frameSeconds = 1 / 60.f;
constexpr float frictionPerSecond = 2.8f;  // The speed falls by the factor exp(-2.8) each second.
constexpr float springStrength = 18;       // Pulls the offset to its target or back into range.
constexpr float overscrollShare = 0.4f;    // Beyond an end, the content follows the finger by this share.
constexpr float maxSpeed = 6000, minSpeed = 20, maxSpeedForTaps = 60;  // In points per second.
constexpr float pointsPerWheelStep = 90;
constexpr float scrollbarWidth = 4;

}  // namespace

// Covers the content and takes touches away from it: all of them while input is blocked, and those that are meant to
// stop fast scrolling.
struct Scroller::TouchShield : Node {
    explicit TouchShield(Scroller& owner) : Node(owner.size()), scroller(owner) { setTouchable(true); }
    bool hitTest(Point localPoint) const override {
        return Node::hitTest(localPoint) && scroller.isContentTouchBlocked();
    }
    // The qualified call skips overrides in derived classes, so a touch on the shield only stops
    // the speed.
    bool touchBegan(const Touch& touch) override { return scroller.Scroller::touchBegan(touch); }
    Scroller& scroller;
};

Scroller::Scroller(Size size, ScrollDirection direction)
    : Control(size),
      direction_(direction),
      content_(makeChild<Node>()),
      scrollbar_(makeChild<ColorLayer>(Size{}, rgb(0x8a5a2b).withAlpha(170))),
      touchShield_(makeChild<TouchShield>(*this)) {
    setClipsChildren(true);
    scrollbar_.setOpacity(0);
}

float Scroller::Axis::clamped(float value) const {
    return std::max(0.f, std::min(value, maxOffset));
}

void Scroller::Axis::setOffsetKeepingSpeed(float newOffset) {
    // Shifts the previous offset equally, so that `measureSpeed` does not mistake the jump for
    // finger movement.
    previousOffset += newOffset - offset;
    offset = newOffset;
}

void Scroller::Axis::stop() {
    pointsPerSecond = 0;
    targetOffset.reset();
}

void Scroller::Axis::setMaxOffset(float newMaxOffset, ScrollReset scrollReset) {
    const float overscroll = std::max(0.f, offset - maxOffset);  // Kept, so that a bounce continues.
    maxOffset = newMaxOffset < 1 ? 0 : newMaxOffset;
    if (scrollReset == ScrollReset::None) {
        // With offset 520, maximum 500 and a new maximum of 300, the offset becomes 320, which
        // keeps the 20 points of overscroll.
        setOffsetKeepingSpeed(std::min(offset, maxOffset + overscroll));
        if (targetOffset) targetOffset = clamped(*targetOffset);
    } else {
        setOffsetKeepingSpeed(scrollReset == ScrollReset::ToStart ? 0 : maxOffset);
        stop();
    }
}

void Scroller::Axis::startDrag() {
    previousOffset = offset;
    stop();
}

// Converts the overscroll back to finger distance before adding the new distance, so the result
// does not depend on how a drag is split up. With bouncing and a maximum of 500, a drag by 60 from
// 480 gives 516, and another 10 gives 520.
void Scroller::Axis::dragBy(float distance, bool bounces) {
    if (!canScroll()) return;
    const float clampedOffset = clamped(offset),
                draggedOffset = clampedOffset + (offset - clampedOffset) / overscrollShare + distance,
                clampedTarget = clamped(draggedOffset);
    offset = bounces ? clampedTarget + (draggedOffset - clampedTarget) * overscrollShare : clampedTarget;
}

// Averages the old speed with the latest one, so a finger that rests before lifting halves it in
// each frame. `seconds` must not be zero.
void Scroller::Axis::measureSpeed(float seconds) {
    pointsPerSecond = std::clamp((pointsPerSecond + (offset - previousOffset) / seconds) / 2, -maxSpeed, maxSpeed);
    previousOffset = offset;
}

// Uses the spring while there is a target or the offset is out of range, otherwise friction.
// Returns true while more steps are needed.
bool Scroller::Axis::advanceGlideAndTestMoving(float seconds, bool bounces) {
    const float restOffset = targetOffset.value_or(clamped(offset));
    if (targetOffset || offset != restOffset) {  // A critically damped spring, which never overshoots.
        const float distance = offset - restOffset, impulse = pointsPerSecond + springStrength * distance,
                    decay = std::exp(-springStrength * seconds);
        offset = restOffset + (distance + impulse * seconds) * decay;
        pointsPerSecond = (pointsPerSecond - springStrength * impulse * seconds) * decay;
        if (std::abs(offset - restOffset) < 0.5f && std::abs(pointsPerSecond) < minSpeed) {
            offset = restOffset;
            stop();
        }
    } else {
        offset += pointsPerSecond * seconds;
        pointsPerSecond *= std::exp(-frictionPerSecond * seconds);
        // Exponential decay never reaches zero, so the glide is cut off here. From 600 points per
        // second, this takes about 1.2 seconds.
        if (std::abs(pointsPerSecond) < minSpeed) pointsPerSecond = 0;
    }
    if (!bounces && offset != clamped(offset)) {
        offset = clamped(offset);
        pointsPerSecond = 0;
    }
    return pointsPerSecond != 0 || targetOffset || offset != clamped(offset);
}

void Scroller::setContentSize(Size size, ScrollReset scrollReset) {
    content_.setSize(size);
    xAxis_.setMaxOffset(direction_ == ScrollDirection::Vertical ? 0 : size.width - this->size().width, scrollReset);
    yAxis_.setMaxOffset(direction_ == ScrollDirection::Horizontal ? 0 : size.height - this->size().height, scrollReset);
    applyOffsetAndNotify();
}

void Scroller::onSizeChanged() {
    touchShield_.setSize(size());
    setContentSize(content_.size());
}

void Scroller::setOffset(Point offset, ScrollMotion motion) {
    if (motion == ScrollMotion::Animated) {
        glideTo(xAxis_, offset.x);
        glideTo(yAxis_, offset.y);
        return;
    }
    for (const auto& [axis, newOffset] : {std::pair(&xAxis_, offset.x), std::pair(&yAxis_, offset.y)}) {
        axis->setOffsetKeepingSpeed(axis->clamped(newOffset));
        axis->stop();
    }
    applyOffsetAndNotify();
}

// Setting the present offset clears speeds and targets and also ends an overscroll at once.
void Scroller::stopGliding() {
    setOffset(offset());
}

void Scroller::scrollToShow(Rect contentRect, ScrollMotion motion) {
    // Moves as little as possible. For a view of 400 at offset 100, a range from 450 to 550 gives
    // 150. If the range is longer than the view, its start is shown.
    const auto nearest = [](float current, float viewLength, float from, float length) {
        return std::min(from, std::max(current, from + length - viewLength));
    };
    const float top = content_.size().height - contentRect.y - contentRect.height;
    setOffset({nearest(xAxis_.offset, size().width, contentRect.x, contentRect.width),
               nearest(yAxis_.offset, size().height, top, contentRect.height)},
              motion);
}

// The lock concerns the player's drags, wheel and keys. `setOffset` still works.
void Scroller::setScrollLocked(bool locked) {
    isScrollLocked_ = locked;
    if (locked) stopGliding();
}

void Scroller::setScrollbarEnabled(bool enabled) {
    scrollbar_.setVisible(enabled);
}

bool Scroller::isContentTouchBlocked() const {
    return !isEnabledAndUnblocked() || std::hypot(xAxis_.pointsPerSecond, yAxis_.pointsPerSecond) > maxSpeedForTaps;
}

bool Scroller::touchBegan(const Touch&) {
    // Targets stay, so an animated scroll goes on until a drag takes over the touch.
    xAxis_.pointsPerSecond = yAxis_.pointsPerSecond = 0;
    return true;
}

bool Scroller::tryTakeOverTouch(const Touch& touch) {
    if (!isEnabled() || isScrollLocked_) return false;
    const Point movement = toLocal(touch.position) - toLocal(touch.startPosition);
    const float x = std::abs(movement.x), y = std::abs(movement.y);
    // If only one axis can scroll, the movement must go mainly along it, which leaves crosswise
    // drags to other nodes. A vertical list refuses a movement of 30 across and 20 along.
    const bool across = xAxis_.canScroll() && x > maxTapMovement && (yAxis_.canScroll() || x >= y);
    const bool along = yAxis_.canScroll() && y > maxTapMovement && (xAxis_.canScroll() || y >= x);
    if (!across && !along) return false;
    xAxis_.startDrag();
    yAxis_.startDrag();
    isDragging_ = true;
    startMotionTask();
    return true;
}

void Scroller::touchMoved(const Touch& touch) {
    if (!isDragging_) return;
    const Point by = toLocal(touch.position) - toLocal(touch.previousPosition);
    // Moving the finger left or up increases the offset, hence the different signs.
    xAxis_.dragBy(-by.x, bounces_);
    yAxis_.dragBy(by.y, bounces_);
    applyOffsetAndNotify();
}

void Scroller::touchEnded(const Touch& touch) {
    // The measured speed is left in the axes, so the motion task can glide on from it.
    if (std::exchange(isDragging_, false)) onDragEnded(toLocal(touch.position) - toLocal(touch.startPosition));
}

void Scroller::touchCancelled(const Touch&) {
    if (!std::exchange(isDragging_, false)) return;
    xAxis_.pointsPerSecond = yAxis_.pointsPerSecond = 0;
    onDragEnded({});
}

// Returns false at the end of the content, so that an outer scroller can use the wheel.
bool Scroller::handleWheel(float stepsUp) {
    const Axis& axis = yAxis_.canScroll() ? yAxis_ : xAxis_;
    // Adds to the pending target, so quick wheel steps accumulate: in long content, two steps down
    // from 0 aim at 90 and then 180.
    const float currentTarget = axis.targetOffset.value_or(axis.offset), distance = -stepsUp * pointsPerWheelStep;
    return axis.clamped(currentTarget + distance) != currentTarget && glideByIfScrollable(distance);
}

bool Scroller::handleKey(Key key) {
    const float pageLength = 0.9f * (yAxis_.canScroll() ? size().height : size().width);
    constexpr float toTheEnd = 1e9f;
    switch (key) {
        case Key::PageUp:
            return glideByIfScrollable(-pageLength);
        case Key::PageDown:
            return glideByIfScrollable(pageLength);
        case Key::Home:
            return glideByIfScrollable(-toTheEnd);
        case Key::End:
            return glideByIfScrollable(toTheEnd);
        default:
            return false;
    }
}

bool Scroller::canPlayerScroll() const {
    return isEnabled() && !isScrollLocked_ && (xAxis_.canScroll() || yAxis_.canScroll());
}

bool Scroller::glideByIfScrollable(float distance) {
    if (!canPlayerScroll()) return false;
    Axis& axis = yAxis_.canScroll() ? yAxis_ : xAxis_;
    glideTo(axis, axis.targetOffset.value_or(axis.offset) + distance);
    return true;
}

void Scroller::glideTo(Axis& axis, float targetOffset) {
    axis.targetOffset = axis.clamped(targetOffset);
    startMotionTask();
}

// Starts the task that moves the content until it comes to rest. During a drag, the task measures the finger's speed.
void Scroller::startMotionTask() {
    if (motionTask_.isRunning()) return;
    stopOwnActions(scrollbar_);
    // Without this, the first step would include the whole time at rest.
    lastMotionStepAtGameSeconds_ = theClock().gameSecondsSinceStart();
    motionTask_ = runEvery(0, [this] {
        const double now = theClock().gameSecondsSinceStart();
        advanceMotion(float(now - std::exchange(lastMotionStepAtGameSeconds_, now)));
    });
}

void Scroller::advanceMotion(float seconds) {
    // `measureSpeed` divides by the time.
    if (seconds <= 0) return;
    if (isDragging_) {
        xAxis_.measureSpeed(seconds);
        yAxis_.measureSpeed(seconds);
        return;
    }
    bool isMoving = true;
    // Splits a long frame, for example 0.04 s into two steps of 1/60 s and a remainder, so that
    // the change from friction to spring at an edge depends less on the frame rate.
    for (; isMoving && seconds > 1e-5f; seconds -= frameSeconds) {
        const float part = std::min(seconds, frameSeconds);
        // Both calls come before the `||`, which would skip the second axis while the first one
        // moves.
        const bool isXMoving = xAxis_.advanceGlideAndTestMoving(part, bounces_),
                   isYMoving = yAxis_.advanceGlideAndTestMoving(part, bounces_);
        isMoving = isXMoving || isYMoving;
    }
    if (!isMoving) {
        // Stopped before the offset is applied, since `showScrollbarIfMoving` would otherwise make
        // the bar opaque again.
        motionTask_.stop();
        if (scrollbar_.isVisible()) runAction(scrollbar_, fadeTo(0.4, 0));
    }
    applyOffsetAndNotify();
}

// Moves the content to the offset, rounded to whole pixels, because texts and pictures would jitter otherwise.
void Scroller::applyOffsetAndNotify() {
    const float pixelsPerPoint = scenes().pixelsPerPoint();
    const auto toWholePixels = [pixelsPerPoint](float place) {
        return std::round(place * pixelsPerPoint) / pixelsPerPoint;
    };
    // At offset 0 the tops coincide: a view of 400 with content of 1000 gives a y of -600, and
    // offset 600 gives 0. The offsets stay unrounded, so slow movement still adds up.
    content_.setPosition(
        {toWholePixels(-xAxis_.offset), toWholePixels(size().height - content_.size().height + yAxis_.offset)});
    showScrollbarIfMoving();
    updateVisibleContent();
    // The reported offset is updated first, so a handler that sets the same offset is not called
    // again. A copy is run, so the handler may replace `onScroll_`.
    if (std::exchange(reportedOffset_, offset()) != offset()) runHandlerAndTrackControl(Handler(onScroll_));
}

void Scroller::showScrollbarIfMoving() {
    if (!motionTask_.isRunning()) return;
    const Size view = size();
    const bool isVertical = yAxis_.canScroll();
    const Axis& axis = isVertical ? yAxis_ : xAxis_;
    const float viewLength = isVertical ? view.height : view.width;
    // The bar takes the same share of the view as the view takes of the content. A view of 400
    // with 1200 points to scroll gives a length of 100, and at offset 600 the bar starts at 150.
    const float length = std::max(30.f, viewLength * viewLength / (viewLength + axis.maxOffset));
    const float from = axis.clamped(axis.offset) / std::max(1.f, axis.maxOffset) * (viewLength - length);
    scrollbar_.setOpacity(255);
    scrollbar_.setSize(isVertical ? Size{scrollbarWidth, length} : Size{length, scrollbarWidth});
    scrollbar_.setPosition(isVertical ? Point{view.width - scrollbarWidth - 1, view.height - from - length}
                                      : Point{from, 1});
}
