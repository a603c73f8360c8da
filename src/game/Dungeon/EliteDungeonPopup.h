#pragma once
#include "ui/Popup.h"

// An elite dungeon: who waits in it, what it brings, and the way in.
class EliteDungeonPopup : public Popup {
public:
    struct Options {
        int dungeonId;
    };
    explicit EliteDungeonPopup(const Options& options);
};
