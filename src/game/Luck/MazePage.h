#pragma once
#include <array>

#include "ui/ActivityCountdown.h"
#include "ui/DrawSender.h"
#include "ui/Page.h"

// Eight treasures are hidden underground. Each dig finds one that the server chooses, until all are found. For gold,
// new treasures are hidden.
class MazePage : public Page {
public:
    explicit MazePage(Size size);
    void refetch() override;

private:
    static constexpr int slotCount = 8;
    enum DigCount { One = 1, All };

    void loadAndShow(const Json& reply);
    void loadAndShowDigOptions(const Json& reply);
    void loadTreasuresAsUndug(const Json& treasures);
    void showState();
    void refreshDigOptions();
    void refreshTreasureSlot(int slotIndex);
    // Changes the shown treasures to the new ones.
    void flipToNewTreasures();
    void scheduleRefetchAtFreeDig(const Json& millisecondsUntilFreeDig);
    bool handleNewDay(const Json& reply);
    void confirmRefill();
    void confirmDigging(DigCount digCount);
    // Returns why the player cannot dig, or "". The server may still refuse.
    std::string obstacleText(DigCount digCount) const;
    DrawPrice price(DigCount digCount) const;

    ActivityCountdown endCountdown_;
    DrawSender draws_;
    std::array<ItemStack, slotCount> treasures_;
    std::array<bool, slotCount> isDug_{};
    int oneDigCostGold_ = 0, allDigsCostGold_ = 0, refillCostGold_ = 0;
    int availableFreeDigs_ = 0, remainingGoldDigs_ = 0;
    // The server names a pool of further treasures.
    Json possibleTreasuresPoolId_;
    TaskHandle freeDigTimer_;
    // This exists while a dig is shown.
    std::shared_ptr<void> walletPause_;
    bool isLoaded_ = false;
};
