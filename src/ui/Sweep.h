#pragma once
#include <functional>

class Node;

// A finger that sweeps over the node turns to the next one (1, to the left) or the one before (-1): heroes, pets, pages
// of a letter. Where it only touches, that is a tap.
void onSweep(Node& node, std::function<void(int way)> turn, std::function<void()> tap = {});
