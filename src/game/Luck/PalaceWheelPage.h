#pragma once
#include "engine/List.h"
#include "ui/ActivityCountdown.h"
#include "ui/DrawSender.h"
#include "ui/Page.h"

// An arrow turns around ten prizes and stops at the drawn one.
class PalaceWheelPage : public Page {
public:
    explicit PalaceWheelPage(Size size);
    void refetch() override;

private:
    void loadAndShow(const Json& reply);
    void showSlots(const Json& reply);
    void loadAndShowTurnsAndPoints(const Json& record);
    void showPointBalance();
    DrawPrice price(int turnCount) const;
    void confirmTurns(int turnCount);
    void turnArrowThenShowRewards(int slotNumber, List<ItemStack> rewards);
    void pointArrow(double turns);
    Point pointOnWheel(double turns, float radiusShare);

    ActivityCountdown endCountdown_;
    WeakRef<Node> arrow_;
    DrawSender draws_;
    bool isLoaded_ = false, isGoldWheel_ = false;
    int costGoldPerTurn_ = 0, remainingNonFreeTurns_ = 0, remainingFreeTurns_ = 0;
    int arrowSlotNumber_ = 1;
    // The arrow stands this far from the middle of the slot, in turns.
    double arrowTurnsFromSlotCenter_ = 0;
};
