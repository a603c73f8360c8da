#pragma once
#include "game/Player/Squad.h"
#include "ui/Popup.h"

// Who holds a floor of the tower, and the way to the fight with him.
class FloorBox : public Popup {
public:
    struct Options {
        int floor;
    };
    explicit FloorBox(const Options& options);

private:
    void choose();
    void pick();

    const int floor_;
};
