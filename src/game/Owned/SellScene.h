#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Player/Sale.h"
#include "ui/RowList.h"

// Lies above a screen of owned items and lets the player sell several of them at once.
class SellScene : public BaseScene {
public:
    explicit SellScene(List<SalePageOptions> sales, int pageIndex = 0);
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

private:
    const SalePageOptions& currentSale() const { return sales_[std::size_t(pageIndex_)]; }
    void resetToPage(int pageIndex);
    void toggleItem(const SaleOrFoodItem& item);
    void openChoiceByStars();
    List<SaleOrFoodItem> chosenItems() const;
    void refresh();
    void sellChosenItems();

    List<SalePageOptions> sales_;
    int pageIndex_;
    RowList<SaleOrFoodItem> list_;
    // The IDs are in the order in which the player chose the items.
    List<InstanceId> chosenInstanceOrItemIds_;
};
