#pragma once
#include <functional>
#include <optional>

class Node;

// Reactions to a finger that moves sideways over an area, for example to show the next hero.
struct SwipeOptions {
    // `indexStep` is 1 for a swipe to the left, which leads to the next neighbour, and -1 for one to the right. If the
    // function returns true, the moved node comes in from the other side, otherwise it slides back.
    std::function<bool(int indexStep)> onSwipeToNeighbour;
    std::function<void()> onTap = {};
    // Only taps in a square of this size in the middle count. Without it, all taps do.
    std::optional<float> tappableCenterSize = {};
    // This node follows the finger. It may be null.
    Node* movedNode = nullptr;
};
void addSwipeArea(Node& area, SwipeOptions options);
