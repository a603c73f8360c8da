#include "ui/Stars.h"

#include <algorithm>

#include "engine/Picture.h"

void Stars::set(int told, int outOf) {
    constexpr int most = 10;  // whatever a server says
    removeChildren();
    const int count = std::min(told, most), places = std::clamp(outOf, std::max(count, 0), most);
    setSize({each_ * float(places), each_});
    for (int i = 0; i < places; ++i) {
        const char* picture = i >= count ? "star/empty" : count >= 6 ? "star/red" : "star";
        make<Picture>(picture, Size{each_, each_}).setPosition({each_ * (float(i) + 0.5f), each_ / 2});
    }
}
