#pragma once
#include "game/Equip/Equipment.h"
#include "ui/Popup.h"

// Refining draws a change for each property of a piece that can be refined. It stays pending until the player keeps it,
// or tries again.
class RefineBox : public Popup {
public:
    struct Options {
        Owned piece;
    };
    explicit RefineBox(Options options);

private:
    void ask();
    void refine(int times);
    void keep();
    void take(const Value& reply, bool pending);
    void refresh();

    Owned piece_;
    std::vector<Refined> properties_;
    int way_ = 1;  // of the table: what it costs
    long long stones_ = 0;
    bool pending_ = false;
};
