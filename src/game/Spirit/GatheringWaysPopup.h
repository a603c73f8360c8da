#pragma once
#include "ui/Popup.h"
#include "ui/RowList.h"

// The ways to gather spirits: how each works, and all that can come of it.
class GatheringWaysPopup : public Popup {
public:
    struct Options {};
    explicit GatheringWaysPopup(Options options = {});

private:
    void showWay(int way);

    int shownWay_ = 1;
    RowList<Item> spirits_;
};
