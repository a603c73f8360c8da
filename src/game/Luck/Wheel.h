#pragma once
#include "engine/List.h"
#include "ui/Draws.h"
#include "ui/Page.h"
#include "ui/Period.h"

// A treasure hunt at the palace: an arrow runs around ten prizes and comes to rest before one of them.
class Wheel : public Page {
public:
    explicit Wheel(Size size);
    void renew() override;

private:
    void load(const Value& reply);
    void showSlots(const Value& reply);
    void showTries(const Value& state);  // of the page, or of a turn
    void showPoints();
    DrawPrice price(int turns) const;
    void turn(int turns);
    void turnTo(int slot, List<Reward> prizes);
    void point(double turns);  // the arrow
    Point around(double turns, float reach);

    Period period_;
    Ref<Node> arrow_;
    Draws draws_;
    bool known_ = false, forGold_ = false;
    int cost_ = 0, tries_ = 0, freeTries_ = 0;
    int slot_ = 1;       // before which the arrow stands,
    double beside_ = 0;  // not quite in its middle
};
