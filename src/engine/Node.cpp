/*
 * Implements the node tree: ownership, placement, activation, transforms and painting. Parents own
 * their children, and each child points back to its parent, so walks upwards collect scene
 * transforms, visibility and time scale. Setters mark the cached transform as invalid or request a
 * redraw. Removal runs in a fixed order: lifetimes end, the subtree leaves the active scene, the
 * parent lets go, and `DestroyedNodes` holds the memory until it is cleared.
 */
#include "engine/Node.h"

#include <algorithm>
#include <cmath>

#include "engine/HandlerErrors.h"
#include "engine/Log.h"
#include "engine/Painter.h"

bool Node::sceneNeedsRedraw = true;

Node::~Node() {
    // This body runs before the members are destroyed, so the lifetime is over while the children
    // still exist.
    lifetime_.end();
}

void Node::attachChild(std::unique_ptr<Node> child, const Placement& placement) {
    Node& added = *child;
    insertChild(std::move(child));
    // Placing needs the parent's size, so the child is inserted first. It happens before
    // `enterActiveScene`, so that the handler already sees the final position.
    added.place(placement);
    if (isInActiveScene_) added.enterActiveScene();
    requestRedraw();
}

// Keeps the children sorted by z order.
void Node::insertChild(std::unique_ptr<Node> child) {
    child->parent_ = this;
    // `upper_bound` finds the place behind all equal values: with z orders 0, 0, 1, a new 0 goes
    // to index 2 and is drawn above the older two.
    const auto above = std::upper_bound(children_.begin(), children_.end(), child->zOrder_,
                                        [](int z, const auto& other) { return z < other->zOrder_; });
    children_.insert(above, std::move(child));
}

std::unique_ptr<Node> Node::releaseChild(Node& child) {
    const auto found =
        std::find_if(children_.begin(), children_.end(), [&](const auto& c) { return c.get() == &child; });
    if (found == children_.end()) return nullptr;
    auto released = std::move(*found);
    children_.erase(found);
    released->parent_ = nullptr;
    return released;
}

void Node::destroy() {
    if (auto self = endLifetimeAndDetach()) destroyDetached(std::move(self));
}

std::unique_ptr<Node> Node::endLifetimeAndDetach() {
    // A second `destroy`, for example from the node's own `onExitActiveScene`, finds the lifetime
    // ended and does nothing.
    if (!parent_ || lifetime_.hasEnded()) return nullptr;
    // This must come before `exitActiveScene`, because `requestRedraw` has no effect on a node
    // outside the active scene.
    requestRedraw();
    Node& oldParent = *parent_;
    endLifetimes();
    exitActiveScene();
    return oldParent.releaseChild(*this);
}

void Node::destroyDetached(std::unique_ptr<Node> node) {
    if (!node) return;
    node->endLifetimes();
    node->exitActiveScene();
    context().service<DestroyedNodes>().add(std::move(node));
}

void Node::destroyChildren() {
    while (!children_.empty()) {
        const std::size_t previousCount = children_.size();
        children_.back()->destroy();
        if (children_.size() >= previousCount) break;  // An `onExitActiveScene` adds new children.
    }
}

std::unique_ptr<Node> Node::detach() {
    if (!parent_) return nullptr;
    requestRedraw();
    exitActiveScene();
    return parent_->releaseChild(*this);
}

void Node::moveToParentInPlace(Node& newParent) {
    // Moving a node into itself or a descendant would make a cycle of owners.
    if (!parent_ || parent_ == &newParent || newParent.isSelfOrDescendantOf(*this)) return;
    // Both chains of parents are needed here, so this is computed before the node is released.
    const AffineTransform transformToNewParent = newParent.transformToScene().inverse() * transformToScene();
    const Point newPosition = transformToNewParent({anchor_.x * size_.width, anchor_.y * size_.height});
    requestRedraw();
    auto self = parent_->releaseChild(*this);
    position_ = newPosition;
    // In the matrix, a and b are the cosine and sine times scaleX, so their length is its absolute
    // value; the sign is kept from before. The determinant is scaleX times scaleY: with scales 2
    // and 3 it is 6, and 6 / 2 gives 3 back.
    scaleX_ = std::copysign(std::hypot(transformToNewParent.a, transformToNewParent.b), scaleX_);
    scaleY_ = (transformToNewParent.a * transformToNewParent.d - transformToNewParent.b * transformToNewParent.c) /
              (scaleX_ == 0 ? 1 : scaleX_);
    // Dividing by the sign of scaleX keeps a mirrored node from being read as one turned by 180
    // degrees. The minus turns the matrix angle back into clockwise degrees.
    rotationDegrees_ =
        -std::atan2(transformToNewParent.b / (scaleX_ < 0 ? -1 : 1), transformToNewParent.a / (scaleX_ < 0 ? -1 : 1)) *
        180 / float(M_PI);
    isTransformValid_ = false;
    newParent.insertChild(std::move(self));
    // A move within the active scene calls no enter or exit handlers.
    if (newParent.isInActiveScene_ != isInActiveScene_)
        newParent.isInActiveScene_ ? enterActiveScene() : exitActiveScene();
    requestRedraw();
}

bool Node::isSelfOrDescendantOf(const Node& ancestor) const {
    for (const Node* node = this; node; node = node->parent_)
        if (node == &ancestor) return true;
    return false;
}

void Node::endLifetimes() {
    lifetime_.end();
    for (const auto& child : children_) child->endLifetimes();
}

void Node::place(const Placement& placement) {
    if (placement.anchor) setAnchor(*placement.anchor);
    if (placement.offset || placement.parentAnchor) {
        if (placement.parentAnchor && !parent_) logDefect("{} is placed in its parent before it has one", name_);
        // In a parent of 200 x 100, the parent anchor {1, 0.5} with the offset {-10, 0} gives
        // (190, 50). The sum is stored as a plain position, so it does not follow later changes of
        // the parent's size.
        Point position = placement.offset.value_or(Point{});
        if (placement.parentAnchor && parent_)
            position = position + Point{placement.parentAnchor->x * parent_->size_.width,
                                        placement.parentAnchor->y * parent_->size_.height};
        setPosition(position);
    }
    if (placement.zOrder) setZOrder(*placement.zOrder);
}

void Node::invalidateTransform() {
    isTransformValid_ = false;
    requestRedraw();
}

void Node::setPosition(Point position) {
    if (std::exchange(position_, position) != position) invalidateTransform();
}

void Node::setAnchor(Point anchor) {
    if (std::exchange(anchor_, anchor) != anchor) invalidateTransform();
}

void Node::setSize(Size size) {
    if (size == size_) return;
    size_ = size;
    invalidateTransform();
    onSizeChanged();
    // The index and the size are checked anew in each round, since a handler may add or remove
    // children, which would invalidate iterators.
    for (std::size_t i = 0; i < children_.size(); ++i) children_[i]->onParentSizeChanged();
    if (parent_) parent_->onChildSizeOrVisibilityChanged();
}

void Node::setScale(float x, float y) {
    if (x == scaleX_ && y == scaleY_) return;
    scaleX_ = x;
    scaleY_ = y;
    invalidateTransform();
}

void Node::setRotation(float clockwiseDegrees) {
    if (clockwiseDegrees == rotationDegrees_) return;
    rotationDegrees_ = clockwiseDegrees;
    invalidateTransform();
}

void Node::setZOrder(int zOrder) {
    if (zOrder == zOrder_) return;
    zOrder_ = zOrder;
    if (!parent_) return;
    Node& parentNode = *parent_;
    // `insertChild` sorts by `zOrder_`, so the new value must be set already. The node also ends
    // up above its siblings with the same z order.
    parentNode.insertChild(parentNode.releaseChild(*this));
    requestRedraw();
}

Rect Node::unrotatedBoundsInParent() const {
    // Absolute scales keep the size positive for mirrored nodes: a width of 100 at scale -0.5
    // gives 50, and with position 200 and anchor 0.5 the left edge is at 175.
    const float width = size_.width * std::abs(scaleX_), height = size_.height * std::abs(scaleY_);
    return {position_.x - anchor_.x * width, position_.y - anchor_.y * height, width, height};
}

void Node::setVisible(bool visible) {
    if (visible == isVisible_) return;
    isVisible_ = visible;
    requestRedraw();
    if (parent_) parent_->onChildSizeOrVisibilityChanged();
}

void Node::setOpacity(float opacity255) {
    opacity255 = std::clamp(opacity255, 0.f, 255.f);
    if (std::exchange(opacity255_, opacity255) != opacity255) requestRedraw();
}

void Node::setTint(Color tint) {
    if (std::exchange(tint_, tint) != tint) requestRedraw();
}

void Node::setGreyscale(bool greyscale) {
    if (std::exchange(isGreyscale_, greyscale) != greyscale) requestRedraw();
}

void Node::setClipsChildren(bool clips) {
    if (std::exchange(clipsChildren_, clips) != clips) requestRedraw();
}

void Node::setAdaptiveColorBackground(Background background) {
    if (std::exchange(adaptiveColorBackgroundOverride_, background) != background) requestRedraw();
}

Background Node::adaptiveColorBackground() const {
    for (const Node* node = this; node; node = node->parent_)
        if (node->adaptiveColorBackgroundOverride_) return *node->adaptiveColorBackgroundOverride_;
    return Background::Dark;
}

bool Node::isVisibleInActiveScene() const {
    if (!isInActiveScene_) return false;
    for (const Node* node = this; node; node = node->parent_)
        if (!node->isVisible_) return false;
    return true;
}

float Node::totalTimeScale() const {
    float timeScale = 1;
    for (const Node* node = this; node; node = node->parent_) timeScale *= node->timeScale_;
    return timeScale;
}

const AffineTransform& Node::transformToParent() const {
    if (isTransformValid_) return transformToParent_;
    float cos = 1, sin = 0;
    if (rotationDegrees_ != 0) {
        const float angle = -rotationDegrees_ * float(M_PI) / 180;
        cos = std::cos(angle);
        sin = std::sin(angle);
    }
    const float ax = anchor_.x * size_.width, ay = anchor_.y * size_.height;
    transformToParent_ = {cos * scaleX_, sin * scaleX_, -sin * scaleY_, cos * scaleY_, 0, 0};
    // The translation is chosen so that the anchor lands on `position_`. With size 100 x 50,
    // anchor {0.5, 0.5}, scale 2 and position (200, 100), tx is 200 - 2 * 50 = 100 and ty is 100 -
    // 2 * 25 = 50.
    transformToParent_.tx = position_.x - (transformToParent_.a * ax + transformToParent_.c * ay);
    transformToParent_.ty = position_.y - (transformToParent_.b * ax + transformToParent_.d * ay);
    isTransformValid_ = true;
    return transformToParent_;
}

AffineTransform Node::transformToScene() const {
    AffineTransform all = transformToParent();
    for (const Node* node = parent_; node; node = node->parent_) all = node->transformToParent() * all;
    return all;
}

ScenePoint Node::toScene(Point localPoint) const {
    const Point p = transformToScene()(localPoint);
    return {p.x, p.y};
}

bool Node::hitTest(Point localPoint) const {
    // The right and upper edges are outside, so two nodes side by side do not both contain their
    // common edge.
    return localPoint.x >= 0 && localPoint.y >= 0 && localPoint.x < size_.width && localPoint.y < size_.height;
}

// `onEnterActiveScene` and `onExitActiveScene` may add, move and destroy nodes. Therefore both functions visit only the
// children that were there at the start and still are.
void Node::enterActiveScene() {
    if (isInActiveScene_) return;
    isInActiveScene_ = wasEverInActiveScene_ = sceneNeedsRedraw = true;
    const WeakRef<Node> self = *this;
    std::vector<WeakRef<Node>> childrenAtStart;
    for (const auto& child : children_) childrenAtStart.emplace_back(*child);
    callAndRecordException([this] { onEnterActiveScene(); });
    // `self` is tested first, because the handler may have destroyed this node, and its members
    // must not be read then.
    for (const auto& child : childrenAtStart)
        if (self && isInActiveScene_ && child && child->parent_ == this) child->enterActiveScene();
}

void Node::exitActiveScene() {
    if (!isInActiveScene_) return;
    isInActiveScene_ = false;
    sceneNeedsRedraw = true;
    std::vector<Node*> childrenAtStart;
    for (const auto& child : children_) childrenAtStart.push_back(child.get());
    // The raw pointers may dangle after a handler has run. They are therefore only compared with
    // the current children before one is used.
    for (Node* child : childrenAtStart)
        if (std::any_of(children_.begin(), children_.end(), [&](const auto& c) { return c.get() == child; }))
            child->exitActiveScene();
    callAndRecordException([this] { onExitActiveScene(); });
}

void Node::paintTree(Painter& painter) {
    if (!isVisible_ || opacity255_ <= 0) return;
    // The combined state applies to the whole subtree and is restored at the end, so that siblings
    // do not inherit it.
    const Painter::State previousState =
        painter.combineStateAndGetPrevious(transformToParent(), tint_, opacity255_, isGreyscale_);
    auto child = children_.begin();
    // Both calls share the iterator `child`. With z orders -1, 0 and 2, the first call paints -1,
    // then the node draws itself, and the second goes on with 0 and 2.
    const auto paintChildren = [&](bool onlyBelow) {
        for (; child != children_.end() && (!onlyBelow || (*child)->zOrder_ < 0); ++child) (*child)->paintTree(painter);
    };
    // The node draws itself before the clip is set, so the clip limits only its children, and
    // those below 0 are painted over it as well.
    if (clipsChildren_) {
        draw(painter);
        painter.notifyDrawn(*this);
        const bool isAnythingVisible = painter.pushClipAndTestVisibility({0, 0, size_.width, size_.height});
        if (isAnythingVisible) paintChildren(false);
        painter.popClip();
    } else {
        paintChildren(true);
        draw(painter);
        painter.notifyDrawn(*this);
        paintChildren(false);
    }
    painter.restoreState(previousState);
}

void DestroyedNodes::clear() {
    while (!nodes_.empty()) {
        // The list is emptied before the nodes die, so an `add` from a destructor goes into a
        // fresh vector, which the next round clears.
        const auto nodes = std::exchange(nodes_, {});  // Their destructors may destroy further nodes.
    }
}
