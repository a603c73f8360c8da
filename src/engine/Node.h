#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Key.h"
#include "engine/Lifetime.h"
#include "engine/Touch.h"

class Painter;

// The position of a node in its parent. Members without a value leave the node unchanged.
struct Placement {
    // In points from the parent's lower left corner, or from the point that `parentAnchor` names.
    std::optional<Point> offset;
    // A point of the parent: {0, 0} is its lower left corner, {1, 1} its upper right one.
    std::optional<Point> parentAnchor;
    std::optional<Point> anchor;
    std::optional<int> zOrder;  // Below 0, the node is drawn behind its parent, unless that clips its children.
};

// The base class of everything on the screen. A node owns its children and draws them in the order of their z order;
// of two with the same z order, the newer one is on top. Animations are actions that a `Scope` runs on a node.
class Node {
    Lifetime lifetime_;

public:
    Node() = default;
    explicit Node(Size size) : size_(size) {}
    virtual ~Node();
    Node(const Node&) = delete;
    Node& operator=(const Node&) = delete;

    template <class T>
    T& addChild(std::unique_ptr<T> child, const Placement& placement = {}) {
        T& added = *child;
        attachChild(std::move(child), placement);
        return added;
    }
    template <class T, class... A>
    T& makeChild(A&&... args) {
        return addChild(std::make_unique<T>(std::forward<A>(args)...));
    }
    // Removes the node from its parent and ends its lifetime. Its memory is freed at the end of the frame, so that a
    // handler of the node may destroy it.
    void destroy();
    // Does the same for a node without a parent.
    static void destroyDetached(std::unique_ptr<Node> node);
    // Does the same as `destroy`, but the caller gets the node and can still paint it.
    std::unique_ptr<Node> endLifetimeAndDetach();
    void destroyChildren();
    // Removes the node from its parent without ending its lifetime.
    std::unique_ptr<Node> detach();
    // Keeps the node's position on the screen, its timers and its lifetime.
    void moveToParentInPlace(Node& newParent);
    Node* parent() const { return parent_; }
    const std::vector<std::unique_ptr<Node>>& children() const { return children_; }
    bool isSelfOrDescendantOf(const Node& ancestor) const;
    const Lifetime& lifetime() const { return lifetime_; }

    // The position is that of the node's anchor. The anchor is a share of the node's size: {0.5, 0.5} is its center.
    void place(const Placement& placement);
    void setPosition(Point position);
    void setX(float x) { setPosition({x, position_.y}); }
    void setY(float y) { setPosition({position_.x, y}); }
    void setAnchor(Point anchor);
    void setSize(Size size);
    void setScale(float scale) { setScale(scale, scale); }
    void setScale(float x, float y);
    void setRotation(float clockwiseDegrees);
    void setZOrder(int zOrder);
    void setName(std::string name) { name_ = std::move(name); }
    Point position() const { return position_; }
    Point anchor() const { return anchor_; }
    Size size() const { return size_; }
    float scaleX() const { return scaleX_; }
    float scaleY() const { return scaleY_; }
    float rotationDegrees() const { return rotationDegrees_; }
    int zOrder() const { return zOrder_; }
    const std::string& name() const { return name_; }
    Rect unrotatedBoundsInParent() const;

    // These properties apply to the children as well.
    void setVisible(bool visible);
    void setOpacity(float opacity255);
    void setTint(Color tint);
    void setGreyscale(bool greyscale);
    void setClipsChildren(bool clips);
    // Tells texts in this node which shade of an `AdaptiveColor` is readable here. Draws nothing.
    void setAdaptiveColorBackground(Background background);
    bool isVisible() const { return isVisible_; }
    bool isVisibleInActiveScene() const;  // False if any ancestor is hidden or the scene is not active.
    float opacity255() const { return opacity255_; }
    Color tint() const { return tint_; }
    bool isGreyscale() const { return isGreyscale_; }
    bool clipsChildren() const { return clipsChildren_; }
    Background adaptiveColorBackground() const;  // The value of the nearest ancestor that has one, or `Dark`.

    // The speed of the actions and timers of this node and its descendants, 1 being normal.
    void setTimeScale(float timeScale) { timeScale_ = timeScale; }
    float timeScale() const { return timeScale_; }
    float totalTimeScale() const;  // The product with the time scales of all ancestors.
    const AffineTransform& transformToParent() const;
    AffineTransform transformToScene() const;
    ScenePoint toScene(Point localPoint) const;
    ScenePoint sceneCenter() const { return toScene({size_.width / 2, size_.height / 2}); }
    Point toLocal(ScenePoint scenePoint) const { return transformToScene().inverse()({scenePoint.x, scenePoint.y}); }

    // A scene is active while it is the topmost one. Only nodes of the active scene are drawn and get touches.
    bool isInActiveScene() const { return isInActiveScene_; }
    bool wasEverInActiveScene() const { return wasEverInActiveScene_; }
    void enterActiveScene();
    void exitActiveScene();

    void paintTree(Painter& painter);  // Paints the node with its children.

    // The touchable nodes whose `hitTest` contains a new touch get `touchBegan`, topmost first, until one returns true.
    // That node receives the rest of the touch. Once the touch moves, an ancestor may take it over with
    // `tryTakeOverTouch`; this is how a list starts to scroll although the touch began on a button.
    void setTouchable(bool touchable) { isTouchable_ = touchable; }
    bool isTouchable() const { return isTouchable_; }
    virtual bool hitTest(Point localPoint) const;
    virtual bool observesTouches() const { return false; }  // If true, the node gets touches without taking them.
    virtual bool touchBegan(const Touch&) { return true; }
    virtual void touchMoved(const Touch&) {}
    virtual void touchEnded(const Touch&) {}
    virtual void touchCancelled(const Touch&) {}
    virtual bool tryTakeOverTouch(const Touch&) { return false; }
    virtual bool handleWheel(float /*stepsUp*/) { return false; }
    virtual bool handleKey(Key) { return false; }

    // The focused node gets keys before all others, and is the only one to get text.
    virtual void focusChanged(bool /*hasFocus*/) {}
    virtual bool handleTextInput(const std::string& /*text*/) { return false; }
    virtual void handleTextComposition(const std::string& /*text*/) {}  // Text that an input method may still change.

    virtual std::string displayedText() const { return {}; }

    static bool sceneNeedsRedraw;  // Set when any node of the active scene has changed its appearance.

protected:
    virtual void draw(Painter&) {}  // Draws the node without its children.
    // These are called each time the node's scene becomes active or stops being active, for example when another scene
    // covers it. One-time work belongs into the constructor and destructor.
    virtual void onEnterActiveScene() {}
    virtual void onExitActiveScene() {}
    virtual void onSizeChanged() {}
    virtual void onChildSizeOrVisibilityChanged() {}  // A child was resized, hidden or shown.
    virtual void onParentSizeChanged() {}
    void requestRedraw() {
        if (isInActiveScene_) sceneNeedsRedraw = true;
    }

private:
    void attachChild(std::unique_ptr<Node> child, const Placement& placement);
    void insertChild(std::unique_ptr<Node> child);
    std::unique_ptr<Node> releaseChild(Node& child);
    void endLifetimes();
    void invalidateTransform();

    Node* parent_ = nullptr;
    std::vector<std::unique_ptr<Node>> children_;
    std::string name_;
    Point position_, anchor_;
    Size size_;
    float scaleX_ = 1, scaleY_ = 1, rotationDegrees_ = 0, opacity255_ = 255, timeScale_ = 1;
    Color tint_;
    std::optional<Background> adaptiveColorBackgroundOverride_;
    int zOrder_ = 0;
    bool isVisible_ = true, isGreyscale_ = false, clipsChildren_ = false, isTouchable_ = false,
         isInActiveScene_ = false, wasEverInActiveScene_ = false;
    mutable bool isTransformValid_ = false;
    mutable AffineTransform transformToParent_;
};

// Keeps the nodes that were destroyed during this frame, since they may still be running a handler.
class DestroyedNodes {
public:
    void add(std::unique_ptr<Node> node) { nodes_.push_back(std::move(node)); }
    void clear();

private:
    std::vector<std::unique_ptr<Node>> nodes_;
};
