#pragma once
#include "engine/Geometry.h"

// One finger on the screen, or the mouse. There is only one at a time.
struct Touch {
    enum class Phase { Began, Moved, Ended, Cancelled };
    Phase phase = Phase::Began;
    ScreenPoint position, previousPosition, startPosition;
    double startedAt = 0;  // real time when it began

    Point movement() const { return position - previousPosition; }
    Point totalMovement() const { return position - startPosition; }
};

enum class Key {
    Back,
    Enter,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    PageUp,
    PageDown,
    Home,
    End,
    Paste,
    SelectAll,
    Tab
};
