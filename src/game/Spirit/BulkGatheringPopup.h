#pragma once
#include "ui/Popup.h"

// The player gathers fifty spirits at once. Only the best are kept; the others become experience, for which the player
// can get pills that are fed to spirits.
class BulkGatheringPopup : public Popup {
public:
    struct Options {
        // This is also called after the popup has been closed, so the caller has to guard it with its own scope.
        std::function<void()> onChanged;
    };
    explicit BulkGatheringPopup(Options options);

private:
    void chooseKeptQuality(int optionNumber);
    void gatherFifty();
    void openExperienceExchange();
    void exchangeForFoodPills(int pillCount);
    void refetch() override;
    void refresh();

    const std::function<void()> onChanged_;
    // Options count from 1; 0 means that none has been chosen.
    int keptQualityOptionNumber_ = 0;
};
