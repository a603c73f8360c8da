#pragma once
#include "engine/Geometry.h"

// One finger on the screen, or the mouse. There is only one at a time.
struct Touch {
    enum class Phase { Began, Moved, Ended, Cancelled };
    Phase phase = Phase::Began;
    ScreenPoint at, previous, start;
    double since = 0;  // real time when it began

    Point moved() const { return at - previous; }
    Point movedInAll() const { return at - start; }
};

enum class Key { Back, Enter, Erase, Delete, Left, Right, Up, Down, PageUp, PageDown, Home, End, Paste, MarkAll, Tab };
