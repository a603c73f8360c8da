#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Player/Sale.h"
#include "ui/RowList.h"

// Over a screen of owned things: what of them can be sold, several at once.
class SellScene : public BaseScene {
public:
    explicit SellScene(List<SaleOptions> sales, int pageIndex = 0);
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

private:
    const SaleOptions& currentSale() const { return sales_[std::size_t(pageIndex_)]; }
    void showPage(int pageIndex);
    void toggleItem(const SellableItem& item);  // or leave it again
    void openStarFilter();
    List<SellableItem> chosenItems() const;
    void refresh();
    void confirmSale();

    List<SaleOptions> sales_;
    int pageIndex_;
    RowList<SellableItem> list_;
    List<InstanceId> chosenIds_;  // by object, in the order in which they were picked
};
