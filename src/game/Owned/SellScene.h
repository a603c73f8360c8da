#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Player/Sale.h"
#include "ui/RowList.h"

// Over a screen of owned things: what of them can be sold, several at once.
class SellScene : public BaseScene {
public:
    explicit SellScene(List<Sale> sales, int page = 0);
    std::unique_ptr<BaseScene> again() const override;

private:
    const Sale& sale() const { return sales_[std::size_t(page_)]; }
    void turnTo(int page);
    void choose(const Ware& ware);  // or leave it again
    void chooseByStars();
    List<Ware> chosen() const;
    void refresh();
    void sell();

    List<Sale> sales_;
    int page_;
    RowList<Ware> list_;
    List<ObjectId> chosen_;  // by object, in the order in which they were picked
};
