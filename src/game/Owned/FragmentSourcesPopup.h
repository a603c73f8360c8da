#pragma once
#include "data/BagItem.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Lists the stages in which a fragment or soul can be found. Stages that the player has reached can be opened.
class FragmentSourcesPopup : public Popup {
public:
    explicit FragmentSourcesPopup(const BagItem& fragment);

private:
    RowList<int> stageList_;
};
