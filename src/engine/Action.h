#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Life.h"

class Node;

// The node that an action runs on, and whether it still may: any step can end the run or remove the node.
struct Act {
    explicit Act(Node& on);
    virtual ~Act() = default;
    Node& node;
    bool stopped = false;
    bool over() const { return stopped || life.expired() || silenced(); }
    virtual bool silenced() const { return false; }  // whoever asked for it is gone and hears nothing more

private:
    std::weak_ptr<void> life;
};

// One run of an action. `advance` takes the time it is given and returns what is left of it once the action is over, or
// less than 0 while it goes on.
class Motion {
public:
    virtual ~Motion() = default;
    virtual double advance(Act& act, double seconds) = 0;
    // The run ends early, perhaps after its node: what it still has to tell comes now. False: it has no end to report.
    virtual bool cut(Act&) { return true; }
};

// What can be done to a node over time: a description, to be run by a scope as often as one likes.
class Action {
public:
    using Start = std::function<std::unique_ptr<Motion>()>;
    Action(Start start, std::string channel = {}) : start_(std::move(start)), channel_(std::move(channel)) {}

    std::unique_ptr<Motion> start() const { return start_(); }
    // Of the actions that share a channel, a node runs only the newest.
    const std::string& channel() const { return channel_; }

private:
    Start start_;
    std::string channel_;
};

enum class Ease { Linear, In, Out, InOut, Back, Bounce, Elastic };
float eased(Ease ease, float share);

Action moveTo(double seconds, Point to, Ease ease = Ease::Linear);
Action moveBy(double seconds, Point by, Ease ease = Ease::Linear);
Action scaleTo(double seconds, float scale, Ease ease = Ease::Linear);
Action scaleTo(double seconds, float x, float y, Ease ease = Ease::Linear);
Action rotateTo(double seconds, float clockwise, Ease ease = Ease::Linear);
Action fadeTo(double seconds, float opacity, Ease ease = Ease::Linear);  // 0 to 255
Action tintTo(double seconds, Color color, Ease ease = Ease::Linear);
// Anything else that goes from 0 to 1.
Action tween(double seconds, std::function<void(Node&, float share)> set, Ease ease = Ease::Linear);
Action wait(double seconds);
Action call(std::function<void()> what);
Action show();
Action hide();
Action removeSelf();
Action repeat(int times, Action what);
Action forever(Action what);

Action inSequence(std::vector<Action> actions);
Action atOnce(std::vector<Action> actions);
template <class... A>
Action sequence(Action first, A... others) {
    return inSequence({std::move(first), std::move(others)...});
}
template <class... A>
Action together(Action first, A... others) {
    return atOnce({std::move(first), std::move(others)...});
}
