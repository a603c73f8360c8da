#pragma once
#include "engine/List.h"
#include "ui/ActivityCountdown.h"
#include "ui/DrawResultPopup.h"
#include "ui/DrawSender.h"
#include "ui/Page.h"

// The player casts a fishing rod once or ten times and always catches something. All players share a limited number of
// the best prizes.
class FishingPage : public Page {
public:
    explicit FishingPage(Size size);
    void refetch() override;

private:
    struct BestPrize : ItemStack {
        int remainingForAllPlayers = 0;
        bool isFromTopPool = false;
    };

    void loadAndShowBestPrizes(const Json& records);
    void showBestPrizes();
    DrawPrice price(int castCount) const;
    void confirmCasts(int castCount);
    void openCatchPopup(const Json& reply, int castCount);

    ActivityCountdown endCountdown_;
    DrawSender draws_;
    List<BestPrize> bestPrizes_;
    // This is the price of one cast, or 0 until it is known.
    int costGoldPerCast_ = 0;
    WeakRef<DrawResultPopup> catchPopup_;
};
