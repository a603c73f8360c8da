#pragma once
#include "ui/Popup.h"

// Fifty spirits at once. Only the best are kept; the others become experience, which buys pills to feed spirits with.
class BulkGatheringPopup : public Popup {
public:
    struct Options {
        std::function<void()> onChanged;  // also when this popup is gone by then; who needs a screen for it guards it
    };
    explicit BulkGatheringPopup(Options options);

private:
    void chooseKeptQuality(int option);
    void gatherFifty();
    void openPillExchange();
    void exchangeForPills(int pillCount);
    void refetch() override;
    void refresh();

    const std::function<void()> onChanged_;
    int keptQualityOption_ = 0;  // of what is kept, from 1
};
