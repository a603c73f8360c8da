#pragma once
#include <optional>

#include "engine/Geometry.h"

class Node;

// Returns the distance between a touch and a node in points, 0 if the touch is on the node, or nothing if it is too far
// away. Only a control that is smaller than a fingertip also gets touches next to it.
std::optional<float> touchDistance(const Node& node, Point localPoint);
