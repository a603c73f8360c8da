#pragma once
#include <optional>

#include "engine/Control.h"

class ColorLayer;

enum class Scroll { Vertical, Horizontal, Both };
enum class Keep { Place, Top, End };  // what is in view after the content has changed

// A window on something larger than itself, which finger, wheel and keys move along. A hold keeps touches from all that
// lies in it, yet lets it scroll; a lock does the opposite. At rest it costs nothing.
class Scroller : public Control {
public:
    Scroller(Size size, Scroll way);

    Node& content() const { return content_; }
    Scroll way() const { return way_; }

    // How far the view has gone from the upper left corner of the content, rightwards and downwards. It stays in range.
    Point offset() const { return {x_.at, y_.at}; }
    Point furthest() const { return {x_.most, y_.most}; }
    void setOffset(Point offset, bool animated = false);
    void show(Rect part, bool animated = true);  // of the content, by the shortest way

    void setLocked(bool locked);
    void setBounces(bool bounces) { bounces_ = bounces; }
    void setMark(bool shown);                                     // of the place, at the edge, while it moves
    void onScroll(Handler what) { scrolled_ = std::move(what); }  // the offset is another one, whoever changed it

    bool touchBegan(const Touch& touch) override;
    void touchMoved(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;
    void touchCancelled(const Touch& touch) override;
    bool claims(const Touch& touch) override;
    bool wheel(float steps) override;
    bool key(Key key) override;

protected:
    static constexpr float slop = 10;  // a finger that moves no further than this has tapped

    // One of the two directions.
    struct Axis {
        float at = 0, most = 0;
        float speed = 0;            // points a second
        std::optional<float> goal;  // to which it moves by itself
        float before = 0;           // where it was a frame ago

        bool moves() const { return most > 0; }
        float inRange(float place) const;
        void jump(float place);
        void setRange(float furthest, Keep keep);
        void grab();
        void drag(float by, bool bounces);
        void feel(float seconds);                 // how fast the finger is
        bool glide(float seconds, bool bounces);  // false once it rests
    };

    void setContentSize(Size size, Keep keep = Keep::Place);
    virtual void onOffset() {}              // another part of the content is in view
    virtual void letGo(Point /*moved*/) {}  // by the finger, which has dragged it so far
    void onSize() override;
    void onExit() override { dragging_ = false; }

    const Scroll way_;
    Axis x_, y_;
    bool dragging_ = false;

private:
    struct Lid;
    bool lidded() const;
    bool scrollBy(float way);
    void glideTo(Axis& axis, float place);
    void glide();
    void step(float seconds);
    void follow();
    void placeMark();

    Node& content_;
    ColorLayer& mark_;
    Lid& lid_;
    Handler scrolled_;
    Running gliding_;
    double time_ = 0;
    Point told_;
    bool locked_ = false, bounces_ = true;
};
