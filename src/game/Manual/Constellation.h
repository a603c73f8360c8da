#pragma once

#include "engine/List.h"
#include "engine/Picture.h"
#include "engine/Scope.h"

// A floor of a manual as stars in the sky: each stands for a point and says what that gives. Those that are studied
// shine, and so does the way between them.
class Constellation : public Widget {
public:
    explicit Constellation(Size size) : Widget(size) {}

    void show(int manual, int floor, int level);
    void light(int number, Handler done);  // a spark goes along to the next star, which begins to shine

private:
    struct Star {
        int number;
        List<Point> way;  // that leads here from the one before, with its bends; this star is its end
        Ref<Picture> look;
    };

    List<Star> stars_;
    Ref<Sketch> way_;
};
