#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Life.h"
#include "engine/Touch.h"

class Painter;

// Where a node goes in its parent. What is not named stays as it is.
struct Place {
    std::optional<Point> at;    // from the parent's lower left corner,
    std::optional<Point> from;  // or from this share of the parent's size
    std::optional<Point> anchor;
    std::optional<int> z;
};

// A thing on the screen, with things of its own inside. A parent owns its children and draws them by z, the later one
// on top. A node never moves by itself: scopes run actions on it.
class Node {
    Life life_;

public:
    Node() = default;
    explicit Node(Size size) : size_(size) {}
    virtual ~Node();
    Node(const Node&) = delete;
    Node& operator=(const Node&) = delete;

    // Family
    template <class T>
    T& add(std::unique_ptr<T> child, const Place& where = {}) {
        T& added = *child;
        adopt(std::move(child), where);
        return added;
    }
    template <class T, class... A>
    T& make(A&&... args) {
        return add(std::make_unique<T>(std::forward<A>(args)...));
    }
    void remove();                                 // for good: its life ends now, its memory with the frame
    static void bury(std::unique_ptr<Node> node);  // the same for one that has no parent
    std::unique_ptr<Node> retire();  // the same, but its memory goes to the caller, who can still paint its last look
    void removeChildren();
    std::unique_ptr<Node> take();  // out of the tree and kept by the caller, alive
    void setParent(Node& parent);  // keeps its place on the screen, its timers and its life
    Node* parent() const { return parent_; }
    const std::vector<std::unique_ptr<Node>>& children() const { return children_; }
    bool isWithin(const Node& ancestor) const;
    const Life& life() const { return life_; }

    // Place and shape. Positions are those of the anchor, a share of the node's own size.
    void place(const Place& where);
    void setPosition(Point position);
    void setX(float x) { setPosition({x, position_.y}); }
    void setY(float y) { setPosition({position_.x, y}); }
    void setAnchor(Point anchor);
    void setSize(Size size);
    void setScale(float scale) { setScale(scale, scale); }
    void setScale(float x, float y);
    void setRotation(float clockwise);
    void setZ(int z);
    void setName(std::string name) { name_ = std::move(name); }
    Point position() const { return position_; }
    Point anchor() const { return anchor_; }
    Size size() const { return size_; }
    float scaleX() const { return scaleX_; }
    float scaleY() const { return scaleY_; }
    float rotation() const { return rotation_; }
    int z() const { return z_; }
    const std::string& name() const { return name_; }
    Rect box() const;  // within the parent, unturned

    // Look. All of it passes on to the children.
    void setVisible(bool visible);
    void setOpacity(float opacity);  // 0 to 255
    void setColor(Color tint);
    void setGrey(bool grey);
    void setClip(bool clip);  // children are cut at the node's own edges
    void setGround(Ground ground);
    bool visible() const { return visible_; }
    bool seen() const;  // it and all above it are visible and on the stage
    float opacity() const { return opacity_; }
    Color color() const { return color_; }
    bool grey() const { return grey_; }
    bool clips() const { return clip_; }
    Ground ground() const;  // what words stand on here, as the nearest node around says that knows it; else it is dark

    // How fast actions and timers of this node and all below it run.
    void setSpeed(float speed) { speed_ = speed; }
    float speed() const { return speed_; }
    float speedInAll() const;

    // From here to the whole scene, and back.
    const Affine& transform() const;
    Affine toScene() const;
    ScreenPoint onScreen(Point local) const;
    ScreenPoint middle() const { return onScreen({size_.width / 2, size_.height / 2}); }
    Point local(ScreenPoint point) const { return toScene().inverse()({point.x, point.y}); }

    // On the stage: these come at every uncovering and covering. What is done once belongs in constructor and
    // destructor.
    bool entered() const { return entered_; }
    bool everEntered() const { return everEntered_; }
    void enterTree();
    void exitTree();

    void paint(Painter& painter);

    // Touch. A node is asked only where `covers` says yes, topmost first; who answers yes to "began" gets the rest.
    // While another holds the touch, the nodes around it may claim it once it moves: that is how lists scroll.
    void setTouchable(bool touchable) { touchable_ = touchable; }
    bool touchable() const { return touchable_; }
    virtual bool covers(Point local) const;
    virtual bool looksOn() const { return false; }  // gets every touch on it without taking any
    virtual bool touchBegan(const Touch&) { return true; }
    virtual void touchMoved(const Touch&) {}
    virtual void touchEnded(const Touch&) {}
    virtual void touchCancelled(const Touch&) {}
    virtual bool claims(const Touch&) { return false; }
    virtual bool wheel(float /*steps*/) { return false; }
    virtual bool key(Key) { return false; }

    // While it has the stage's focus, keys come to it first, and what is typed only to it.
    virtual void focusChanged(bool /*has*/) {}
    virtual bool typed(const std::string& /*text*/) { return false; }
    virtual void composing(const std::string& /*text*/) {}  // an input method has not settled on it yet

    // What a person reads here; the pilot looks for it.
    virtual std::string words() const { return {}; }

    // True once something on the stage looks different from the last frame.
    static bool anythingChanged;

protected:
    virtual void draw(Painter&) {}
    virtual void onEnter() {}
    virtual void onExit() {}
    virtual void onSize() {}
    virtual void onChildSize() {}  // one of them has another size, is hidden or is back
    virtual void onParentSize() {}
    void changed() {
        if (entered_) anythingChanged = true;
    }

private:
    void adopt(std::unique_ptr<Node> child, const Place& where);
    void insert(std::unique_ptr<Node> child);
    std::unique_ptr<Node> release(Node& child);
    void endLife();
    void moved();

    Node* parent_ = nullptr;
    std::vector<std::unique_ptr<Node>> children_;
    std::string name_;
    Point position_, anchor_;
    Size size_;
    float scaleX_ = 1, scaleY_ = 1, rotation_ = 0, opacity_ = 255, speed_ = 1;
    Color color_;
    std::optional<Ground> ground_;
    int z_ = 0;
    bool visible_ = true, grey_ = false, clip_ = false, touchable_ = false, entered_ = false, everEntered_ = false;
    mutable bool transformKnown_ = false;
    mutable Affine transform_;
};

// Nodes that were removed during this frame; they may still be running a handler.
class Graveyard {
public:
    void bury(std::unique_ptr<Node> node) { nodes_.push_back(std::move(node)); }
    void clear();

private:
    std::vector<std::unique_ptr<Node>> nodes_;
};
