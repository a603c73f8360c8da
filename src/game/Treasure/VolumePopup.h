#pragma once
#include "data/BagItem.h"
#include "ui/Popup.h"

// A volume: how many the player has, or the way to those who have it.
class VolumePopup : public Popup {
public:
    struct Options {
        BagItem volume;
    };
    explicit VolumePopup(const Options& options);
};
