#pragma once
#include "ui/Popup.h"
#include "ui/RowList.h"

// Who can be recruited, and in which way.
class RecruitableHeroesPopup : public Popup {
public:
    struct Options {};
    explicit RecruitableHeroesPopup(Options = {});

private:
    void showPage(int pageIndex);

    RowList<Item> list_;
    int pageIndex_ = 0;
};
