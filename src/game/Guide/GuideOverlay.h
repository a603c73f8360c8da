#pragma once

#include "data/Json.h"
#include "engine/List.h"
#include "engine/Picture.h"
#include "engine/Scope.h"

class Scroller;

// The darkness of a step that is over. It lies over whatever scene runs until the next step takes its place; if none
// comes it fades.
class GuideShade : public Widget {
public:
    explicit GuideShade(std::unique_ptr<ColorLayer> shade);
    void fade(double seconds);  // and is gone
};

// Darkens the screen but for one button, with a finger on it and somebody who tells why. Nothing else takes touches,
// and what it lies in stands still. Who touches beside it again and again wants to be left alone. Without `refused`
// nothing shows, and everything takes touches: only the press is seen.
class GuideOverlay : public Widget {
public:
    GuideOverlay(const Json& step, Node& button, Handler onPressed, Handler onDeclined);

    bool pointsAt(const Node& button) const;  // and it is still where it was
    WeakRef<GuideShade> leave();              // removes itself; its darkness stays for the next step, if it has any

    bool hitTest(Point local) const override { return !isOpen_ || !highlightedArea_.contains(local); }
    bool touchBegan(const Touch& touch) override;
    bool handleWheel(float) override { return true; }
    bool handleKey(KeyPtr) override { return isTouchable(); }

protected:
    void onEnter() override;
    void onExit() override;

private:
    void show(const Json& step, const Handler& onPressed);
    Rect showFinger(const Json& step, const List<Rect>& occupiedAreas);
    void showSpeech(const Json& step, const List<Rect>& occupiedAreas);
    void handleStrayTouch();
    float speechScale() const;
    void fadeInLater(Node& node, const Json& timesInMs);  // [milliseconds until it begins, and for which it takes]

    const WeakRef<const Node> button_;
    const ScreenPoint buttonCenter_;
    const Rect highlightedArea_;
    const Handler onDeclined_;
    List<WeakRef<Scroller>> lockedScrollers_;
    int strayTouchCount_ = 0;  // touches beside the button
    WeakRef<Node> speechBubble_;
    WeakRef<ColorLayer> dark_;
    std::shared_ptr<void> still_;  // what else beckons, while she speaks
    bool isOpen_ = false;          // after a short delay; until then nothing takes touches
};
