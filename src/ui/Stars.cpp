/*
 * Replaces all star pictures whenever the count is set, and sizes the node to the row.
 */
#include "ui/Stars.h"

#include <algorithm>

#include "engine/Picture.h"

void Stars::setCount(int wantedCount, int slotCount) {
    // Limits wrong numbers from a server.
    constexpr int maxCount = 10;
    destroyChildren();
    // There are at least as many slots as filled stars: count 3 with 5 slots shows two empty ones.
    const int count = std::min(wantedCount, maxCount), shownSlots = std::clamp(slotCount, std::max(count, 0), maxCount);
    setSize({starSize_ * float(shownSlots), starSize_});
    for (int i = 0; i < shownSlots; ++i) {
        const char* picture = i >= count ? "star/empty" : count >= 6 ? "star/red" : "star";
        makeChild<Picture>(picture, Size{starSize_, starSize_})
            .setPosition({starSize_ * (float(i) + 0.5f), starSize_ / 2});
    }
}
