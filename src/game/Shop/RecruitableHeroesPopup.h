#pragma once
#include "ui/Popup.h"
#include "ui/RowList.h"

// Lists the heroes that can be recruited, with a page for each way of recruiting.
class RecruitableHeroesPopup : public Popup {
public:
    RecruitableHeroesPopup();

private:
    void showPage(int pageIndex);

    RowList<Item> heroes_;
    int pageIndex_ = 0;
};
