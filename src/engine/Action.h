#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Lifetime.h"

class Node;

// The node that an action runs on. Each step of an action can stop the run or remove the node, so `isStoppedOrGone` has
// to be checked before the next step.
struct ActionTarget {
    explicit ActionTarget(Node& targetNode);
    virtual ~ActionTarget() = default;
    Node& node;
    bool wasStopped = false;
    bool isStoppedOrGone() const { return wasStopped || nodeLife.expired() || isOwnerGone(); }
    // Whether the scope that started the run has ended, so that none of its handlers may be called any more.
    virtual bool isOwnerGone() const { return false; }

private:
    std::weak_ptr<void> nodeLife;
};

// One run of an action.
class ActionRun {
public:
    virtual ~ActionRun() = default;
    // Returns the seconds that were not needed once the action is over, and nothing while it goes on.
    virtual std::optional<double> advanceAndGetSecondsSinceEnd(ActionTarget& target, double availableSeconds) = 0;
    // Called if the run ends early, since it was stopped or its node is gone. Handlers that are still due are called.
    virtual void onStopped(ActionTarget&) {}
    virtual bool isEndless() const { return false; }
};

// A description of what happens to a node over time. Scopes can run it any number of times.
class Action {
public:
    using StartFunction = std::function<std::unique_ptr<ActionRun>()>;
    Action(StartFunction startFunction, std::string exclusiveGroup = {})
        : startFunction_(std::move(startFunction)), exclusiveGroup_(std::move(exclusiveGroup)) {}

    std::unique_ptr<ActionRun> startRun() const { return startFunction_(); }
    // An action that starts on a node stops the one of the same group there. Actions without a group run side by side.
    const std::string& exclusiveGroup() const { return exclusiveGroup_; }

private:
    StartFunction startFunction_;
    std::string exclusiveGroup_;
};

enum class Easing { Linear, In, Out, InOut, Back, Bounce, Elastic };
float easedProgress(Easing easing, float progress);

Action moveTo(double seconds, Point targetPosition, Easing easing = Easing::Linear);
Action moveBy(double seconds, Point offset, Easing easing = Easing::Linear);
Action scaleTo(double seconds, float scale, Easing easing = Easing::Linear);
Action scaleTo(double seconds, float scaleX, float scaleY, Easing easing = Easing::Linear);
Action rotateTo(double seconds, float clockwiseDegrees, Easing easing = Easing::Linear);
Action fadeTo(double seconds, float targetOpacity255, Easing easing = Easing::Linear);
Action tintTo(double seconds, Color targetColor, Easing easing = Easing::Linear);
// Calls `onProgress` in each frame with a progress that goes from 0 to 1.
Action tween(double seconds, std::function<void(Node&, float progress)> onProgress, Easing easing = Easing::Linear);
Action wait(double seconds);
Action call(std::function<void()> function);
Action show();
Action hide();
Action destroySelf();
Action repeat(int runCount, Action action);
Action repeatForever(Action action);

Action allInSequence(std::vector<Action> actions);
Action allTogether(std::vector<Action> actions);
template <class... A>
Action sequence(Action first, A... others) {
    return allInSequence({std::move(first), std::move(others)...});
}
template <class... A>
Action together(Action first, A... others) {
    return allTogether({std::move(first), std::move(others)...});
}
