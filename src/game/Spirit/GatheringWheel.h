#pragma once
#include <functional>

#include "engine/Control.h"
#include "engine/List.h"

// Shows the ways of gathering spirits in a circle. The one in front brings the next spirit.
class GatheringWheel : public Widget {
public:
    // `onWayPassesFront` is called for each way that reaches the front.
    GatheringWheel(Size size, std::function<void(int way)> onWayPassesFront);
    void setWay(int way);
    // The input is blocked until the wheel has stopped.
    void turnTo(int way, InputBlock inputBlock);
    Node& frontOrb() const;

private:
    void showRotation(float rotation);

    std::function<void(int)> onWayPassesFront_;
    List<WeakRef<Node>> orbs_;
    // This is the number of the way in front, with a fraction while the wheel turns.
    float rotation_ = 0;
    int frontWay_ = 0;
};
