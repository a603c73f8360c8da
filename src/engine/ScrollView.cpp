#include "engine/ScrollView.h"

#include <algorithm>

void ScrollView::fitContent(Keep keep) {
    Size all;
    for (const auto& child : content().children()) {
        const Rect box = child->box();
        all = {std::max(all.width, box.x + box.width), std::max(all.height, box.y + box.height)};
    }
    setContentSize(all, keep);
}
