#pragma once
#include "engine/Node.h"

struct GridOptions {
    int columnCount = 6;
    Size cellSize;
};
// Arranges the visible children of a node in rows, from the upper left corner, and returns their number.
int arrangeAndCountVisibleChildren(Node& parent, const GridOptions& grid);
