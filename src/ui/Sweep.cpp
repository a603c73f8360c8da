/*
 * Puts an invisible control over an area and tells taps from sideways sweeps when the finger
 * lifts. Until then the figure follows the finger; afterwards it slides to its home position, also
 * after a cancelled touch.
 */
#include "ui/Sweep.h"

#include "engine/Control.h"
#include "engine/Stage.h"

namespace {

constexpr float slop = 10;
constexpr double slideSeconds = 0.2;

// Lies over the area.
class Glass : public Control {
public:
    Glass(Size size, Sweep how) : Control(size), how_(std::move(how)), figure_(how_.figure) {}

    bool touchBegan(const Touch&) override {
        if (!takesTouches()) return true;
        held_ = true;
        if (!figure_) return true;
        // While the figure still slides, its position is not its home. The slide is stopped and
        // the old home kept, or the figure would come to rest off its place.
        if (sliding_.going())
            stop(*figure_);
        else
            home_ = figure_->position();
        return true;
    }

    void touchMoved(const Touch& touch) override {
        if (held_ && figure_ && figure_->parent())
            place(figure_->position().x + figure_->parent()->local(touch.at).x -
                  figure_->parent()->local(touch.previous).x);
    }

    void touchEnded(const Touch& touch) override {
        if (!std::exchange(held_, false)) return;
        const Point way = touch.movedInAll();
        const float third = size().width / 3;
        // Movement between the slop and a third of the width is neither tap nor sweep, so the
        // figure just slides back.
        if (std::abs(way.x) <= slop && std::abs(way.y) <= slop) {
            if (hits(local(touch.at))) use(how_.tap);
        } else if (std::abs(way.x) >= third)
            use([this, next = way.x < 0 ? 1 : -1] {
                // After a turn to the left the figure jumps one room width to the right of its
                // home, from where it slides in.
                if (how_.turn && how_.turn(next) && figure_) place(home_.x + float(next) * stage().room().width);
            });
        slideHome();
    }

    void touchCancelled(const Touch&) override {
        if (std::exchange(held_, false)) slideHome();
    }

private:
    bool hits(Point at) const {
        const Point off = at - Point{size().width / 2, size().height / 2};
        return how_.target == 0 || std::max(std::abs(off.x), std::abs(off.y)) <= how_.target / 2;
    }

    void place(float x) { figure_->setPosition({x, home_.y}); }

    void slideHome() {
        if (figure_ && figure_->position() != home_) sliding_ = run(*figure_, moveTo(slideSeconds, home_, Ease::Out));
    }

    const Sweep how_;
    const Ref<Node> figure_;
    Point home_;
    Running sliding_;
    bool held_ = false;
};

}  // namespace

void onSweep(Node& area, Sweep how) {
    area.add(std::make_unique<Glass>(area.size(), std::move(how)));
}
