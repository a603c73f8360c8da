#pragma once
#include "engine/List.h"
#include "game/Equip/Equipment.h"
#include "ui/CostView.h"
#include "ui/Popup.h"

// Reforging draws a change for each property of a piece that can be reforged. It stays pending until the player keeps
// it, or tries again.
class ReforgeBox : public Popup {
public:
    struct Options {
        Owned piece;
    };
    explicit ReforgeBox(Options options);

private:
    void ask();
    void know(bool known);
    std::string waitingGain() const;
    void reforge(int times);
    void keep();
    void take(const Value& reply, bool pending);
    void refresh();
    List<Cost> costs(int times) const;

    Owned piece_;
    List<Reforged> properties_;
    int way_ = 1;  // of the table: what it costs
    long long stones_ = 0;
    bool pending_ = false;
};
