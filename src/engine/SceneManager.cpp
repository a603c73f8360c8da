/*
 * Keeps a stack of scenes and passes drawing and input to the active one. Methods that change the
 * stack only note the change; `applyPendingChangesAndCalls` later leaves the old scene, destroys
 * removed ones and enters the new top scene. Until then `activeScene_` may differ from
 * `topScene()`, so a handler can replace the very scene it runs in. Input goes through the nodes
 * from front to back. They are held as weak references and tested again after handlers, since each
 * handler may destroy nodes.
 */
#include "engine/SceneManager.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/HandlerErrors.h"
#include "engine/NoticeDispatcher.h"
#include "engine/Painter.h"
#include "engine/PendingCalls.h"
#include "engine/TaskScheduler.h"
#include "engine/Texture.h"
#include "engine/TouchArea.h"

namespace {
// A new scene fades in from a dim picture, since starting from black looks like flicker.
constexpr double maxFadeAlpha = 102;

// Returns the result of the call, or false if it throws.
template <class F>
bool callAndCheck(const F& ask) {
    // An exception skips the assignment, so the node counts as not having handled the input.
    bool result = false;
    callAndRecordException([&] { result = ask(); });
    return result;
}

}  // namespace

Scene::Scene() : Widget(scenes().sizeForNewScene()) {}

void SceneManager::removeTopScene() {
    // The scene stays alive in `removedScenes_`, because the caller may be one of its own
    // handlers.
    removedScenes_.push_back(std::move(scenes_.back()));
    scenes_.pop_back();
}

void SceneManager::replaceAll(std::unique_ptr<Scene> newScene, double fadeSeconds) {
    while (!scenes_.empty()) removeTopScene();
    addScene(std::move(newScene), fadeSeconds);
}

void SceneManager::replaceTop(const WeakRef<Scene>& expectedTopScene, std::unique_ptr<Scene> newScene,
                              double fadeSeconds) {
    // If the expected scene is gone or no longer on top, nothing happens and `newScene` is
    // destroyed. So a second call by the same scene has no effect.
    if (!expectedTopScene || expectedTopScene.get() != topScene()) return;
    removeTopScene();
    addScene(std::move(newScene), fadeSeconds);
}

void SceneManager::addScene(std::unique_ptr<Scene> scene, double fadeSeconds) {
    scenes_.push_back(std::move(scene));
    fadeSeconds_ = fadeSeconds;
}

void SceneManager::push(const Node& nodeInExpectedTopScene, std::unique_ptr<Scene> newScene, double fadeSeconds) {
    // Finds the scene of the node. A push from a detached node or a covered scene is ignored, as
    // is a second push before the first is applied.
    const Node* root = &nodeInExpectedTopScene;
    while (root->parent()) root = root->parent();
    if (root == topScene()) addScene(std::move(newScene), fadeSeconds);
}

void SceneManager::pop(const WeakRef<Scene>& expectedTopScene, double fadeSeconds) {
    // The last scene is never popped.
    if (scenes_.size() < 2 || !expectedTopScene || expectedTopScene.get() != topScene()) return;
    removeTopScene();
    fadeSeconds_ = fadeSeconds;
}

void SceneManager::popToRoot(double fadeSeconds) {
    while (scenes_.size() > 1) pop(topScene(), fadeSeconds);
}

void SceneManager::applyPendingChangesAndCalls() {
    // Notices and deferred calls may change the scenes again, so everything repeats until no such
    // calls have run.
    do {
        // The second condition matters if a scene was added and removed before it became active:
        // the top is unchanged, but the removed scene must still be destroyed.
        while (activeScene_ != topScene() || !removedScenes_.empty()) {
            Scene* next = topScene();
            const bool isSceneChanging = activeScene_ != next;
            if (isSceneChanging) postNotice("scene.changes");  // Lets overlays move to the next scene.
            if (isSceneChanging && activeScene_) {
                // The pointer is cleared first, so the old scene is no longer the active one while
                // its handlers run.
                Scene* old = std::exchange(activeScene_, nullptr);
                cancelTouch();
                old->exitActiveScene();
            }
            // Scenes are destroyed only after the old one has been left. The list is emptied
            // beforehand, so scenes removed meanwhile go into a new list for the next round.
            for (auto& removed : std::exchange(removedScenes_, {})) Node::destroyDetached(std::move(removed));
            if (!isSceneChanging || topScene() != next)
                continue;  // An `onExitActiveScene` may have changed the scene again.
            activeScene_ = next;
            // Even without a fade, a tiny rest remains, so that the next `advanceFade` with a
            // normal time step calls `onFadedIn`.
            remainingFadeSeconds_ = std::max(fadeSeconds_, 1e-6);
            // The scale depends on the size of the active scene, so this must follow the
            // assignment.
            textures().setPixelsPerPoint(pixelsPerPoint());
            next->enterActiveScene();
        }
        noticeDispatcher().deliverDeferred();
    } while (runCallsDeferredByHandlers());
}

void SceneManager::destroyAllScenes() {
    if (Scene* last = std::exchange(activeScene_, nullptr)) last->exitActiveScene();
    removedScenes_.clear();
    while (!scenes_.empty()) {
        // Takes the scene off the stack before it is destroyed, from top to bottom, so its
        // destructor does not find it there.
        const auto closing = std::move(scenes_.back());
        scenes_.pop_back();
    }
    context().service<DestroyedNodes>().clear();
}

void SceneManager::advanceFade(double seconds) {
    // Also ensures that `onFadedIn` is called only once per fade, by the step that uses up the
    // rest.
    if (remainingFadeSeconds_ <= 0 || !activeScene_) return;
    remainingFadeSeconds_ -= seconds;
    Node::sceneNeedsRedraw = true;
    if (remainingFadeSeconds_ <= 0) callAndRecordException([this] { activeScene_->onFadedIn(); });
}

void SceneManager::paintScene(Painter& painter) {
    if (!activeScene_) return;
    const Size sceneSize = activeScene_->size();
    const float scale = pixelsPerPoint();
    // Differences below one pixel come from rounding and need no clipping.
    const bool hasBorder = pixelWidth_ - sceneSize.width * scale >= 1 || pixelHeight_ - sceneSize.height * scale >= 1;
    if (hasBorder) painter.pushClipAndTestVisibility({0, 0, sceneSize.width, sceneSize.height});
    activeScene_->paintTree(painter);
    if (hasBorder) painter.popClip();
    // The black cover gets weaker with the remaining time: after 0.2 of 0.4 seconds, its alpha is
    // 51. The test of `fadeSeconds_` avoids a division by zero.
    if (remainingFadeSeconds_ > 0 && fadeSeconds_ > 0)
        painter.fillRect({0, 0, activeScene_->size().width, activeScene_->size().height},
                         {0, 0, 0, std::uint8_t(maxFadeAlpha * std::min(1.0, remainingFadeSeconds_ / fadeSeconds_))});
}

void SceneManager::setWindowSize(int pixelWidth, int pixelHeight) {
    pixelWidth_ = float(std::max(1, pixelWidth));
    pixelHeight_ = float(std::max(1, pixelHeight));
    // The width is fixed and the height follows the shape of the window within limits. The active
    // scene is not resized here; if its shape no longer fits, a border appears.
    newSceneSize_ = {sceneWidth,
                     std::clamp(std::round(sceneWidth * pixelHeight_ / pixelWidth_), minSceneHeight, maxSceneHeight)};
    Node::sceneNeedsRedraw = true;
    textures().setPixelsPerPoint(pixelsPerPoint());
    postNotice("window.resized");
}

float SceneManager::pixelsPerPoint() const {
    const Size sceneSize = activeScene_ ? activeScene_->size() : newSceneSize_;
    // The smaller ratio makes the whole scene fit. A scene of 600 x 1000 in a window of 1200 x
    // 1000 pixels gets a scale of 1.
    return std::min(pixelWidth_ / sceneSize.width, pixelHeight_ / sceneSize.height);
}

AffineTransform SceneManager::sceneToPixels() const {
    const Size sceneSize = activeScene_ ? activeScene_->size() : newSceneSize_;
    const float scale = pixelsPerPoint();
    // Centres the scene and flips the y axis, which points up in scenes. In the example of 1200 x
    // 1000 pixels, the scene's origin lands at (300, 1000), the lower left corner.
    return {scale,
            0,
            0,
            -scale,
            (pixelWidth_ - sceneSize.width * scale) / 2,
            (pixelHeight_ + sceneSize.height * scale) / 2};
}

// Positions in the border give coordinates outside the scene.
ScenePoint SceneManager::pixelToScene(float pixelX, float pixelY) const {
    const Point p = sceneToPixels().inverse()({pixelX, pixelY});
    return {p.x, p.y};
}

InputBlock SceneManager::blockScreenInput() {
    ++inputBlockCount_;
    // Blocks are counted, so input returns when the last one is released. The weak token allows a
    // block to outlive the manager.
    return InputBlock(this, [life = lifetime_.weakToken(), this](void*) {
        if (!life.expired()) --inputBlockCount_;
    });
}

namespace {

// Visits all visible nodes in the reverse order of drawing. If a point is given, nodes that are clipped there are
// skipped. `visit` must not change the tree.
template <class F>
void forEachFromTop(Node& node, const Point* point, const F& visit) {
    if (!node.isVisible()) return;
    Point localPoint;
    if (point) {
        localPoint = node.transformToParent().inverse()(*point);
        const Size size = node.size();
        // This skips the whole subtree, including the node itself.
        if (node.clipsChildren() && !Rect{0, 0, size.width, size.height}.contains(localPoint)) return;
    }
    const auto& children = node.children();
    auto child = children.rbegin();
    // The children must be sorted by `zOrder`. Those with a negative one lie behind their parent:
    // for -1, 0 and 2, the order is 2, 0, the node, -1.
    for (; child != children.rend() && (*child)->zOrder() >= 0; ++child)
        forEachFromTop(**child, point ? &localPoint : nullptr, visit);
    visit(node, localPoint);
    for (; child != children.rend(); ++child) forEachFromTop(**child, point ? &localPoint : nullptr, visit);
}

}  // namespace

std::vector<WeakRef<Node>> SceneManager::touchableNodesAt(ScenePoint position) const {
    std::vector<WeakRef<Node>> found;
    float lastDistance = 0;
    const Point p{position.x, position.y};
    if (activeScene_)
        forEachFromTop(*activeScene_, &p, [&](Node& node, Point localPoint) {
            const std::optional<float> distance = node.isTouchable() ? touchDistance(node, localPoint) : std::nullopt;
            if (!distance) return;
            // If a touch is next to several small controls, only the nearest one gets it.
            const bool competes = lastDistance > 0 && dynamic_cast<Control*>(&node);
            // Of two controls at distances 3 and 8, the nearer one remains in either order: the
            // farther one is skipped here or removed below. A direct hit has distance 0 and does
            // not compete.
            if (competes && *distance >= lastDistance) return;
            if (competes) found.pop_back();
            found.emplace_back(node);
            lastDistance = *distance;
        });
    return found;
}

void SceneManager::beginTouch(ScenePoint position) {
    // Only one touch is followed at a time; further ones are ignored until it ends.
    if (isTouching_ || isScreenInputBlocked() || !activeScene_) return;
    isTouching_ = true;
    isTouchTakenOver_ = false;
    currentTouch_ = {position, position, position, theClock().realSecondsSinceStart()};
    touchTarget_ = {};
    touchObservers_.clear();
    const WeakRef<Node> previousFocus = focusedNode_;
    for (const WeakRef<Node>& node : touchableNodesAt(position)) {
        if (!node || !node->isInActiveScene()) continue;
        const bool isTaken = callAndCheck([&] { return node->touchBegan(currentTouch_); });
        // The node may have destroyed itself in `touchBegan`.
        if (!node) continue;
        // Observers do not stop the search, whatever they return, so nodes behind them can still
        // become the target.
        if (node->observesTouches()) {
            touchObservers_.push_back(node);
        } else if (isTaken) {
            touchTarget_ = node;
            break;
        }
    }
    // A touch elsewhere removes the focus, unless a handler has just changed it or the focused
    // node is the target.
    if (focusedNode_ == previousFocus && touchTarget_ != previousFocus) setFocus(nullptr);
}

void SceneManager::offerTouchTakeover() {
    // Starts at the target itself, so it can claim the touch before its ancestors, such as a list
    // that wants to scroll.
    for (Node* node = touchTarget_.get(); node; node = node->parent()) {
        if (!node->isTouchable() || !node->tryTakeOverTouch(currentTouch_)) continue;
        isTouchTakenOver_ = true;
        if (node == touchTarget_.get()) return;
        // The old target receives no further events of this touch, so the cancellation is its only
        // sign that the touch is over.
        const WeakRef<Node> previousTarget = std::exchange(touchTarget_, WeakRef<Node>(*node));
        callAndRecordException([&] { previousTarget->touchCancelled(currentTouch_); });
        return;
    }
}

void SceneManager::dispatchTouch(Touch::Phase phase, ScenePoint position) {
    if (phase == Touch::Phase::Began) return beginTouch(position);
    if (!isTouching_) return;
    // If input gets blocked during a touch, the nodes still learn that it is over.
    if (isScreenInputBlocked()) phase = Touch::Phase::Cancelled;
    currentTouch_.previousPosition = std::exchange(currentTouch_.position, position);
    // Cleared before the handlers run, so a `cancelTouch` from one of them does not send a second
    // end.
    if (phase != Touch::Phase::Moved) isTouching_ = false;
    if (touchTarget_ && !touchTarget_->isInActiveScene()) touchTarget_ = {};

    if (phase == Touch::Phase::Moved && touchTarget_ && !isTouchTakenOver_) offerTouchTakeover();
    // A copy, since handlers may start a new touch and change the list. The takeover comes first,
    // so a new target already gets this movement.
    auto receivers = touchObservers_;
    if (touchTarget_) receivers.push_back(touchTarget_);
    for (const WeakRef<Node>& node : receivers) {
        if (!node) continue;
        callAndRecordException([&] {
            if (phase == Touch::Phase::Moved) node->touchMoved(currentTouch_);
            if (phase == Touch::Phase::Ended) node->touchEnded(currentTouch_);
            if (phase == Touch::Phase::Cancelled) node->touchCancelled(currentTouch_);
        });
    }
}

void SceneManager::cancelTouch() {
    if (isTouching_) dispatchTouch(Touch::Phase::Cancelled, currentTouch_.position);
}

void SceneManager::dispatchWheel(ScenePoint position, float stepsUp) {
    if (isScreenInputBlocked()) return;
    // Offers the wheel to each node and then its ancestors, until one handles it. An ancestor may
    // be asked repeatedly.
    for (const WeakRef<Node>& node : touchableNodesAt(position))
        for (Node* handler = node.get(); handler; handler = handler->parent())
            if (handler->isTouchable() && callAndCheck([&] { return handler->handleWheel(stepsUp); })) return;
}

// Collects the nodes first, since handlers may change the tree.
template <class F>
bool SceneManager::offerToVisibleNodes(const F& tryHandle) const {
    std::vector<WeakRef<Node>> all;
    if (activeScene_) forEachFromTop(*activeScene_, nullptr, [&](Node& node, Point) { all.emplace_back(node); });
    return std::any_of(all.begin(), all.end(), [&](const WeakRef<Node>& node) {
        return node && node->isInActiveScene() && callAndCheck([&] { return tryHandle(*node); });
    });
}

bool SceneManager::dispatchKey(Key key) {
    // Blocked keys count as handled, so the caller does not react to them either.
    if (isScreenInputBlocked()) return true;
    // The focused node comes first and is skipped later. There the pointer is only compared, as
    // the node may be gone by then.
    const Node* first = focusedNode();
    return (first && callAndCheck([&] { return focusedNode_->handleKey(key); })) ||
           offerToVisibleNodes([&](Node& node) { return &node != first && node.handleKey(key); });
}

bool SceneManager::dispatchTextInput(const std::string& text) {
    return !isScreenInputBlocked() && focusedNode_ && callAndCheck([&] { return focusedNode_->handleTextInput(text); });
}

void SceneManager::dispatchTextComposition(const std::string& text) {
    if (focusedNode_) callAndRecordException([&] { focusedNode_->handleTextComposition(text); });
}

void SceneManager::setFocus(Node* node) {
    if (node == focusedNode_.get()) return;
    // The focus moves before anyone is told, so the old node already sees the new state.
    const WeakRef<Node> before = std::exchange(focusedNode_, WeakRef<Node>(node));
    if (before) callAndRecordException([&] { before->focusChanged(false); });
    // The handler above may have moved the focus or destroyed `node`, so the weak reference is
    // checked before the pointer is used.
    if (focusedNode_ && focusedNode_.get() == node) callAndRecordException([&] { node->focusChanged(true); });
}
