#pragma once
#include "data/BagItem.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Where a fragment or a soul is found: how many of them make a whole, and the stages that have it. Those that the
// player has reached are only a tap away.
class FragmentSourcesPopup : public Popup {
public:
    struct Options {
        BagItem fragment;
    };
    explicit FragmentSourcesPopup(Options options);

private:
    RowList<int> stageList_;
};
