#include "engine/Node.h"

#include <algorithm>
#include <cmath>

#include "engine/Carefully.h"
#include "engine/Painter.h"

bool Node::anythingChanged = true;

Node::~Node() {
    life_.end();
}

void Node::adopt(std::unique_ptr<Node> child, const Place& where) {
    Node& added = *child;
    insert(std::move(child));
    added.place(where);
    if (entered_) added.enterTree();
    changed();
}

// Keeps the children in drawing order.
void Node::insert(std::unique_ptr<Node> child) {
    child->parent_ = this;
    const auto above = std::upper_bound(children_.begin(), children_.end(), child->z_,
                                        [](int z, const auto& other) { return z < other->z_; });
    children_.insert(above, std::move(child));
}

std::unique_ptr<Node> Node::release(Node& child) {
    const auto found =
        std::find_if(children_.begin(), children_.end(), [&](const auto& c) { return c.get() == &child; });
    if (found == children_.end()) return nullptr;
    auto released = std::move(*found);
    children_.erase(found);
    released->parent_ = nullptr;
    return released;
}

void Node::remove() {
    if (auto self = retire()) bury(std::move(self));
}

std::unique_ptr<Node> Node::retire() {
    if (!parent_ || life_.ended()) return nullptr;
    changed();
    Node& old = *parent_;
    endLife();
    exitTree();
    return old.release(*this);
}

void Node::bury(std::unique_ptr<Node> node) {
    if (!node) return;
    node->endLife();
    node->exitTree();
    context().service<Graveyard>().bury(std::move(node));
}

void Node::removeChildren() {
    while (!children_.empty()) {
        const std::size_t before = children_.size();
        children_.back()->remove();
        if (children_.size() >= before) break;  // an exit hook adds again
    }
}

std::unique_ptr<Node> Node::take() {
    if (!parent_) return nullptr;
    changed();
    exitTree();
    return parent_->release(*this);
}

void Node::setParent(Node& parent) {
    if (!parent_ || parent_ == &parent || parent.isWithin(*this)) return;
    const Affine there = parent.toScene().inverse() * toScene();
    const Point at = there({anchor_.x * size_.width, anchor_.y * size_.height});
    changed();
    auto self = parent_->release(*this);
    position_ = at;
    scaleX_ = std::copysign(std::hypot(there.a, there.b), scaleX_);
    scaleY_ = (there.a * there.d - there.b * there.c) / (scaleX_ == 0 ? 1 : scaleX_);
    rotation_ = -std::atan2(there.b / (scaleX_ < 0 ? -1 : 1), there.a / (scaleX_ < 0 ? -1 : 1)) * 180 / float(M_PI);
    transformKnown_ = false;
    parent.insert(std::move(self));
    if (parent.entered_ != entered_) parent.entered_ ? enterTree() : exitTree();
    changed();
}

bool Node::isWithin(const Node& ancestor) const {
    for (const Node* node = this; node; node = node->parent_)
        if (node == &ancestor) return true;
    return false;
}

void Node::endLife() {
    life_.end();
    for (const auto& child : children_) child->endLife();
}

void Node::place(const Place& where) {
    if (where.anchor) setAnchor(*where.anchor);
    if (where.at || where.from) {
        Point at = where.at.value_or(Point{});
        if (where.from && parent_)
            at = at + Point{where.from->x * parent_->size_.width, where.from->y * parent_->size_.height};
        setPosition(at);
    }
    if (where.z) setZ(*where.z);
}

void Node::moved() {
    transformKnown_ = false;
    changed();
}

void Node::setPosition(Point position) {
    if (position == position_) return;
    position_ = position;
    moved();
}

void Node::setAnchor(Point anchor) {
    if (anchor == anchor_) return;
    anchor_ = anchor;
    moved();
}

void Node::setSize(Size size) {
    if (size == size_) return;
    size_ = size;
    moved();
    onSize();
    for (std::size_t i = 0; i < children_.size(); ++i) children_[i]->onParentSize();
    if (parent_) parent_->onChildSize();
}

void Node::setScale(float x, float y) {
    if (x == scaleX_ && y == scaleY_) return;
    scaleX_ = x;
    scaleY_ = y;
    moved();
}

void Node::setRotation(float clockwise) {
    if (clockwise == rotation_) return;
    rotation_ = clockwise;
    moved();
}

void Node::setZ(int z) {
    if (z == z_) return;
    z_ = z;
    if (!parent_) return;
    Node& family = *parent_;
    family.insert(family.release(*this));
    changed();
}

Rect Node::box() const {
    const float width = size_.width * std::abs(scaleX_), height = size_.height * std::abs(scaleY_);
    return {position_.x - anchor_.x * width, position_.y - anchor_.y * height, width, height};
}

void Node::setVisible(bool visible) {
    if (visible == visible_) return;
    visible_ = visible;
    changed();
    if (parent_) parent_->onChildSize();
}

void Node::setOpacity(float opacity) {
    opacity = std::clamp(opacity, 0.f, 255.f);
    if (opacity == opacity_) return;
    opacity_ = opacity;
    changed();
}

void Node::setColor(Color tint) {
    if (tint == color_) return;
    color_ = tint;
    changed();
}

void Node::setGrey(bool grey) {
    if (grey == grey_) return;
    grey_ = grey;
    changed();
}

void Node::setClip(bool clip) {
    if (clip == clip_) return;
    clip_ = clip;
    changed();
}

void Node::setGround(Ground ground) {
    if (ground == ground_) return;
    ground_ = ground;
    changed();
}

Ground Node::ground() const {
    for (const Node* node = this; node; node = node->parent_)
        if (node->ground_) return *node->ground_;
    return Ground::Dark;
}

bool Node::seen() const {
    if (!entered_) return false;
    for (const Node* node = this; node; node = node->parent_)
        if (!node->visible_) return false;
    return true;
}

float Node::speedInAll() const {
    float speed = 1;
    for (const Node* node = this; node; node = node->parent_) speed *= node->speed_;
    return speed;
}

const Affine& Node::transform() const {
    if (transformKnown_) return transform_;
    float cos = 1, sin = 0;
    if (rotation_ != 0) {
        const float angle = -rotation_ * float(M_PI) / 180;
        cos = std::cos(angle);
        sin = std::sin(angle);
    }
    const float ax = anchor_.x * size_.width, ay = anchor_.y * size_.height;
    transform_ = {cos * scaleX_, sin * scaleX_, -sin * scaleY_, cos * scaleY_, 0, 0};
    transform_.x = position_.x - (transform_.a * ax + transform_.c * ay);
    transform_.y = position_.y - (transform_.b * ax + transform_.d * ay);
    transformKnown_ = true;
    return transform_;
}

Affine Node::toScene() const {
    Affine all = transform();
    for (const Node* node = parent_; node; node = node->parent_) all = node->transform() * all;
    return all;
}

ScreenPoint Node::onScreen(Point local) const {
    const Point p = toScene()(local);
    return {p.x, p.y};
}

bool Node::covers(Point local) const {
    return local.x >= 0 && local.y >= 0 && local.x < size_.width && local.y < size_.height;
}

// Hooks may add, move and remove nodes, so both walks go over those that were there at the start.
void Node::enterTree() {
    if (entered_) return;
    entered_ = everEntered_ = anythingChanged = true;
    const Ref<Node> self = *this;
    std::vector<Ref<Node>> there;
    for (const auto& child : children_) there.emplace_back(*child);
    carefully([this] { onEnter(); });
    for (const auto& child : there)
        if (self && entered_ && child && child->parent_ == this) child->enterTree();
}

void Node::exitTree() {
    if (!entered_) return;
    entered_ = false;
    anythingChanged = true;
    std::vector<Node*> there;
    for (const auto& child : children_) there.push_back(child.get());
    for (Node* child : there)
        if (std::any_of(children_.begin(), children_.end(), [&](const auto& c) { return c.get() == child; }))
            child->exitTree();
    carefully([this] { onExit(); });
}

void Node::paint(Painter& painter) {
    if (!visible_ || opacity_ <= 0) return;
    const Painter::State before = painter.enter(transform(), color_, opacity_, grey_);
    auto child = children_.begin();
    const auto paintChildren = [&](bool below) {
        for (; child != children_.end() && (!below || (*child)->z_ < 0); ++child) (*child)->paint(painter);
    };
    if (clip_) {
        draw(painter);
        painter.drawn(*this);
        const bool open = painter.clip({0, 0, size_.width, size_.height});
        if (open) paintChildren(false);
        painter.unclip();
    } else {
        paintChildren(true);
        draw(painter);
        painter.drawn(*this);
        paintChildren(false);
    }
    painter.leave(before);
}

void Graveyard::clear() {
    while (!nodes_.empty()) {
        auto gone = std::move(nodes_);  // a destructor may remove others
        nodes_.clear();
    }
}
