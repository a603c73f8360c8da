/*
 * Decides whether a touch counts for a node, giving small controls an invisible margin.
 */
#include "engine/TouchArea.h"

#include <algorithm>
#include <cmath>

#include "engine/Control.h"

std::optional<float> touchDistance(const Node& node, Point localPoint) {
    constexpr float minTouchSize = 72;  // About 7 millimetres on a phone.
    if (node.hitTest(localPoint)) return 0.f;
    if (!dynamic_cast<const Control*>(&node)) return {};
    const auto distanceOutside = [](float at, float length) { return std::max({0.f, -at, at - length}); };
    // A control 40 points wide gets (72 - 40) / 2 = 16 points on either side, one of 72 or more
    // gets none.
    const auto margin = [](float length) { return std::max(0.f, minTouchSize - length) / 2; };
    const Size size = node.size();
    const float x = distanceOutside(localPoint.x, size.width), y = distanceOutside(localPoint.y, size.height);
    if (x > margin(size.width) || y > margin(size.height)) return {};
    return std::hypot(x, y);
}
