#pragma once
#include <array>

#include "engine/List.h"
#include "ui/Draws.h"
#include "ui/Page.h"
#include "ui/Period.h"

// Two pools with ten prizes each, a common one and a great one. A light runs around and rests on what was drawn, for
// points of another activity or for gold.
class LuckyPool : public Page {
public:
    explicit LuckyPool(Size size);
    void renew() override;

private:
    static constexpr int cells = 10;
    enum Pool { Common = 1, Great };

    void load(const Value& reply);
    void turnTo(Pool pool);
    void show();
    void win();
    void runTo(int cell, List<Reward> prizes);
    void light(int cell);
    void showRanks(const Value& reply);
    void earnPoints() const;  // where they come from
    DrawPrice price() const;
    bool enoughPoints() const { return points_ >= cost_[pool_ - 1]; }

    Period period_;
    Draws draws_;
    List<Reward> prizes_;  // first the common ones
    std::array<int, 2> cost_{}, cell_{1, 1};
    Pool pool_ = Great;
    bool forPets_ = false, forPoints_ = false;
    bool runs_ = false;  // its light
    int points_ = 0;
};
