#pragma once
#include <functional>

class Node;

// A finger takes a figure along. Over a third of the area it turns to the next one (1, to the left) or the one before
// (-1), which comes in from the other side: heroes, pets, pages of a letter. Where it only touches, that is a tap.
struct Sweep {
    std::function<bool(int way)> turn;  // shows that one; false: there is none, and the figure comes back
    std::function<void()> tap = {};
    float target = 0;        // taps count in a square of this size in the middle; 0: everywhere
    Node* figure = nullptr;  // else nothing moves
};
void onSweep(Node& area, Sweep how);
