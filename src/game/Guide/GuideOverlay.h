#pragma once

#include "data/Json.h"
#include "engine/List.h"
#include "engine/Picture.h"
#include "engine/Scope.h"

class Scroller;

// Keeps the screen dark between two steps of the guide, also while the scene changes. It fades if no next step appears.
class GuideTransitionShade : public Widget {
public:
    explicit GuideTransitionShade(std::unique_ptr<ColorLayer> shade);
    // Destroys the shade at the end.
    void fadeAndDestroy(double seconds);
};

// Shows a step of the guide: the screen is dark except for one button, a finger points at it, and a speech bubble
// explains it. Other touches are blocked, and lists around the button do not scroll. After several touches beside the
// button `onDeclined` is called. Without `onDeclined` the overlay is invisible and only reports the press.
class GuideOverlay : public Widget {
public:
    GuideOverlay(const Json& step, Node& button, Handler onPressed, Handler onDeclined);

    // Returns false if the button has moved since.
    bool stillPointsAt(const Node& button) const;
    // Destroys the overlay. The returned shade keeps the screen dark; it is null if the screen was not dark.
    WeakRef<GuideTransitionShade> replaceWithShade();

    bool hitTest(Point local) const override { return !isStepShown_ || !highlightedArea_.contains(local); }
    bool touchBegan(const Touch& touch) override;
    bool handleWheel(float) override { return true; }
    bool handleKey(Key) override { return isTouchable(); }

protected:
    void onEnterActiveScene() override;
    void onExitActiveScene() override;

private:
    void showStep(const Json& step, const Handler& onPressed);
    Rect showFinger(const Json& step, const List<Rect>& occupiedAreas);
    void showSpeech(const Json& step, const List<Rect>& occupiedAreas);
    void pulseSpeechBubble();
    float speechScale() const;
    // `delayAndDurationMs` is [delay, duration].
    void fadeInLater(Node& node, const Json& delayAndDurationMs);

    const WeakRef<const Node> button_;
    const ScenePoint buttonCenter_;
    const Rect highlightedArea_;
    const Handler onDeclined_;
    List<WeakRef<Scroller>> lockedScrollers_;
    int strayTouchCount_ = 0;
    WeakRef<Node> speechBubble_;
    WeakRef<ColorLayer> shadeLayer_;
    // Stops the animations that draw attention to other buttons.
    std::shared_ptr<void> attentionPause_;
    // The step appears after a delay. All touches are blocked until then.
    bool isStepShown_ = false;
};
