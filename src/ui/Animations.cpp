/*
 * Builds actions that shake, flip, count, fade and pulse. Most are put together from tweens and
 * other ready actions, while `shake` creates a `ShakeRun`, which keeps its own time and moves the
 * node step by step.
 */
#include "ui/Animations.h"

#include <cmath>

#include "data/Tables.h"
#include "engine/List.h"
#include "engine/Text.h"

namespace {

// A node rests for this time at the end of a shake.
constexpr double restSeconds = 0.08;
// This is the relative width of a card that is seen from the side.
constexpr float edgeWidthShare = 0.01f;

class ShakeRun : public ActionRun {
public:
    explicit ShakeRun(int patternId) {
        const Json row = table("data_shake_shake").find(patternId);
        startSeconds_ = row["start_time"].toDouble() / 1000;
        // The lower limit prevents a division by zero when an offset is chosen.
        intervalSeconds_ = std::max(0.001, row["interval"].toDouble() / 1000);
        for (const Json direction : row["arr_dir"])
            offsets_.push_back({float(direction[0].toDouble()), float(direction[1].toDouble())});
    }

    // Returns nothing while the shake runs, then the time since its end. With three offsets, a
    // start at 0 and an interval of 0.05, the rest begins at 0.1 and the end is at 0.18, so 0.2
    // elapsed seconds return 0.02.
    std::optional<double> advanceAndGetSecondsSinceEnd(ActionTarget& target, double seconds) override {
        if (offsets_.empty()) return seconds;
        node_ = target.node;
        elapsedSeconds_ += seconds;
        const double lastOffsetAt = startSeconds_ + intervalSeconds_ * double(offsets_.size() - 1);
        if (elapsedSeconds_ >= startSeconds_ && elapsedSeconds_ < lastOffsetAt) {
            const Point offset = offsets_[std::size_t((elapsedSeconds_ - startSeconds_) / intervalSeconds_)];
            // Offsets are thousandths of the node's size: 50 moves a node of width 200 by 10.
            setOffset({offset.x * target.node.size().width / 1000, offset.y * target.node.size().height / 1000});
        } else {
            setOffset({});
        }
        if (elapsedSeconds_ < lastOffsetAt + restSeconds) return {};
        return elapsedSeconds_ - lastOffsetAt - restSeconds;
    }

    void onStopped(ActionTarget&) override {
        // A shake stopped midway would otherwise leave the node displaced. `node_` is empty if no
        // step has set it.
        if (node_) setOffset({});
    }

private:
    void setOffset(Point offset) {
        // Only the difference is applied, so movements by others are kept: from offset 10 to -5
        // the node moves by -15.
        node_->setPosition(node_->position() + offset - currentOffset_);
        currentOffset_ = offset;
    }

    double startSeconds_, intervalSeconds_, elapsedSeconds_ = 0;
    List<Point> offsets_;
    // The node's distance from its actual position.
    Point currentOffset_;
    WeakRef<Node> node_;
};

}  // namespace

Action shake(int patternId) {
    return Action([patternId] { return std::make_unique<ShakeRun>(patternId); });
}

// The face changes while the card is at its narrowest. Widths are derived from `scaleY`, which
// stays the same, so both scales are equal at the end.
Action flipCard(std::function<void()> changeFace, double seconds) {
    const auto narrow = [](Node& card, float share) {
        card.setScale(card.scaleY() * std::max(1 - share, edgeWidthShare), card.scaleY());
    };
    const auto widen = [](Node& card, float share) {
        card.setScale(card.scaleY() * std::max(share, edgeWidthShare), card.scaleY());
    };
    return sequence(tween(seconds / 2, narrow), call(std::move(changeFace)), tween(seconds / 2, widen));
}

Action countTo(double from, double to, std::function<std::string(double)> formatValue, double seconds) {
    return tween(
        seconds,
        [=, formatValue = std::move(formatValue)](Node& label, float share) {
            if (auto* textNode = dynamic_cast<Text*>(&label))
                textNode->setText(formatValue(from + (to - from) * double(share)));
        },
        Easing::Out);
}

Action fadeIn(double seconds, float startOpacity) {
    return tween(seconds, [=](Node& node, float share) { node.setOpacity(std::lerp(startOpacity, 255.f, share)); });
}

Action fadeOutAndHide() {
    // The opacity is restored while the node is hidden, so that it is opaque when shown again.
    return sequence(fadeTo(0.12, 0, Easing::In), hide(), fadeTo(0, 255));
}

Action pulseOpacity(double periodSeconds) {
    constexpr float minOpacity = 70;
    return repeatForever(
        sequence(fadeTo(periodSeconds / 2, minOpacity, Easing::InOut), fadeTo(periodSeconds / 2, 255, Easing::InOut)));
}
