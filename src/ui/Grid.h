#pragma once
#include "engine/Node.h"

// Puts those children of a node that are visible side by side, from the upper left corner; hidden ones take no room.
// Returns how many there are.
struct Grid {
    int columns = 6;
    Size cell;
};
int lineUp(Node& group, const Grid& grid);
