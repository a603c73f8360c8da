#pragma once
#include <memory>
#include <vector>

#include "engine/Context.h"
#include "engine/Control.h"
#include "engine/Scope.h"

class Painter;

// One whole screen. What its constructor registers begins when it enters, after the old one has left.
class Scene : public Widget {
public:
    Scene();
    virtual void onTransitionFinished() {}  // the change to it is over
};

// The stack of scenes, the window they are shown in, and the way of touches and keys to them.
class SceneManager {
public:
    static constexpr float sceneWidth = 640, minSceneHeight = 853, maxSceneHeight = 1565;

    // Changes of one moment enter only the last scene asked for. Whoever ends a scene, or puts another one over it,
    // names it: if it is gone, or covered by then, all stays as it is.
    void push(const Node& nodeInCurrentScene, std::unique_ptr<Scene> newScene,
              double fadeSeconds = 0.15);                                      // a scene, or anything in it
    void pop(const WeakRef<Scene>& expectedScene, double fadeSeconds = 0.15);  // never the last one
    void replace(const WeakRef<Scene>& expectedScene, std::unique_ptr<Scene> newScene, double fadeSeconds = 0.15);
    void replace(std::unique_ptr<Scene> newScene, double fadeSeconds = 0.15);  // all there are
    void popToRoot(double fadeSeconds = 0.15);
    void closeAll();  // the program ends: all scenes go while everything that they use is still there
    int sceneCount() const { return int(scenes_.size()); }
    Scene* currentScene() const { return scenes_.empty() ? nullptr : scenes_.back().get(); }

    Size sizeForNewScene() const { return newSceneSize_; }  // of a new scene, in design points
    Size currentSceneSize() const {
        return currentScene() ? currentScene()->size() : newSceneSize_;
    }  // of the open one, which keeps its shape
    void setWindowSize(int pixelWidth, int pixelHeight);
    AffineTransform sceneToPixels() const;  // from the running scene's points to pixels
    ScreenPoint pixelToScreen(float pixelX, float pixelY) const;
    float pixelsPerPoint() const;

    // Nothing takes touches, keys or the wheel while somebody keeps this.
    InputBlock blockScreenInput();
    bool isScreenInputBlocked() const { return inputBlockCount_ > 0; }

    void dispatchTouch(Touch::Phase phase, ScreenPoint position);
    const Node* touchTarget() const {
        return isTouching_ ? touchTarget_.get() : nullptr;
    }                                                               // who has the touch that goes on
    void cancelTouch();                                             // nothing comes of it
    double lastTouchAt() const { return currentTouch_.startedAt; }  // when the last touch began, in real time
    void dispatchWheel(ScreenPoint position, float steps);
    bool dispatchKey(Key key);
    bool dispatchTextInput(const std::string& text);
    void dispatchTextComposition(const std::string& text);

    // The node that is written in, until something else is touched.
    void setFocus(Node* node);
    Node* focusedNode() const { return focusedNode_.get(); }

    void applyPendingChanges();  // carries out the changes of scene
    void advanceFade(double seconds);
    void paintScene(Painter& painter);
    bool isFading() const { return remainingFadeSeconds_ > 0; }

    // What lies at a point and would be asked for a touch, topmost first.
    std::vector<WeakRef<Node>> touchableNodesAt(ScreenPoint position) const;

private:
    void addScene(std::unique_ptr<Scene> scene, double fadeSeconds);
    void removeTopScene();  // the topmost one
    template <class F>
    bool anyNodeHandles(const F& tryHandle) const;  // of the visible nodes, topmost first

    std::vector<std::unique_ptr<Scene>> scenes_;
    std::vector<std::unique_ptr<Scene>> removedScenes_;
    Scene* activeScene_ = nullptr;
    Size newSceneSize_{sceneWidth, 960};
    float pixelWidth_ = 640, pixelHeight_ = 960;
    double fadeSeconds_ = 0, remainingFadeSeconds_ = 0;
    int inputBlockCount_ = 0;
    Lifetime lifetime_;

    Touch currentTouch_;
    bool isTouching_ = false, isTouchClaimed_ = false;
    WeakRef<Node> touchTarget_;
    std::vector<WeakRef<Node>> touchObservers_;
    WeakRef<Node> focusedNode_;
};

inline SceneManager& scenes() {
    return context().service<SceneManager>();
}
