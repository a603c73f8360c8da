#pragma once
#include <functional>

#include "engine/Control.h"
#include "engine/List.h"

// The ways to gather spirits, in a circle: the next spirit comes from the one in front.
class SpiritWheel : public Widget {
public:
    SpiritWheel(Size size, std::function<void(int way)> passes);  // comes with each that gets to the front
    void set(int way);
    void turnTo(int way, Hold held);  // which is let go when it has arrived
    Node& front() const;

private:
    void show(float turned);

    std::function<void(int)> passes_;
    List<Ref<Node>> orbs_;
    float turned_ = 0;  // which is in front; between two of them while it turns
    int front_ = 0;
};
