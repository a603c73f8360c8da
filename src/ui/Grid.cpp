#include "ui/Grid.h"

int lineUp(Node& group, const Grid& grid) {
    int place = 0;
    for (const auto& child : group.children()) {
        if (!child->visible()) continue;
        const float x = (float(place % grid.columns) + 0.5f) * grid.cell.width;
        const float y = (float(place / grid.columns) + 0.5f) * grid.cell.height;
        child->place({.at = Point{x, group.size().height - y}, .anchor = Point{0.5f, 0.5f}});
        ++place;
    }
    return place;
}
