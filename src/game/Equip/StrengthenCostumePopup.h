#pragma once
#include "data/OwnedItem.h"
#include "ui/Popup.h"

// Strengthens a costume level by level for silver and tassels.
class StrengthenCostumePopup : public Popup {
public:
    explicit StrengthenCostumePopup(OwnedItem costume);

private:
    void fetchTasselCount();
    enum class GrowthDisplay { Preview, Animated };
    void refresh(GrowthDisplay growthDisplay = GrowthDisplay::Preview);
    void strengthen();

    OwnedItem costume_;
};
