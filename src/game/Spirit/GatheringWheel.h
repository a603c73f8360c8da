#pragma once
#include <functional>

#include "engine/Control.h"
#include "engine/List.h"

// Shows the ways of gathering spirits in a circle. The one in front brings the next spirit.
class GatheringWheel : public Widget {
public:
    // `onWayPassesFront` is called for each way that reaches the front.
    GatheringWheel(Size size, std::function<void(int way)> onWayPassesFront);
    void showWayAtOnce(int wayNumber);
    // The input is blocked until the wheel has stopped.
    void turnTo(int wayNumber, InputBlock inputBlock);
    Node& frontOrb() const;

private:
    void showRotation(float fractionalFrontWay);

    std::function<void(int)> onWayPassesFront_;
    List<WeakRef<Node>> orbs_;
    // This is the number of the way in front, with a fraction while the wheel turns.
    float fractionalFrontWay_ = 0;
    int frontWayNumber_ = 0;
};
