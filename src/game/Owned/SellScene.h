#pragma once
#include "game/Core/BaseScene.h"
#include "game/Player/Sale.h"
#include "ui/RowList.h"

// Over a screen of owned things: what of them can be sold, several at once.
class SellScene : public BaseScene {
public:
    explicit SellScene(std::vector<Sale> sales, int page = 0);
    std::unique_ptr<BaseScene> again() const override;

private:
    const Sale& sale() const { return sales_[std::size_t(page_)]; }
    void turnTo(int page);
    void choose(const Ware& ware);  // or leave it again
    void chooseByStars();
    std::vector<Ware> chosen() const;
    void refresh();
    void sell();

    std::vector<Sale> sales_;
    int page_;
    RowList<Ware> list_;
    std::vector<ObjectId> chosen_;  // by object, in the order in which they were picked
};
