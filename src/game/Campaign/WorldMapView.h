#pragma once
#include <functional>

#include "ui/UiController.h"

// The map of a world of the campaign, with its chapters and their stars. The road between them is drawn as far as the
// player has progressed.
class WorldMapView : public Widget, public UiController {
public:
    struct Options {
        int worldId = 0;
        // Without this callback, the map does not react to touches.
        std::function<void(int chapterId)> onChapterTap = {};
        // Badges mark the chapters with a chest to open.
        bool showsChestBadges = true;
    };
    explicit WorldMapView(Options options);

    // The position applies to any world's map.
    static Point positionOf(int chapterId);
    // If the next chapter requires a higher level, the result is the last chapter that the player can enter. It gives
    // the missing experience.
    static int furthestPlayableChapterId();

private:
    void drawRoad(const Json& chapterIds);
    void addChapter(const Json& row);
    // The clouds disappear when the player reaches the chapter.
    void showOrDispelChapterClouds(const Json& row);

    const Options options_;
};
