/*
 * Carries out changes to nodes over time: tweens, waits, single calls and combinations of these.
 * An `Action` is only a recipe, and each start builds a fresh tree of runs with its own state. The
 * seconds of a frame are handed to the root run and passed down; a run that ends returns what it
 * did not need, and a sequence gives that to its next step within the same frame, so chains do not
 * lag behind at low frame rates. After each step of a child, the combining runs check
 * `isStoppedOrGone` before they touch the node again.
 */
#include "engine/Action.h"

#include <algorithm>
#include <cmath>
#include <deque>

#include "engine/Node.h"

namespace {

// Changes a node from progress 0 to 1 in a given time. The setter is created when the run starts, because it may need
// the state that the node has then.
class TweenRun : public ActionRun {
public:
    using ProgressSetter = std::function<void(Node&, float)>;
    TweenRun(double seconds, Easing easing, std::function<ProgressSetter(Node&)> createSetter)
        : durationSeconds_(seconds), easing_(easing), createSetter_(std::move(createSetter)) {}

    std::optional<double> advanceAndGetSecondsSinceEnd(ActionTarget& target, double availableSeconds) override {
        // Created at the first advance and not in the constructor, since a sequence builds all its
        // runs at once. The second of two moves thus starts where the first one ended.
        if (!setter_) setter_ = createSetter_(target.node);
        elapsedSeconds_ += availableSeconds;
        constexpr double roundingError = 1e-9;  // The times of the frames never add up exactly.
        const bool isFinished = elapsedSeconds_ >= durationSeconds_ - roundingError;
        // The last call passes exactly 1, so the node lands on its target whatever the easing. A
        // duration of 0 counts as finished at once, which also avoids the division by zero.
        setter_(target.node, isFinished ? 1 : easedProgress(easing_, float(elapsedSeconds_ / durationSeconds_)));
        if (!isFinished) return {};
        // A tween of 0.3 seconds that has reached 0.35 returns 0.05. The lower bound matters when
        // the tolerance above ends the run slightly early, as the difference is negative then.
        return std::max(0.0, elapsedSeconds_ - durationSeconds_);
    }

private:
    double durationSeconds_, elapsedSeconds_ = 0;
    Easing easing_;
    std::function<ProgressSetter(Node&)> createSetter_;
    ProgressSetter setter_;
};

Action makeTween(double seconds, Easing easing, std::function<TweenRun::ProgressSetter(Node&)> createSetter) {
    return Action([=] { return std::make_unique<TweenRun>(seconds, easing, createSetter); });
}

// Calls its function at the first advance and hands back all the seconds, so the next step of a
// sequence follows in the same frame.
class FunctionRun : public ActionRun {
public:
    explicit FunctionRun(std::function<void(Node&)> function) : function_(std::move(function)) {}
    std::optional<double> advanceAndGetSecondsSinceEnd(ActionTarget& target, double availableSeconds) override {
        function_(target.node);
        return availableSeconds;
    }

private:
    std::function<void(Node&)> function_;
};

Action runOnce(std::function<void(Node&)> function) {
    return Action([=] { return std::make_unique<FunctionRun>(function); });
}

class SequenceRun : public ActionRun {
public:
    // All steps are started up front, so that `isEndless` and `onStopped` also reach those whose
    // turn has not come. Starting a run does not touch the node yet.
    explicit SequenceRun(const std::vector<Action>& actions) {
        for (const Action& action : actions) remainingRuns_.push_back(action.startRun());
    }
    std::optional<double> advanceAndGetSecondsSinceEnd(ActionTarget& target, double availableSeconds) override {
        // A step is removed only once it is over. If 0.04 seconds of the first step remain in a
        // frame of 0.1, the second gets 0.06; a step that goes on ends the loop and stays in front
        // for the next frame.
        for (; !remainingRuns_.empty(); remainingRuns_.pop_front()) {
            const std::optional<double> unusedSeconds =
                remainingRuns_.front()->advanceAndGetSecondsSinceEnd(target, availableSeconds);
            if (!unusedSeconds || target.isStoppedOrGone()) return unusedSeconds;
            availableSeconds = *unusedSeconds;
        }
        return availableSeconds;
    }
    void onStopped(ActionTarget& target) override {
        for (const auto& run : remainingRuns_) run->onStopped(target);
    }
    bool isEndless() const override {
        return std::any_of(remainingRuns_.begin(), remainingRuns_.end(),
                           [](const auto& run) { return run->isEndless(); });
    }

private:
    std::deque<std::unique_ptr<ActionRun>> remainingRuns_;
};

// Gives each of its runs the same seconds and is over when the last of them is. Without any runs
// it ends at once and returns all the time.
class ParallelRun : public ActionRun {
public:
    explicit ParallelRun(const std::vector<Action>& actions) {
        for (const Action& action : actions) runs_.push_back(action.startRun());
    }
    std::optional<double> advanceAndGetSecondsSinceEnd(ActionTarget& target, double availableSeconds) override {
        // The run that ends last leaves the least time. If two runs need 0.02 and 0.05 seconds
        // more in a frame of 0.1, they return 0.08 and 0.05, and the whole returns 0.05.
        double leastUnusedSeconds = availableSeconds;
        bool isRunning = false;
        for (auto& run : runs_) {
            if (!run) continue;
            const std::optional<double> unusedSeconds = run->advanceAndGetSecondsSinceEnd(target, availableSeconds);
            // The loop must end here, as the next run would use a node that may no longer exist.
            // Sequences and repeats check the target before they spend the returned seconds.
            if (target.isStoppedOrGone()) return availableSeconds;
            if (unusedSeconds) {
                leastUnusedSeconds = std::min(leastUnusedSeconds, *unusedSeconds);
                // The empty slot marks the run as over, so that later frames skip it and
                // `onStopped` does not reach it.
                run.reset();
            } else {
                isRunning = true;
            }
        }
        if (isRunning) return {};
        return leastUnusedSeconds;
    }
    void onStopped(ActionTarget& target) override {
        for (const auto& run : runs_)
            if (run) run->onStopped(target);
    }
    bool isEndless() const override {
        return std::any_of(runs_.begin(), runs_.end(), [](const auto& run) { return run && run->isEndless(); });
    }

private:
    std::vector<std::unique_ptr<ActionRun>> runs_;
};

// Plays its action a number of times, one after the other, and carries unused seconds into the
// next turn. In a frame of 0.1 seconds, an action of 0.04 runs twice and its third turn gets the
// remaining 0.02.
class RepeatRun : public ActionRun {
public:
    static constexpr int endless = -1;
    RepeatRun(int repeatCount, Action action) : remainingRepeats_(repeatCount), action_(std::move(action)) {}
    std::optional<double> advanceAndGetSecondsSinceEnd(ActionTarget& target, double availableSeconds) override {
        while (remainingRepeats_ != 0) {  // This holds for `endless`, too.
            // Each turn starts a new run, so tweens read the node's state again: a repeated
            // `moveBy` walks on from where the last turn ended.
            if (!currentRun_) currentRun_ = action_.startRun();
            const std::optional<double> unusedSeconds =
                currentRun_->advanceAndGetSecondsSinceEnd(target, availableSeconds);
            if (!unusedSeconds || target.isStoppedOrGone()) return unusedSeconds;
            currentRun_.reset();
            // A negative count is left as it is, which is what makes `endless` last.
            if (remainingRepeats_ > 0) --remainingRepeats_;
            // Only endless repeats stop here until the next frame. A counted repeat of instant
            // actions does all its turns in one frame, since its count runs out.
            const bool tookNoTime = *unusedSeconds >= availableSeconds;
            if (remainingRepeats_ < 0 && tookNoTime) return {};  // Another turn in this frame would never end.
            availableSeconds = *unusedSeconds;
        }
        return availableSeconds;
    }
    void onStopped(ActionTarget& target) override {
        if (currentRun_) currentRun_->onStopped(target);
    }
    bool isEndless() const override { return remainingRepeats_ < 0 || (currentRun_ && currentRun_->isEndless()); }

private:
    int remainingRepeats_;
    Action action_;
    std::unique_ptr<ActionRun> currentRun_;
};

// Progress above 1 goes past `to`, which the overshooting easings rely on.
float interpolate(float from, float to, float progress) {
    return from + (to - from) * progress;
}

}  // namespace

// The reference alone cannot show that the node is gone. The weak token does so without keeping
// anything alive.
ActionTarget::ActionTarget(Node& targetNode) : node(targetNode), nodeLife(targetNode.lifetime().weakToken()) {}

// Maps time to progress. Each curve begins at 0 and ends at 1, but `Back` and `Elastic` exceed 1
// on the way.
float easedProgress(Easing easing, float t) {
    switch (easing) {
        case Easing::Linear:
            return t;
        case Easing::In:
            return t * t;
        case Easing::Out:
            return 1 - (1 - t) * (1 - t);
        case Easing::InOut:
            // The two halves meet at t = 0.5, where both give 0.5.
            return t < 0.5f ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t);
        case Easing::Back: {
            // At t = 0, u is -1 and the terms add up to 1 - 2.7 + 1.7 = 0. At t = 0.5 the result
            // is already 1.0875, from where it settles back to 1.
            const float u = t - 1;
            return 1 + 2.7f * u * u * u + 1.7f * u * u;
        }
        case Easing::Bounce: {
            // Four parabolas that meet at 1. After the first arrival at t = 1 / 2.75, the value
            // dips to 0.75, then 0.9375, then 0.984375, so each bounce is a quarter as deep as the
            // one before.
            const float k = 7.5625f;
            if (t < 1 / 2.75f) return k * t * t;
            if (t < 2 / 2.75f) return k * (t - 1.5f / 2.75f) * (t - 1.5f / 2.75f) + 0.75f;
            if (t < 2.5f / 2.75f) return k * (t - 2.25f / 2.75f) * (t - 2.25f / 2.75f) + 0.9375f;
            return k * (t - 2.625f / 2.75f) * (t - 2.625f / 2.75f) + 0.984375f;
        }
        case Easing::Elastic:
            // Both ends are pinned because the fading swing has not quite died out: at t = 1 the
            // formula would give about 1.0005.
            return t == 0 || t == 1 ? t : std::pow(2.f, -10 * t) * std::sin((t * 10 - 0.75f) * 2 * float(M_PI) / 3) + 1;
    }
    // Reached only with a value outside the enum.
    return t;
}

Action moveTo(double seconds, Point targetPosition, Easing easing) {
    return makeTween(seconds, easing, [=](Node& node) -> TweenRun::ProgressSetter {
        // The position is computed from the start each time, so whatever else moves the node
        // meanwhile is overwritten.
        return [=, startPosition = node.position()](Node& n, float progress) {
            n.setPosition(startPosition + (targetPosition - startPosition) * progress);
        };
    });
}

// Adds to the current position in each frame, so that two such actions can run on one node together.
Action moveBy(double seconds, Point offset, Easing easing) {
    return makeTween(seconds, easing, [=](Node&) -> TweenRun::ProgressSetter {
        // Remembers how much has been applied. Progress 0.25 followed by 0.6 adds 0.35 of the
        // offset, and the steps sum up to the whole offset at progress 1.
        return [=, previousProgress = 0.f](Node& n, float progress) mutable {
            n.setPosition(n.position() + offset * (progress - previousProgress));
            previousProgress = progress;
        };
    });
}

Action scaleTo(double seconds, float scale, Easing easing) {
    return scaleTo(seconds, scale, scale, easing);
}

Action scaleTo(double seconds, float scaleX, float scaleY, Easing easing) {
    return makeTween(seconds, easing, [=](Node& node) -> TweenRun::ProgressSetter {
        return [=, fromX = node.scaleX(), fromY = node.scaleY()](Node& n, float progress) {
            n.setScale(interpolate(fromX, scaleX, progress), interpolate(fromY, scaleY, progress));
        };
    });
}

// The angles are mixed as plain numbers, without looking for the shorter way: from 350 to 10 the
// node turns back by 340 degrees.
Action rotateTo(double seconds, float clockwiseDegrees, Easing easing) {
    return makeTween(seconds, easing, [=](Node& node) -> TweenRun::ProgressSetter {
        return [=, startDegrees = node.rotationDegrees()](Node& n, float progress) {
            n.setRotation(interpolate(startDegrees, clockwiseDegrees, progress));
        };
    });
}

Action fadeTo(double seconds, float targetOpacity255, Easing easing) {
    return makeTween(seconds, easing, [=](Node& node) -> TweenRun::ProgressSetter {
        return [=, startOpacity = node.opacity255()](Node& n, float progress) {
            n.setOpacity(interpolate(startOpacity, targetOpacity255, progress));
        };
    });
}

Action tintTo(double seconds, Color targetColor, Easing easing) {
    return makeTween(seconds, easing, [=](Node& node) -> TweenRun::ProgressSetter {
        return [=, startColor = node.tint()](Node& n, float progress) {
            const auto mixChannel = [&](std::uint8_t a, std::uint8_t b) {
                return std::uint8_t(std::lround(interpolate(a, b, progress)));
            };
            n.setTint({mixChannel(startColor.r, targetColor.r), mixChannel(startColor.g, targetColor.g),
                       mixChannel(startColor.b, targetColor.b), mixChannel(startColor.a, targetColor.a)});
        };
    });
}

Action tween(double seconds, std::function<void(Node&, float)> onProgress, Easing easing) {
    // Each run gets its own copy of `onProgress`, so state that it captured by value starts
    // afresh.
    return makeTween(seconds, easing, [=](Node&) -> TweenRun::ProgressSetter { return onProgress; });
}

Action wait(double seconds) {
    // A tween that changes nothing, so a wait returns its unused seconds like any other step.
    return makeTween(seconds, Easing::Linear, [](Node&) -> TweenRun::ProgressSetter { return [](Node&, float) {}; });
}

Action call(std::function<void()> function) {
    return runOnce([function = std::move(function)](Node&) { function(); });
}
Action show() {
    return runOnce([](Node& node) { node.setVisible(true); });
}
Action hide() {
    return runOnce([](Node& node) { node.setVisible(false); });
}
Action destroySelf() {
    return runOnce([](Node& node) { node.destroy(); });
}

Action repeat(int runCount, Action action) {
    // Negative counts become 0, because -1 would mean `endless` to the run.
    return Action([=] { return std::make_unique<RepeatRun>(std::max(0, runCount), action); });
}
Action repeatForever(Action action) {
    return Action([=] { return std::make_unique<RepeatRun>(RepeatRun::endless, action); });
}
Action allInSequence(std::vector<Action> actions) {
    // The start function owns the list, and each start builds new child runs from it.
    return Action([actions = std::move(actions)] { return std::make_unique<SequenceRun>(actions); });
}
Action allTogether(std::vector<Action> actions) {
    return Action([actions = std::move(actions)] { return std::make_unique<ParallelRun>(actions); });
}
