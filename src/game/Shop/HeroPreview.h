#pragma once
#include "ui/Popup.h"
#include "ui/RowList.h"

// Who can be recruited, and in which way.
class HeroPreview : public Popup {
public:
    struct Options {};
    explicit HeroPreview(Options = {});

private:
    void showPage(int page);

    RowList<Thing> list_;
    int page_ = 0;
};
