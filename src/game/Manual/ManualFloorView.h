#pragma once

#include "engine/List.h"
#include "engine/Picture.h"
#include "engine/Scope.h"

// A floor of a manual as stars in the sky: each stands for a point and says what that gives. Those that are studied
// shine, and so does the way between them.
class ManualFloorView : public Widget {
public:
    explicit ManualFloorView(Size size) : Widget(size) {}

    void show(int manual, int floor, int level);
    void lightStar(int number, Handler then);  // a spark goes along to the next star, which begins to shine

private:
    struct Star {
        int pointNumber;
        List<Point> pathFromPrevious;  // that leads here from the one before, with its bends; this star is its end
        WeakRef<Picture> picture;
    };

    List<Star> stars_;
    WeakRef<VectorDrawing> paths_;
};
