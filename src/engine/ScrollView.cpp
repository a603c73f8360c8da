/*
 * Sizes the content to reach the farthest right and top edges of its child nodes, measured from
 * zero.
 */
#include "engine/ScrollView.h"

#include <algorithm>

void ScrollView::fitContent(ScrollReset scrollReset) {
    Size all;
    for (const auto& child : content().children()) {
        const Rect box = child->unrotatedBoundsInParent();
        all = {std::max(all.width, box.x + box.width), std::max(all.height, box.y + box.height)};
    }
    setContentSize(all, scrollReset);
}
