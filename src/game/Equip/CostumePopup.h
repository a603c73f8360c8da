#pragma once
#include "data/OwnedItem.h"
#include "ui/Popup.h"

// Strengthens a costume level by level for silver and tassels.
class CostumePopup : public Popup {
public:
    struct Options {
        OwnedItem costume;
    };
    explicit CostumePopup(Options options);

private:
    void fetchCostume();
    void refresh(bool hasGrown = false);
    void strengthen();

    OwnedItem costume_;
};
