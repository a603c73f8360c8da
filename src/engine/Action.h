#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Lifetime.h"

class Node;

// The node that an action runs on, and whether it still may: any step can end the run or remove the node.
struct ActionTarget {
    explicit ActionTarget(Node& targetNode);
    virtual ~ActionTarget() = default;
    Node& node;
    bool wasStopped = false;
    bool isStoppedOrGone() const { return wasStopped || nodeLife.expired() || isOwnerGone(); }
    virtual bool isOwnerGone() const { return false; }  // whoever asked for it is gone and hears nothing more

private:
    std::weak_ptr<void> nodeLife;
};

// One run of an action. `advance` takes the time it is given and returns what is left of it once the action is over, or
// less than 0 while it goes on.
class ActionRun {
public:
    virtual ~ActionRun() = default;
    virtual double advance(ActionTarget& target, double availableSeconds) = 0;
    // The run ends early, perhaps after its node: what it still has to tell comes now. False: it has no end to report.
    virtual bool finishEarly(ActionTarget&) { return true; }
};

// What can be done to a node over time: a description, to be run by a scope as often as one likes.
class Action {
public:
    using StartFunction = std::function<std::unique_ptr<ActionRun>()>;
    Action(StartFunction startFunction, std::string exclusiveGroup = {})
        : startFunction_(std::move(startFunction)), exclusiveGroup_(std::move(exclusiveGroup)) {}

    std::unique_ptr<ActionRun> startRun() const { return startFunction_(); }
    // Of the actions that share a channel, a node runs only the newest.
    const std::string& exclusiveGroup() const { return exclusiveGroup_; }

private:
    StartFunction startFunction_;
    std::string exclusiveGroup_;
};

enum class Easing { Linear, In, Out, InOut, Back, Bounce, Elastic };
float applyEasing(Easing easing, float progress);

Action moveTo(double seconds, Point targetPosition, Easing easing = Easing::Linear);
Action moveBy(double seconds, Point offset, Easing easing = Easing::Linear);
Action scaleTo(double seconds, float scale, Easing easing = Easing::Linear);
Action scaleTo(double seconds, float scaleX, float scaleY, Easing easing = Easing::Linear);
Action rotateTo(double seconds, float clockwiseDegrees, Easing easing = Easing::Linear);
Action fadeTo(double seconds, float targetOpacity, Easing easing = Easing::Linear);  // 0 to 255
Action tintTo(double seconds, Color targetColor, Easing easing = Easing::Linear);
// Anything else that goes from 0 to 1.
Action tween(double seconds, std::function<void(Node&, float share)> onProgress, Easing easing = Easing::Linear);
Action wait(double seconds);
Action call(std::function<void()> function);
Action show();
Action hide();
Action destroySelf();
Action repeat(int repeatCount, Action action);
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
