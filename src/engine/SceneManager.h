#pragma once
#include <memory>
#include <vector>

#include "engine/Context.h"
#include "engine/Control.h"
#include "engine/Scope.h"

class Painter;

// A full screen. Its timers and notice handlers start when it becomes active for the first time.
class Scene : public Widget {
public:
    Scene();
    // Called when the scene has faded in completely, also after the scene above it was closed.
    virtual void onFadedIn() {}
};

// Manages the stack of scenes, fits the topmost one into the window, and dispatches touches, keys and text to it.
class SceneManager {
public:
    static constexpr float sceneWidth = 640, minSceneHeight = 853, maxSceneHeight = 1565;

    // All changes take effect at the next `applyPendingChangesAndCalls`, and only the topmost scene becomes active. The
    // caller names the scene that it expects on top. Nothing happens if another one is there by now, for example
    // because a reply arrived late.
    void push(const Node& nodeInExpectedTopScene, std::unique_ptr<Scene> newScene, double fadeSeconds = 0.15);
    void pop(const WeakRef<Scene>& expectedTopScene, double fadeSeconds = 0.15);  // The last scene is never removed.
    void replaceTop(const WeakRef<Scene>& expectedTopScene, std::unique_ptr<Scene> newScene, double fadeSeconds = 0.15);
    void replaceAll(std::unique_ptr<Scene> newScene, double fadeSeconds = 0.15);
    void popToRoot(double fadeSeconds = 0.15);
    void destroyAllScenes();  // Called at the end of the program, while the services still exist.
    int sceneCount() const { return int(scenes_.size()); }
    Scene* topScene() const { return scenes_.empty() ? nullptr : scenes_.back().get(); }

    // Sizes are in design points. An open scene keeps its size when the window is resized, so the two may differ.
    Size sizeForNewScene() const { return newSceneSize_; }
    Size topSceneSize() const { return topScene() ? topScene()->size() : newSceneSize_; }
    void setWindowSize(int pixelWidth, int pixelHeight);
    AffineTransform sceneToPixels() const;
    ScenePoint pixelToScene(float pixelX, float pixelY) const;
    float pixelsPerPoint() const;

    // No node gets touches, keys or text until the last copy of the result is destroyed.
    InputBlock blockScreenInput();
    bool isScreenInputBlocked() const { return inputBlockCount_ > 0; }

    void dispatchTouch(Touch::Phase phase, ScenePoint position);
    const Node* touchTarget() const { return isTouching_ ? touchTarget_.get() : nullptr; }
    void cancelTouch();
    double lastTouchStartedAtRealSeconds() const { return currentTouch_.startedAtRealSeconds; }
    void dispatchWheel(ScenePoint position, float stepsUp);
    bool dispatchKey(Key key);
    bool dispatchTextInput(const std::string& text);
    void dispatchTextComposition(const std::string& text);

    // The focused node gets text input. It loses the focus when another node is touched.
    void setFocus(Node* node);
    Node* focusedNode() const { return focusedNode_.get(); }

    void applyPendingChangesAndCalls();  // Changes the active scene and delivers waiting notices and calls.
    void advanceFade(double seconds);
    void paintScene(Painter& painter);
    bool isFading() const { return remainingFadeSeconds_ > 0; }

    // The nodes that a touch at this position would reach, topmost first.
    std::vector<WeakRef<Node>> touchableNodesAt(ScenePoint position) const;

private:
    void beginTouch(ScenePoint position);
    void offerTouchTakeover();
    void addScene(std::unique_ptr<Scene> scene, double fadeSeconds);
    void removeTopScene();
    // Calls `tryHandle` for each visible node, topmost first, until it returns true.
    template <class F>
    bool offerToVisibleNodes(const F& tryHandle) const;

    std::vector<std::unique_ptr<Scene>> scenes_;
    std::vector<std::unique_ptr<Scene>> removedScenes_;  // Destroyed by `applyPendingChangesAndCalls`.
    Scene* activeScene_ = nullptr;                       // Differs from `topScene` while a change is pending.
    Size newSceneSize_{sceneWidth, 960};
    float pixelWidth_ = 640, pixelHeight_ = 960;
    double fadeSeconds_ = 0, remainingFadeSeconds_ = 0;
    int inputBlockCount_ = 0;
    Lifetime lifetime_;

    Touch currentTouch_;
    bool isTouching_ = false, isTouchTakenOver_ = false;
    WeakRef<Node> touchTarget_;
    std::vector<WeakRef<Node>> touchObservers_;
    WeakRef<Node> focusedNode_;
};

inline SceneManager& scenes() {
    return context().service<SceneManager>();
}
