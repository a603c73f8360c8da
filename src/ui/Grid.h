#pragma once
#include "engine/Node.h"

// Puts those children of a node that are visible side by side, from the upper left corner; hidden ones take no room.
// Returns how many there are.
struct GridOptions {
    int columnCount = 6;
    Size cellSize;
};
int arrangeInGrid(Node& parent, const GridOptions& grid);
