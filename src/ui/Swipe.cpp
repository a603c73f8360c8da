/*
 * Recognizes taps and horizontal swipes with an invisible control on top of an area. A touch
 * passes from began over moved to ended or cancelled, and `isTouched_` links these steps: without
 * it, the later ones do nothing. An optional node is dragged along and returns to `homePosition_`
 * in the end.
 */
#include "ui/Swipe.h"

#include "engine/Control.h"
#include "engine/SceneManager.h"

namespace {

constexpr float maxTapDistance = 10;
constexpr double slideSeconds = 0.2;

// An invisible control above the area.
class SwipeArea : public Control {
public:
    SwipeArea(Size size, SwipeOptions options)
        : Control(size), options_(std::move(options)), movedNode_(options_.movedNode) {}

    bool touchBegan(const Touch&) override {
        // The touch is still answered with true here, but as `isTouched_` stays false it moves
        // nothing and triggers no handler.
        if (!isEnabledAndUnblocked()) return true;
        isTouched_ = true;
        if (!movedNode_) return true;
        // A touch can catch the node in the middle of its slide. Its position then must not become
        // the new home, so `homePosition_` is only read when no slide runs.
        if (slide_.isRunning())
            stopOwnActions(*movedNode_);
        else
            homePosition_ = movedNode_->position();
        return true;
    }

    void touchMoved(const Touch& touch) override {
        // Both finger positions are converted to the parent's coordinates, so the node keeps up
        // with the finger even if the parent is scaled.
        if (isTouched_ && movedNode_ && movedNode_->parent())
            moveNode(movedNode_->position().x + movedNode_->parent()->toLocal(touch.position).x -
                     movedNode_->parent()->toLocal(touch.previousPosition).x);
    }

    void touchEnded(const Touch& touch) override {
        if (!std::exchange(isTouched_, false)) return;
        const Point movement = touch.totalMovement();
        const float swipeDistance = size().width / 3;
        if (std::abs(movement.x) <= maxTapDistance && std::abs(movement.y) <= maxTapDistance) {
            if (isInTapArea(toLocal(touch.position))) runHandlerAndTrackControl(options_.onTap);
        } else if (std::abs(movement.x) >= swipeDistance)
            runHandlerAndTrackControl([this, indexStep = movement.x < 0 ? 1 : -1] {
                if (options_.onSwipeToNeighbour && options_.onSwipeToNeighbour(indexStep) && movedNode_)
                    moveNode(homePosition_.x + float(indexStep) * scenes().topSceneSize().width);
            });
        slideHome();
    }

    void touchCancelled(const Touch&) override {
        if (std::exchange(isTouched_, false)) slideHome();
    }

private:
    bool isInTapArea(Point at) const {
        const Point off = at - Point{size().width / 2, size().height / 2};
        // A size of 100 accepts taps up to 50 from the middle on both axes.
        return !options_.tappableCenterSize ||
               std::max(std::abs(off.x), std::abs(off.y)) <= *options_.tappableCenterSize / 2;
    }

    void moveNode(float x) { movedNode_->setPosition({x, homePosition_.y}); }

    void slideHome() {
        if (movedNode_ && movedNode_->position() != homePosition_)
            slide_ = runAction(*movedNode_, moveTo(slideSeconds, homePosition_, Easing::Out));
    }

    const SwipeOptions options_;
    const WeakRef<Node> movedNode_;
    Point homePosition_;
    TaskHandle slide_;
    bool isTouched_ = false;
};

}  // namespace

void addSwipeArea(Node& area, SwipeOptions options) {
    area.addChild(std::make_unique<SwipeArea>(area.size(), std::move(options)));
}
