#pragma once
#include "ui/Popup.h"
#include "ui/RowList.h"

// The ways to gather spirits: how each works, and all that can come of it.
class SpiritGuide : public Popup {
public:
    struct Options {};
    explicit SpiritGuide(Options options = {});

private:
    void turnTo(int way);

    int way_ = 1;
    RowList<Thing> spirits_;
};
