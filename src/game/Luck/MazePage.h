#pragma once
#include <array>

#include "ui/ActivityPeriod.h"
#include "ui/DrawController.h"
#include "ui/Page.h"

// Eight treasures lie hidden below the ground. Each dig finds one of them, of the servers' choosing, until all are dug
// up; for gold they are hidden anew.
class MazePage : public Page {
public:
    explicit MazePage(Size size);
    void refetch() override;

private:
    static constexpr int slotCount = 8;
    enum DigCount { One = 1, All };

    void load(const Json& reply);
    void loadDigState(const Json& reply);
    void hideTreasures(const Json& treasures);
    void showState();
    void scheduleFreeDig(const Json& milliseconds);
    bool isFromNewDay(const Json& reply);
    void confirmRefill();
    void dig(DigCount digCount);
    std::string obstacleText(DigCount digCount) const;  // "": he may, if the servers think so
    DrawPrice price(DigCount digCount) const;

    ActivityPeriod period_;
    DrawController draws_;
    std::array<ItemStack, slotCount> treasures_;
    std::array<bool, slotCount> isDug_{};
    int costOfOne_ = 0, costOfAll_ = 0, costOfRefill_ = 0;
    int freeDigs_ = 0, remainingGoldDigs_ = 0;
    Json possibleTreasures_;  // what more there may be
    TaskHandle freeDigTimer_;
    bool isLoaded_ = false;
};
