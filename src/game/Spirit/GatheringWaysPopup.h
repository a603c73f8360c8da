#pragma once
#include "ui/Popup.h"
#include "ui/RowList.h"

// Explains the ways of gathering spirits and lists the spirits that each of them can bring.
class GatheringWaysPopup : public Popup {
public:
    GatheringWaysPopup();

private:
    void showWay(int wayNumber);

    int shownWayNumber_ = 1;
    RowList<Item> spiritsOfShownWay_;
};
