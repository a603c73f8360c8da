#pragma once
#include "engine/List.h"
#include "ui/ActivityPeriod.h"
#include "ui/DrawController.h"
#include "ui/DrawResultPopup.h"
#include "ui/Page.h"

// A line is cast once or ten times, and something always bites. Of the best catches there are only so many for all
// players.
class FishingPage : public Page {
public:
    explicit FishingPage(Size size);
    void refetch() override;

private:
    struct BestCatch : ItemStack {
        int remainingCount = 0;
        bool isTop = false;
    };

    void loadBestCatches(const Json& records);
    void showBestCatches();
    DrawPrice price(int castCount) const;
    void cast(int castCount);
    void showCatch(const Json& reply, int castCount);

    ActivityPeriod period_;
    DrawController draws_;
    List<BestCatch> bestCatches_;
    int castCostGold_ = 0;  // of a cast; 0: not known yet
    WeakRef<DrawResultPopup> catchPopup_;
};
