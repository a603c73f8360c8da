/*
 * Puts visible children into equal cells; hidden ones leave no gap.
 */
#include "ui/Grid.h"

int arrangeAndCountVisibleChildren(Node& parent, const GridOptions& grid) {
    int index = 0;
    for (const auto& child : parent.children()) {
        if (!child->isVisible()) continue;
        // With 6 columns, index 7 lands in the second column of the second row.
        const float x = (float(index % grid.columnCount) + 0.5f) * grid.cellSize.width;
        const float y = (float(index / grid.columnCount) + 0.5f) * grid.cellSize.height;
        child->place({.offset = Point{x, parent.size().height - y}, .anchor = Point{0.5f, 0.5f}});
        ++index;
    }
    return index;
}
