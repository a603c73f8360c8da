#pragma once

#include "data/Value.h"
#include "engine/List.h"
#include "engine/Picture.h"
#include "engine/Scope.h"

class Scroller;

// The darkness of a step that is over. It lies over whatever scene runs until the next step takes its place; if none
// comes it fades.
class GuideShade : public Widget {
public:
    explicit GuideShade(std::unique_ptr<ColorLayer> shade);
    void fade(double seconds);  // and is gone
};

// Darkens the screen but for one button, with a finger on it and somebody who tells why. Nothing else takes touches,
// and what it lies in stands still. Who touches beside it again and again wants to be left alone. Without `refused`
// nothing shows, and everything takes touches: only the press is seen.
class GuideLayer : public Widget {
public:
    GuideLayer(const Value& step, Node& button, Handler pressed, Handler refused);

    bool pointsAt(const Node& button) const;  // and it is still where it was
    Ref<GuideShade> leave();                  // removes itself; its darkness stays for the next step, if it has any

    bool covers(Point local) const override { return !open_ || !hole_.contains(local); }
    bool touchBegan(const Touch& touch) override;
    bool wheel(float) override { return true; }
    bool key(Key) override { return touchable(); }

protected:
    void onEnter() override;
    void onExit() override;

private:
    void open(const Value& step, const Handler& pressed);
    Rect point(const Value& step, const List<Rect>& told);
    void speak(const Value& step, const List<Rect>& told);
    void answerStrayTouch();
    float speechScale() const;
    void appear(Node& node, const Value& times);  // [milliseconds until it begins, and for which it takes]

    const Ref<const Node> button_;
    const ScreenPoint middle_;
    const Rect hole_;
    const Handler refused_;
    List<Ref<Scroller>> locked_;
    int astray_ = 0;  // touches beside the button
    Ref<Node> speech_;
    Ref<ColorLayer> dark_;
    std::shared_ptr<void> still_;  // what else beckons, while she speaks
    bool open_ = false;            // after a short delay; until then nothing takes touches
};
