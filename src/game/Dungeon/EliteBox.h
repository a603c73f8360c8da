#pragma once
#include "ui/Popup.h"

// An elite dungeon: who waits in it, what it brings, and the way in.
class EliteBox : public Popup {
public:
    struct Options {
        int dungeon;
    };
    explicit EliteBox(const Options& options);
};
