#pragma once
#include "engine/Node.h"

// Puts those children of a node that are visible side by side, from the upper left corner or, growing upwards, from the
// lower left one. Hidden ones take no room.
struct Grid {
    int columns = 6;
    Size cell;
    bool upwards = false;
};
void lineUp(Node& group, const Grid& grid);
