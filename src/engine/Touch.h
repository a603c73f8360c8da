#pragma once
#include "engine/Geometry.h"

// A touch by a finger or the mouse. There is only one at a time.
struct Touch {
    enum class Phase { Began, Moved, Ended, Cancelled };
    ScenePoint position, previousPosition, startPosition;
    double startedAtRealSeconds = 0;  // See `Clock::realSecondsSinceStart`.

    Point movement() const { return position - previousPosition; }
    Point totalMovement() const { return position - startPosition; }
};
