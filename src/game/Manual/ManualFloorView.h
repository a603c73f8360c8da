#pragma once

#include "engine/List.h"
#include "engine/Picture.h"
#include "engine/Scope.h"

// Shows a floor of a manual as a constellation. Each star stands for a point and shows the properties that it gives.
// Learned stars and the paths between them are lit.
class ManualFloorView : public Widget {
public:
    explicit ManualFloorView(Size size) : Widget(size) {}

    void showFloor(int manualId, int floorNumber, int learnedPointCount);
    // Moves a spark along the path to the star, then lights it.
    void lightStar(int starNumber, Handler then);

private:
    struct Star {
        int pointNumber;
        // The path has bends and ends at this star.
        List<Point> pathFromPrevious;
        WeakRef<Picture> picture;
    };

    List<Star> stars_;
    WeakRef<LinesAndDots> paths_;
};
