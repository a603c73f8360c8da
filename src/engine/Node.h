#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Lifetime.h"
#include "engine/Touch.h"

class Painter;

// Where a node goes in its parent. What is not named stays as it is.
struct Placement {
    std::optional<Point> offset;       // from the parent's lower left corner,
    std::optional<Point> parentShare;  // or from this share of the parent's size
    std::optional<Point> anchor;
    std::optional<int> zOrder;
};

// A thing on the screen, with things of its own inside. A parent owns its children and draws them by z, the later one
// on top. A node never moves by itself: scopes run actions on it.
class Node {
    Lifetime lifetime_;

public:
    Node() = default;
    explicit Node(Size size) : size_(size) {}
    virtual ~Node();
    Node(const Node&) = delete;
    Node& operator=(const Node&) = delete;

    // Family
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
    void destroy();                                           // for good: its life ends now, its memory with the frame
    static void destroyDetached(std::unique_ptr<Node> node);  // the same for one that has no parent
    std::unique_ptr<Node>
    endLifetimeAndDetach();  // the same, but its memory goes to the caller, who can still paint its last look
    void destroyChildren();
    std::unique_ptr<Node> detach();      // out of the tree and kept by the caller, alive
    void moveToParent(Node& newParent);  // keeps its place on the screen, its timers and its life
    Node* parent() const { return parent_; }
    const std::vector<std::unique_ptr<Node>>& children() const { return children_; }
    bool isWithin(const Node& ancestor) const;
    const Lifetime& lifetime() const { return lifetime_; }

    // Place and shape. Positions are those of the anchor, a share of the node's own size.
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
    Rect boundsInParent() const;  // within the parent, unturned

    // Look. All of it passes on to the children.
    void setVisible(bool visible);
    void setOpacity(float opacity255);  // 0 to 255
    void setTint(Color tint);
    void setGreyscale(bool greyscale);
    void setClipsChildren(bool clips);  // children are cut at the node's own edges
    void setTextBackground(Background background);
    bool isVisible() const { return isVisible_; }
    bool isVisibleInScene() const;  // it and all above it are visible and on the stage
    float opacity() const { return opacity_; }
    Color tint() const { return tint_; }
    bool isGreyscale() const { return isGreyscale_; }
    bool clipsChildren() const { return clipsChildren_; }
    Background textBackground()
        const;  // what words stand on here, as the nearest node around says that knows it; else it is dark

    // How fast actions and timers of this node and all below it run.
    void setTimeScale(float timeScale) { timeScale_ = timeScale; }
    float timeScale() const { return timeScale_; }
    float totalTimeScale() const;

    // From here to the whole scene, and back.
    const AffineTransform& transformToParent() const;
    AffineTransform transformToScene() const;
    ScreenPoint toScreen(Point localPoint) const;
    ScreenPoint screenCenter() const { return toScreen({size_.width / 2, size_.height / 2}); }
    Point toLocal(ScreenPoint screenPoint) const {
        return transformToScene().inverse()({screenPoint.x, screenPoint.y});
    }

    // On the stage: these come at every uncovering and covering. What is done once belongs in constructor and
    // destructor.
    bool isInActiveScene() const { return isInActiveScene_; }
    bool wasEverInActiveScene() const { return wasEverInActiveScene_; }
    void enterScene();
    void exitScene();

    void paintTree(Painter& painter);

    // Touch. A node is asked only where `covers` says yes, topmost first; who answers yes to "began" gets the rest.
    // While another holds the touch, the nodes around it may claim it once it moves: that is how lists scroll.
    void setTouchable(bool touchable) { isTouchable_ = touchable; }
    bool isTouchable() const { return isTouchable_; }
    virtual bool hitTest(Point localPoint) const;
    virtual bool observesTouches() const { return false; }  // gets every touch on it without taking any
    virtual bool touchBegan(const Touch&) { return true; }
    virtual void touchMoved(const Touch&) {}
    virtual void touchEnded(const Touch&) {}
    virtual void touchCancelled(const Touch&) {}
    virtual bool tryClaimTouch(const Touch&) { return false; }
    virtual bool handleWheel(float /*steps*/) { return false; }
    virtual bool handleKey(Key) { return false; }

    // While it has the stage's focus, keys come to it first, and what is typed only to it.
    virtual void focusChanged(bool /*has*/) {}
    virtual bool handleTextInput(const std::string& /*text*/) { return false; }
    virtual void handleTextComposition(const std::string& /*text*/) {}  // an input method has not settled on it yet

    // What a person reads here; the pilot looks for it.
    virtual std::string displayedText() const { return {}; }

    // True once something on the stage looks different from the last frame.
    static bool sceneNeedsRedraw;

protected:
    virtual void draw(Painter&) {}
    virtual void onEnter() {}
    virtual void onExit() {}
    virtual void onSizeChanged() {}
    virtual void onChildLayoutChanged() {}  // one of them has another size, is hidden or is back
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
    float scaleX_ = 1, scaleY_ = 1, rotationDegrees_ = 0, opacity_ = 255, timeScale_ = 1;
    Color tint_;
    std::optional<Background> textBackground_;
    int zOrder_ = 0;
    bool isVisible_ = true, isGreyscale_ = false, clipsChildren_ = false, isTouchable_ = false,
         isInActiveScene_ = false, wasEverInActiveScene_ = false;
    mutable bool isTransformValid_ = false;
    mutable AffineTransform transformToParent_;
};

// Nodes that were removed during this frame; they may still be running a handler.
class DestroyedNodes {
public:
    void add(std::unique_ptr<Node> node) { nodes_.push_back(std::move(node)); }
    void clear();

private:
    std::vector<std::unique_ptr<Node>> nodes_;
};
