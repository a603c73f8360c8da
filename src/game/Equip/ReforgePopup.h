#pragma once
#include "engine/List.h"
#include "game/Equip/Equipment.h"
#include "ui/CostView.h"
#include "ui/Popup.h"

// Reforging draws a change for each property of a piece that can be reforged. It stays pending until the player keeps
// it, or tries again.
class ReforgePopup : public Popup {
public:
    struct Options {
        OwnedItem piece;
    };
    explicit ReforgePopup(Options options);

private:
    void fetchProperties();
    void setLoaded(bool isLoaded);
    std::string pendingGainText() const;
    void reforge(int count);
    void keepPending();
    void loadReply(const Json& reply, bool isPending);
    void refresh();
    List<ItemCost> costs(int count) const;

    OwnedItem piece_;
    List<ReforgedProperty> properties_;
    int priceOption_ = 1;  // of the table: what it costs
    long long stoneCount_ = 0;
    bool hasPending_ = false;
};
