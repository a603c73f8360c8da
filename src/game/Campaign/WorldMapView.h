#pragma once
#include <functional>

#include "ui/Screen.h"

// A world of the campaign as a landscape: its fields with their stars, and the road between them, which is worn as far
// as the player has come.
class WorldMapView : public Widget, public Screen {
public:
    struct Options {
        int world = 0;
        std::function<void(int field)> onChapterTap = {};  // a field was touched; without it this is only a view
        bool showsBadges = true;                           // where a chest waits
    };
    explicit WorldMapView(Options options);

    static Point positionOf(int chapter);  // in any of these pictures
    // The next field or, as long as his level closes it, the last one before: there he gains the experience for it.
    static int nextPlayableChapter();

private:
    void drawRoad(const Json& chapters);
    void addChapter(const Json& chapter);
    void coverWithClouds(const Json& chapter);  // with clouds, which part once it is reached

    const Options options_;
};
