#pragma once
#include <functional>

class Node;

// A finger takes a figure along. Over a third of the area it turns to the next one (1, to the left) or the one before
// (-1), which comes in from the other side: heroes, pets, pages of a letter. Where it only touches, that is a tap.
struct SwipeOptions {
    std::function<bool(int way)> onSwipe;  // shows that one; false: there is none, and the figure comes back
    std::function<void()> onTap = {};
    float tapAreaSize = 0;      // taps count in a square of this size in the middle; 0: everywhere
    Node* movedNode = nullptr;  // else nothing moves
};
void addSwipeArea(Node& area, SwipeOptions options);
