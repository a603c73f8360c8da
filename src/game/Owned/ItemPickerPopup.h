#pragma once
#include <limits>

#include "engine/List.h"
#include "game/Player/Sale.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Several of one's own things out of a list, in the order in which they are picked: what is fed, smelted or given away.
// However it is closed, the choice stands, unless only a confirmed one counts.
class ItemPickerPopup : public Popup {
public:
    struct Options {
        std::string title;
        List<SellableItem> items;    // the price is what one of them counts for
        List<InstanceId> chosenIds;  // by object
        std::size_t maxCount = 5;
        std::string maxReachedMessage;                                      // said to those who want more
        long long sufficientWorth = std::numeric_limits<long long>::max();  // once they come to this, nothing is added
        std::string sufficientMessage = {};                                 // said then
        bool needsConfirmation = false;
        std::string countLabel = {};  // before how many are chosen, and the experience that they give

        // Where they are for something else.
        std::function<void(Ui& row, const SellableItem& thing)> fillRow = showFeedExperience;  // public/pick_row
        std::function<std::string(int count, long long worth)> sumText = {};                   // what they come to

        std::function<void(const List<InstanceId>& chosen)> onChosen;
    };
    explicit ItemPickerPopup(Options options);

protected:
    void goBack() override;

private:
    void toggleItem(const SellableItem& item);
    void submitChoice();
    long long chosenWorth() const;
    void refresh();

    Options options_;
    RowList<SellableItem> list_;
};
