/*
 * Builds actions for nodes: the tremble has a Motion of its own, the others are put together from
 * tweens, fades and calls. Shaking shifts the node from wherever it is and takes back just its own
 * shift at the end or when it is cut, so shakes that overlap do not disturb one another.
 */
#include "ui/Motions.h"

#include <cmath>

#include "data/Tables.h"
#include "engine/List.h"
#include "engine/Text.h"

namespace {

constexpr double rest = 0.08;  // at the end
constexpr float edge = 0.01f;  // of a card, seen from the side

class Shaking : public Motion {
public:
    explicit Shaking(int pattern) {
        const Value row = table("data_shake_shake").find(pattern);
        start_ = row["start_time"].toDouble() / 1000;
        // advance divides by the interval, so it is kept above 0.
        interval_ = std::max(0.001, row["interval"].toDouble() / 1000);
        for (const Value way : row["arr_dir"]) ways_.push_back({float(way[0].toDouble()), float(way[1].toDouble())});
    }

    double advance(Act& act, double seconds) override {
        // This must come first: without ways, size() - 1 would wrap around to a huge number.
        if (ways_.empty()) return seconds;
        node_ = act.node;
        time_ += seconds;
        // With 5 ways that are 0.05 seconds apart, `last` is `start_` + 0.2: the first four are
        // shown, and the fifth only marks the end.
        const double last = start_ + interval_ * double(ways_.size() - 1);
        if (time_ >= start_ && time_ < last) {
            const Point way = ways_[std::size_t((time_ - start_) / interval_)];
            moveAway({way.x * act.node.size().width / 1000, way.y * act.node.size().height / 1000});
        } else {
            moveAway({});
        }
        return time_ >= last + rest ? time_ - last - rest : -1;
    }

    bool cut(Act&) override {
        if (node_) moveAway({});
        return true;
    }

private:
    void moveAway(Point to) {
        // From a shift of 6 to one of -4 the node moves by -10, whatever else has moved it
        // meanwhile.
        node_->setPosition(node_->position() + to - away_);
        away_ = to;
    }

    double start_, interval_, time_ = 0;
    List<Point> ways_;
    Point away_;  // from where it belongs
    Ref<Node> node_;
};

}  // namespace

Action shake(int pattern) {
    // Each run needs its own time and shift, hence a function that makes a new Shaking.
    return Action([pattern] { return std::make_unique<Shaking>(pattern); });
}

Action turnOver(std::function<void()> changeFace, double seconds) {
    const auto narrow = [](Node& card, float share) {
        // The vertical scale does not change during the turn, so the width is measured by it: at a
        // scale of 0.8 and a share of 0.75 it becomes 0.2.
        card.setScale(card.scaleY() * std::max(1 - share, edge), card.scaleY());
    };
    const auto widen = [](Node& card, float share) {
        card.setScale(card.scaleY() * std::max(share, edge), card.scaleY());
    };
    return sequence(tween(seconds / 2, narrow), call(std::move(changeFace)), tween(seconds / 2, widen));
}

Action countTo(double from, double to, std::function<std::string(double)> text, double seconds) {
    return tween(
        seconds,
        [=, text = std::move(text)](Node& label, float share) {
            if (auto* words = dynamic_cast<Text*>(&label)) words->setText(text(from + (to - from) * double(share)));
        },
        Ease::Out);
}

Action appear(double seconds, float firstOpacity) {
    return tween(seconds, [=](Node& node, float share) { node.setOpacity(std::lerp(firstOpacity, 255.f, share)); });
}

Action giveWay() {
    return sequence(fadeTo(0.12, 0, Ease::In), hide());
}

Action pulse(double seconds) {
    constexpr float faint = 70;
    return forever(sequence(fadeTo(seconds / 2, faint, Ease::InOut), fadeTo(seconds / 2, 255, Ease::InOut)));
}
