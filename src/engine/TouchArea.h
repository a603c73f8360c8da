#pragma once
#include <optional>

#include "engine/Geometry.h"

class Node;

// How far a touch at `local` is from a node, in the node's own points: 0 on it, and nothing where the touch is too far
// away to be meant for it. A control that is smaller than a fingertip also takes the touches beside it.
std::optional<float> touchDistance(const Node& node, Point localPoint);
