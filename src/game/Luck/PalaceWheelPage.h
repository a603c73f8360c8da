#pragma once
#include "engine/List.h"
#include "ui/ActivityPeriod.h"
#include "ui/DrawController.h"
#include "ui/Page.h"

// A treasure hunt at the palace: an arrow runs around ten prizes and comes to rest before one of them.
class PalaceWheelPage : public Page {
public:
    explicit PalaceWheelPage(Size size);
    void refetch() override;

private:
    void load(const Json& reply);
    void showSlots(const Json& reply);
    void showTries(const Json& state);  // of the page, or of a turn
    void showPointBalance();
    DrawPrice price(int turnCount) const;
    void confirmTurn(int turnCount);
    void runArrowTo(int slot, List<ItemStack> prizes);
    void pointArrow(double turns);  // the arrow
    Point pointOnWheel(double turns, float radiusShare);

    ActivityPeriod period_;
    WeakRef<Node> arrow_;
    DrawController draws_;
    bool isLoaded_ = false, nextTurnCostsGold_ = false;
    int turnCostGold_ = 0, remainingTurns_ = 0, remainingFreeTurns_ = 0;
    int arrowSlot_ = 1;       // before which the arrow stands,
    double arrowOffset_ = 0;  // not quite in its middle
};
