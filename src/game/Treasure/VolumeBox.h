#pragma once
#include "data/Item.h"
#include "ui/Popup.h"

// A volume: how many the player has, or the way to those who have it.
class VolumeBox : public Popup {
public:
    struct Options {
        Item volume;
    };
    explicit VolumeBox(const Options& options);
};
