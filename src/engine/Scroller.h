#pragma once
#include <optional>

#include "engine/Control.h"

class ColorLayer;

enum class ScrollDirection { Vertical, Horizontal, Both };
enum class ScrollReset { None, ToStart, ToEnd };  // what is in view after the content has changed

// A window on something larger than itself, which finger, wheel and keys move along. A hold keeps touches from all that
// lies in it, yet lets it scroll; a lock does the opposite. At rest it costs nothing.
class Scroller : public Control {
public:
    Scroller(Size size, ScrollDirection direction);

    Node& content() const { return content_; }
    ScrollDirection direction() const { return direction_; }

    // How far the view has gone from the upper left corner of the content, rightwards and downwards. It stays in range.
    Point offset() const { return {xAxis_.offset, yAxis_.offset}; }
    Point maxOffset() const { return {xAxis_.maxOffset, yAxis_.maxOffset}; }
    void setOffset(Point offset, bool isAnimated = false);
    void scrollToShow(Rect contentRect, bool isAnimated = true);  // of the content, by the shortest way

    void setScrollLocked(bool locked);
    void setBounces(bool bounces) { bounces_ = bounces; }
    void setScrollbarVisible(bool visible);                             // of the place, at the edge, while it moves
    void onScroll(Handler handler) { onScroll_ = std::move(handler); }  // the offset is another one, whoever changed it

    bool touchBegan(const Touch& touch) override;
    void touchMoved(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;
    void touchCancelled(const Touch& touch) override;
    bool tryClaimTouch(const Touch& touch) override;
    bool handleWheel(float steps) override;
    bool handleKey(Key key) override;

protected:
    static constexpr float maxTapMovement = 10;  // a finger that moves no further than this has tapped

    // One of the two directions.
    struct Axis {
        float offset = 0, maxOffset = 0;
        float pointsPerSecond = 0;          // points a second
        std::optional<float> targetOffset;  // to which it moves by itself
        float previousOffset = 0;           // where it was a frame ago

        bool canScroll() const { return maxOffset > 0; }
        float clamped(float value) const;
        void jumpTo(float newOffset);
        void setMaxOffset(float newMaxOffset, ScrollReset scrollReset);
        void startDrag();
        void dragBy(float distance, bool bounces);
        void measureSpeed(float seconds);                // how fast the finger is
        bool advanceGlide(float seconds, bool bounces);  // false once it rests
    };

    void setContentSize(Size size, ScrollReset scrollReset = ScrollReset::None);
    virtual void onOffsetChanged() {}             // another part of the content is in view
    virtual void onDragEnded(Point /*moved*/) {}  // by the finger, which has dragged it so far
    void onSizeChanged() override;
    void onExit() override { isDragging_ = false; }

    const ScrollDirection direction_;
    Axis xAxis_, yAxis_;
    bool isDragging_ = false;

private:
    struct TouchShield;
    bool isContentTouchBlocked() const;
    bool scrollBy(float distance);
    void glideTo(Axis& axis, float targetOffset);
    void startGliding();
    void advanceGliding(float seconds);
    void applyOffset();
    void updateScrollbar();

    Node& content_;
    ColorLayer& scrollbar_;
    TouchShield& touchShield_;
    Handler onScroll_;
    TaskHandle glideTask_;
    double lastStepAt_ = 0;
    Point reportedOffset_;
    bool isScrollLocked_ = false, bounces_ = true;
};
