#pragma once
#include "data/Item.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Where a fragment or a soul is found: how many of them make a whole, and the stages that have it. Those that the
// player has reached are only a tap away.
class WhereToGet : public Popup {
public:
    struct Options {
        Item part;
    };
    explicit WhereToGet(Options options);

private:
    RowList<int> stages_;
};
