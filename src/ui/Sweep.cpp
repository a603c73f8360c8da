#include "ui/Sweep.h"

#include "engine/Control.h"

namespace {

constexpr float shortest = 60, slop = 10;

// Lies over the node.
class Glass : public Control {
public:
    Glass(Size size, std::function<void(int)> turn, std::function<void()> tap)
        : Control(size), turn_(std::move(turn)), tap_(std::move(tap)) {}

    void touchEnded(const Touch& touch) override {
        if (!takesTouches()) return;
        const Point way = touch.movedInAll();
        if (std::abs(way.x) >= shortest && std::abs(way.x) > std::abs(way.y))
            use([this, way] { turn_(way.x < 0 ? 1 : -1); });
        else if (std::abs(way.x) <= slop && std::abs(way.y) <= slop)
            use(tap_);
    }

private:
    const std::function<void(int)> turn_;
    const std::function<void()> tap_;
};

}  // namespace

void onSweep(Node& node, std::function<void(int)> turn, std::function<void()> tap) {
    node.add(std::make_unique<Glass>(node.size(), std::move(turn), std::move(tap)));
}
