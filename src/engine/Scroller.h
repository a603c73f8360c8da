#pragma once
#include <optional>

#include "engine/Control.h"

class ColorLayer;

enum class ScrollMotion { Animated, Instant };
enum class ScrollDirection { Vertical, Horizontal, Both };
// Where a list scrolls to when its content has changed.
enum class ScrollReset { None, ToStart, ToEnd };

// The base class of views that scroll content larger than themselves by touch, wheel and keys. `blockInput` stops the
// touches on the content, but not the scrolling; `setScrollLocked` does the opposite.
class Scroller : public Control {
public:
    Scroller(Size size, ScrollDirection direction);

    Node& content() const { return content_; }
    ScrollDirection direction() const { return direction_; }

    // The distance from the upper left corner of the content to that of the view, to the right and downwards. It is
    // between 0 and `maxOffset`, except while the view bounces at an end.
    Point offset() const { return {xAxis_.offset, yAxis_.offset}; }
    Point maxOffset() const { return {xAxis_.maxOffset, yAxis_.maxOffset}; }
    void setOffset(Point offset, ScrollMotion motion = ScrollMotion::Instant);
    // Scrolls no further than necessary.
    void scrollToShow(Rect contentRect, ScrollMotion motion = ScrollMotion::Animated);

    void setScrollLocked(bool locked);
    bool canPlayerScroll() const;
    void setBounces(bool bounces) { bounces_ = bounces; }
    void setScrollbarEnabled(bool enabled);                             // The bar shows only while the view scrolls.
    void onScroll(Handler handler) { onScroll_ = std::move(handler); }  // Called for each change of the offset.

    bool touchBegan(const Touch& touch) override;
    void touchMoved(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;
    void touchCancelled(const Touch& touch) override;
    bool tryTakeOverTouch(const Touch& touch) override;
    bool handleWheel(float stepsUp) override;
    bool handleKey(Key key) override;

protected:
    static constexpr float maxTapMovement = 10;  // In points. A touch that moves further is a drag.

    struct Axis {
        float offset = 0, maxOffset = 0;
        float pointsPerSecond = 0;
        std::optional<float> targetOffset;  // Set while the view scrolls to a certain offset by itself.
        float previousOffset = 0;           // The offset in the last frame, for measuring the speed of a drag.

        bool canScroll() const { return maxOffset > 0; }
        float clamped(float value) const;
        void setOffsetKeepingSpeed(float newOffset);  // A running drag continues from there.
        void stop();
        void setMaxOffset(float newMaxOffset, ScrollReset scrollReset);
        void startDrag();
        void dragBy(float distance, bool bounces);
        void measureSpeed(float seconds);
        bool advanceGlideAndTestMoving(float seconds, bool bounces);  // Returns false once the axis has come to rest.
    };

    void setContentSize(Size size, ScrollReset scrollReset = ScrollReset::None);
    virtual void updateVisibleContent() {}
    virtual void onDragEnded([[maybe_unused]] Point dragDistance) {}
    void onSizeChanged() override;
    void onExitActiveScene() override { isDragging_ = false; }

    const ScrollDirection direction_;
    Axis xAxis_, yAxis_;
    bool isDragging_ = false;

private:
    struct TouchShield;
    bool isContentTouchBlocked() const;
    bool glideByIfScrollable(float distance);
    void glideTo(Axis& axis, float targetOffset);
    void startMotionTask();
    void stopGliding();
    void advanceMotion(float seconds);
    void applyOffsetAndNotify();
    void showScrollbarIfMoving();

    Node& content_;
    ColorLayer& scrollbar_;
    TouchShield& touchShield_;
    Handler onScroll_;
    TaskHandle motionTask_;
    double lastMotionStepAtGameSeconds_ = 0;
    Point reportedOffset_;
    bool isScrollLocked_ = false, bounces_ = true;
};
