#pragma once
#include <limits>

#include "engine/List.h"
#include "game/Player/Sale.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Lets the player pick several owned items from a list, for example to feed them to another one. Closing the
// popup without confirming the choice discards it, unless `submitsChoiceOnClose` is set.
class ItemPickerPopup : public Popup {
public:
    struct Options {
        std::string title;
        // The `unitSilverOrExperience` of each item is the experience that it gives.
        List<SaleOrFoodItem> items;
        List<InstanceId> chosenIds;
        std::size_t maxCount = 5;
        std::string maxReachedMessage;
        // No items can be added once the chosen ones are worth this much.
        long long sufficientTotalValue = std::numeric_limits<long long>::max();
        std::string sufficientMessage = {};
        bool submitsChoiceOnClose = false;
        // This text precedes the number of chosen items and their experience.
        std::string countPrefix = {};

        // Fills a row of the layout public/pick_row.
        std::function<void(Ui& row, const SaleOrFoodItem& item)> fillRow = fillFeedRow;
        // This function replaces the text with the number of chosen items and their experience.
        std::function<std::string(int count, long long totalValue)> sumTextOverride = {};

        std::function<void(const List<InstanceId>& chosenIds)> onChosen;
    };
    explicit ItemPickerPopup(Options options);

protected:
    void goBack() override;

private:
    void toggleItem(const SaleOrFoodItem& item);
    void submitChoice();
    long long chosenTotalValue() const;
    void refresh();

    const Options options_;
    List<InstanceId> chosenIds_;
    RowList<SaleOrFoodItem> list_;
};
