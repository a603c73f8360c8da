#pragma once
#include "engine/List.h"
#include "game/Equip/Equipment.h"
#include "ui/CostView.h"
#include "ui/Popup.h"

// Reforges a piece of equipment: each try draws a change for each property that can be reforged. The changes stay
// pending until the player keeps them or tries again.
class ReforgePopup : public Popup {
public:
    struct Options {
        OwnedItem piece;
    };
    explicit ReforgePopup(Options options);

private:
    void fetchProperties();
    void setControlsEnabled(bool areEnabled);
    std::string warningIfOnlyGainsPending() const;
    void confirmReforging(int tryCount);
    void keepPendingChanges();
    enum class ChangeState { Kept, Pending };
    void loadAndShow(const Json& reply, ChangeState state);
    void refresh();
    List<ItemCost> costs(int tryCount) const;

    OwnedItem piece_;
    List<ReforgeableProperty> properties_;
    // The chosen row of the table of prices, from 1 to 3.
    int priceTierNumber_ = 1;
    long long stoneCount_ = 0;
    bool hasPendingChanges_ = false;
};
