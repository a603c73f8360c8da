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
    virtual void onShown() {}  // the change to it is over
};

// The stack of scenes, the window they are shown in, and the way of touches and keys to them.
class Stage {
public:
    static constexpr float width = 640, leastHeight = 853, mostHeight = 1565;

    // Changes of one moment enter only the last scene asked for. Whoever ends a scene, or puts another one over it,
    // names it: if it is gone, or covered by then, all stays as it is.
    void push(const Node& over, std::unique_ptr<Scene> scene, double fade = 0.15);  // a scene, or anything in it
    void pop(const Ref<Scene>& which, double fade = 0.15);                          // never the last one
    void replace(const Ref<Scene>& which, std::unique_ptr<Scene> scene, double fade = 0.15);
    void replace(std::unique_ptr<Scene> scene, double fade = 0.15);  // all there are
    void popToRoot(double fade = 0.15);
    void close();  // the program ends: all scenes go while everything that they use is still there
    int depth() const { return int(scenes_.size()); }
    Scene* scene() const { return scenes_.empty() ? nullptr : scenes_.back().get(); }

    Size size() const { return size_; }                              // of a new scene, in design points
    Size room() const { return scene() ? scene()->size() : size_; }  // of the open one, which keeps its shape
    void setWindow(int pixelWidth, int pixelHeight);
    Affine view() const;  // from the running scene's points to pixels
    ScreenPoint fromPixels(float x, float y) const;
    float scale() const;

    // Nothing takes touches, keys or the wheel while somebody keeps this.
    Hold cover();
    bool covered() const { return covers_ > 0; }

    void touch(Touch::Phase phase, ScreenPoint at);
    const Node* taker() const { return touching_ ? taker_.get() : nullptr; }  // who has the touch that goes on
    void cancelTouch();                                                       // nothing comes of it
    double touched() const { return touch_.since; }                           // when the last touch began, in real time
    void wheel(ScreenPoint at, float steps);
    bool key(Key key);
    bool typed(const std::string& text);
    void composing(const std::string& text);

    // The node that is written in, until something else is touched.
    void setFocus(Node* node);
    Node* focus() const { return focus_.get(); }

    void settle();  // carries out the changes of scene
    void step(double seconds);
    void paint(Painter& painter);
    bool fading() const { return fadeLeft_ > 0; }

    // What lies at a point and would be asked for a touch, topmost first.
    std::vector<Ref<Node>> under(ScreenPoint at) const;

private:
    void add(std::unique_ptr<Scene> scene, double fade);
    void leave();  // the topmost one
    template <class F>
    bool anyone(const F& takes) const;  // of the visible nodes, topmost first

    std::vector<std::unique_ptr<Scene>> scenes_;
    std::vector<std::unique_ptr<Scene>> leaving_;
    Scene* running_ = nullptr;
    Size size_{width, 960};
    float pixelWidth_ = 640, pixelHeight_ = 960;
    double fade_ = 0, fadeLeft_ = 0;
    int covers_ = 0;
    Life life_;

    Touch touch_;
    bool touching_ = false, settled_ = false;
    Ref<Node> taker_;
    std::vector<Ref<Node>> lookers_;
    Ref<Node> focus_;
};

inline Stage& stage() {
    return context().service<Stage>();
}
