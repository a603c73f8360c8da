#pragma once
#include "data/BagItem.h"
#include "ui/Popup.h"

// Shows how many copies of a volume the player has, or leads to those who have one.
class VolumePopup : public Popup {
public:
    explicit VolumePopup(const BagItem& volume);
};
