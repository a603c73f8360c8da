#pragma once
#include <functional>

#include "engine/Control.h"
#include "engine/List.h"

// The ways to gather spirits, in a circle: the next spirit comes from the one in front.
class GatheringWheel : public Widget {
public:
    GatheringWheel(Size size, std::function<void(int way)> onWayPassesFront);  // comes with each that gets to the front
    void setWay(int way);
    void turnTo(int way, InputBlock inputBlock);  // which is let go when it has arrived
    Node& frontOrb() const;

private:
    void showRotation(float rotation);

    std::function<void(int)> onWayPassesFront_;
    List<WeakRef<Node>> orbs_;
    float rotation_ = 0;  // which is in front; between two of them while it turns
    int frontWay_ = 0;
};
