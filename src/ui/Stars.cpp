#include "ui/Stars.h"

#include "engine/Picture.h"

void Stars::set(int count, int outOf) {
    removeChildren();
    const int places = std::max(count, outOf);
    setSize({each_ * float(places), each_});
    for (int i = 0; i < places; ++i) {
        const char* picture = i >= count ? "star/empty" : count >= 6 ? "star/red" : "star";
        make<Picture>(picture, Size{each_, each_}).setPosition({each_ * (float(i) + 0.5f), each_ / 2});
    }
}
