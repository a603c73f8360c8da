/*
 * Keeps a stack of scenes and leads window, time and input to the one that runs. Requests such as
 * push(), pop() and replace() only rearrange scenes_ and leaving_; settle() later compares the top
 * of the stack with running_ and does the exits, burials and entries. Until then painting and
 * touches still go to the old scene. Handlers of nodes can change the tree or ask for other
 * scenes, so nodes are held as Ref and looked at again before use.
 */
#include "engine/Stage.h"

#include <algorithm>

#include "engine/Carefully.h"
#include "engine/Clock.h"
#include "engine/Painter.h"
#include "engine/Soon.h"
#include "engine/Tasks.h"
#include "engine/Texture.h"
#include "engine/TouchArea.h"

namespace {
constexpr double darkest = 102;  // of 255: a new scene comes up from the dusk; from black it would flash

// What a node answers; one that fails says no.
template <class F>
bool agrees(const F& node) {
    bool yes = false;
    carefully([&] { yes = node(); });
    return yes;
}

}  // namespace

// The size is fixed here from the stage, which must exist by now. A later setWindow() changes only
// the size for new scenes; scale() and view() fit an open one by its own size.
Scene::Scene() : Widget(stage().size()) {}

// Needs a scene on the stack. It is moved and not destroyed, because running_ may still point to
// it and settle() has to call its exitTree().
void Stage::leave() {
    leaving_.push_back(std::move(scenes_.back()));
    scenes_.pop_back();
}

void Stage::replace(std::unique_ptr<Scene> scene, double fade) {
    while (!scenes_.empty()) leave();
    add(std::move(scene), fade);
}

// Compares with the top of the stack, not with running_. So a second request naming the same
// scene, made before settle(), finds another on top and does nothing.
void Stage::replace(const Ref<Scene>& which, std::unique_ptr<Scene> scene, double fade) {
    if (!which || which.get() != this->scene()) return;
    leave();
    add(std::move(scene), fade);
}

void Stage::add(std::unique_ptr<Scene> scene, double fade) {
    scenes_.push_back(std::move(scene));
    fade_ = fade;
}

// Climbs from the node to its root. If that is not the top scene, the new scene is dropped without
// ever entering.
void Stage::push(const Node& over, std::unique_ptr<Scene> scene, double fade) {
    const Node* root = &over;
    while (root->parent()) root = root->parent();
    if (root == this->scene()) add(std::move(scene), fade);
}

void Stage::pop(const Ref<Scene>& which, double fade) {
    if (scenes_.size() < 2 || !which || which.get() != scene()) return;
    leave();
    fade_ = fade;
}

// Names the current top each time, so pop() does not refuse; scenes in between never enter, since
// settle() runs only afterwards.
void Stage::popToRoot(double fade) {
    while (scenes_.size() > 1) pop(scene(), fade);
}

void Stage::settle() {
    do {
        // A scene pushed and popped before this runs leaves running_ equal to the top but leaving_
        // filled: it is buried, and nothing enters or exits.
        while (running_ != scene() || !leaving_.empty()) {
            Scene* next = scene();
            const bool changes = running_ != next;
            if (changes) post("stage.changes");  // what belongs to no scene goes over to the next one
            if (changes && running_) {
                Scene* old = std::exchange(running_, nullptr);
                // Must come before exitTree(): touch() forgets a taker that is no longer entered,
                // which would then not hear of the cancellation.
                cancelTouch();
                old->exitTree();
            }
            // The list is taken out first, so a scene that leaves during the burials lands in a
            // fresh list and waits for the next round.
            for (auto& gone : std::exchange(leaving_, {})) Node::bury(std::move(gone));
            if (!changes || scene() != next) continue;  // an exit hook may have asked for another
            running_ = next;
            // Never quite 0, so that a change without a fade still passes through step() once and
            // gets its onShown().
            fadeLeft_ = std::max(fade_, 1e-6);
            // scale() depends on the size of running_, so this has to follow its assignment.
            textures().setScreen(textures().renderer(), scale());
            next->enterTree();
        }
        notices().deliverWaiting();
    } while (deliverSoon());
}

void Stage::close() {
    if (Scene* last = std::exchange(running_, nullptr)) last->exitTree();
    leaving_.clear();
    while (!scenes_.empty()) {
        // Taken off the stack before it is destroyed, so its destructor does not find itself in
        // scenes_.
        const auto gone = std::move(scenes_.back());
        scenes_.pop_back();
    }
    context().service<Graveyard>().clear();
}

void Stage::step(double seconds) {
    if (fadeLeft_ <= 0 || !running_) return;
    fadeLeft_ -= seconds;
    Node::anythingChanged = true;
    if (fadeLeft_ <= 0) carefully([this] { running_->onShown(); });
}

void Stage::paint(Painter& painter) {
    if (!running_) return;
    const Size shown = running_->size();
    const float k = scale();
    // Less than a pixel at the edge comes from rounding and needs no frame. A scene of 640 x 960
    // in a window of 1000 x 960 has scale 1 and leaves 360 pixels, so it is clipped.
    const bool framed = pixelWidth_ - shown.width * k >= 1 || pixelHeight_ - shown.height * k >= 1;
    if (framed) painter.clip({0, 0, shown.width, shown.height});  // nothing shows beside it
    running_->paint(painter);
    if (framed) painter.unclip();
    // With a fade of 0.15 and 0.075 left, the alpha is 102 * 0.5 = 51.
    if (fadeLeft_ > 0 && fade_ > 0)
        painter.fill({0, 0, running_->size().width, running_->size().height},
                     {0, 0, 0, std::uint8_t(darkest * std::min(1.0, fadeLeft_ / fade_))});
}

void Stage::setWindow(int pixelWidth, int pixelHeight) {
    pixelWidth_ = float(std::max(1, pixelWidth));
    pixelHeight_ = float(std::max(1, pixelHeight));
    // The width is always 640 and the height follows the window: 1080 x 1920 gives 1138. A window
    // of 1920 x 1080 would give 360, is raised to 853 and so gets bars at the sides.
    size_ = {width, std::clamp(std::round(width * pixelHeight_ / pixelWidth_), leastHeight, mostHeight)};
    Node::anythingChanged = true;
    textures().setScreen(textures().renderer(), scale());
    post("stage.resized");
}

float Stage::scale() const {
    const Size shown = running_ ? running_->size() : size_;
    return std::min(pixelWidth_ / shown.width, pixelHeight_ / shown.height);
}

Affine Stage::view() const {
    const Size shown = running_ ? running_->size() : size_;
    const float k = scale();
    // Centres the scene and turns y round, since it grows upwards in the scene: y = 0 lands on the
    // lower edge, y = height on the upper one.
    return {k, 0, 0, -k, (pixelWidth_ - shown.width * k) / 2, (pixelHeight_ + shown.height * k) / 2};
}

ScreenPoint Stage::fromPixels(float x, float y) const {
    const Point p = view().inverse()({x, y});
    return {p.x, p.y};
}

// Covers are counted, so input returns only with the end of the last Hold. A Hold may outlive the
// stage, hence the look at life_ before the count is touched.
Hold Stage::cover() {
    ++covers_;
    return Hold(this, [life = life_.watch(), this](void*) {
        if (!life.expired()) --covers_;
    });
}

namespace {

// All that is visible, topmost first: the reverse of the order in which it is drawn. With a point, what is not cut off
// there. `visit` must not change the tree.
template <class F>
void eachFromTop(Node& node, const Point* at, const F& visit) {
    if (!node.visible()) return;
    Point here;
    if (at) {
        here = node.transform().inverse()(*at);
        const Size size = node.size();
        // Returns before the children, so they are cut off too. Without clipping, children outside
        // the box can still be found.
        if (node.clips() && !Rect{0, 0, size.width, size.height}.contains(here)) return;
    }
    const auto& children = node.children();
    auto child = children.rbegin();
    // Relies on the children being sorted by z. With z of -1, 0 and 2 the order is 2, 0, the node
    // itself, -1.
    for (; child != children.rend() && (*child)->z() >= 0; ++child) eachFromTop(**child, at ? &here : nullptr, visit);
    visit(node, here);
    for (; child != children.rend(); ++child) eachFromTop(**child, at ? &here : nullptr, visit);
}

}  // namespace

std::vector<Ref<Node>> Stage::under(ScreenPoint at) const {
    std::vector<Ref<Node>> found;
    float lastDistance = 0;
    const Point p{at.x, at.y};
    if (running_)
        eachFromTop(*running_, &p, [&](Node& node, Point here) {
            const std::optional<float> distance = node.touchable() ? touchDistance(node, here) : std::nullopt;
            if (!distance) return;
            // Of several controls beside each other, the nearest one is meant.
            const bool competes = lastDistance > 0 && dynamic_cast<Control*>(&node);
            // After a find at distance 6, a control at 4 takes its place and one at 9 is passed
            // over. After a distance of 0 nothing competes, and what lies below is added as well.
            if (competes && *distance >= lastDistance) return;
            if (competes) found.pop_back();
            found.emplace_back(node);
            lastDistance = *distance;
        });
    return found;
}

void Stage::touch(Touch::Phase phase, ScreenPoint at) {
    if (phase == Touch::Phase::Began) {
        // One touch at a time: a second one that begins meanwhile is ignored.
        if (touching_ || covered() || !running_) return;
        touching_ = true;
        settled_ = false;
        touch_ = {phase, at, at, at, theClock().real()};
        taker_ = {};
        lookers_.clear();
        const Ref<Node> writing = focus_;
        for (const Ref<Node>& node : under(at)) {
            if (!node || !node->entered()) continue;
            const bool takes = agrees([&] { return node->touchBegan(touch_); });
            if (!node) continue;
            // An onlooker hears of the whole touch whatever it answered, and does not end the
            // search for a taker.
            if (node->looksOn()) {
                lookers_.push_back(node);
            } else if (takes) {
                taker_ = node;
                break;
            }
        }
        // A touch elsewhere ends the writing, unless a handler has already moved the focus itself.
        if (focus_ == writing && taker_ != writing) setFocus(nullptr);
        return;
    }
    if (!touching_) return;
    if (covered()) phase = Touch::Phase::Cancelled;
    touch_.phase = phase;
    touch_.previous = std::exchange(touch_.at, at);
    // Cleared before anyone is told, so a cancelTouch() from within a handler does nothing.
    if (phase != Touch::Phase::Moved) touching_ = false;
    if (taker_ && !taker_->entered()) taker_ = {};

    if (phase == Touch::Phase::Moved && taker_ && !settled_) {
        // The taker and then its ancestors may claim a moving touch. The first to do so keeps it
        // to the end, as settled_ stops further claims; a former taker is told that its touch is
        // cancelled.
        for (Node* node = taker_.get(); node; node = node->parent()) {
            if (!node->touchable() || !node->claims(touch_)) continue;
            settled_ = true;
            if (node != taker_.get()) {
                const Ref<Node> old = std::exchange(taker_, Ref<Node>(*node));
                carefully([&] { old->touchCancelled(touch_); });
            }
            break;
        }
    }
    // A copy, because a handler may get back into touch() and change lookers_.
    auto told = lookers_;
    if (taker_) told.push_back(taker_);
    for (const Ref<Node>& node : told) {
        if (!node) continue;
        carefully([&] {
            if (phase == Touch::Phase::Moved) node->touchMoved(touch_);
            if (phase == Touch::Phase::Ended) node->touchEnded(touch_);
            if (phase == Touch::Phase::Cancelled) node->touchCancelled(touch_);
        });
    }
}

void Stage::cancelTouch() {
    if (touching_) touch(Touch::Phase::Cancelled, touch_.at);
}

void Stage::wheel(ScreenPoint at, float steps) {
    if (covered()) return;
    for (const Ref<Node>& node : under(at))
        for (Node* asked = node.get(); asked; asked = asked->parent())
            if (asked->touchable() && agrees([&] { return asked->wheel(steps); })) return;
}

// Handlers may change the tree, so those that were there are asked.
template <class F>
bool Stage::anyone(const F& takes) const {
    std::vector<Ref<Node>> all;
    if (running_) eachFromTop(*running_, nullptr, [&](Node& node, Point) { all.emplace_back(node); });
    return std::any_of(all.begin(), all.end(), [&](const Ref<Node>& node) {
        return node && node->entered() && agrees([&] { return takes(*node); });
    });
}

bool Stage::key(Key key) {
    // While covered, a key counts as used up.
    if (covered()) return true;
    const Node* first = focus();
    return (first && agrees([&] { return focus_->key(key); })) ||
           anyone([&](Node& node) { return &node != first && node.key(key); });
}

bool Stage::typed(const std::string& text) {
    return !covered() && focus_ && agrees([&] { return focus_->typed(text); });
}

void Stage::composing(const std::string& text) {
    if (focus_) carefully([&] { focus_->composing(text); });
}

void Stage::setFocus(Node* node) {
    if (node == focus_.get()) return;
    const Ref<Node> before = std::exchange(focus_, Ref<Node>(node));
    if (before) carefully([&] { before->focusChanged(false); });
    // The handler above may have moved the focus again; then this node must not be told that it
    // has it.
    if (focus_ && focus_.get() == node) carefully([&] { node->focusChanged(true); });
}
