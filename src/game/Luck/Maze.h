#pragma once
#include <array>

#include "ui/Draws.h"
#include "ui/Page.h"
#include "ui/Period.h"

// Eight treasures lie hidden below the ground. Each dig finds one of them, of the servers' choosing, until all are dug
// up; for gold they are hidden anew.
class Maze : public Page {
public:
    explicit Maze(Size size);
    void renew() override;

private:
    static constexpr int slots = 8;
    enum Dig { One = 1, All };

    void load(const Value& reply);
    void loadDigs(const Value& reply);
    void hide(const Value& treasures);
    void show();
    void waitForFreeDig(const Value& milliseconds);
    bool isOtherDay(const Value& reply);
    void refill();
    void dig(Dig how);
    std::string whyNot(Dig how) const;  // "": he may, if the servers think so
    DrawPrice price(Dig how) const;

    Period period_;
    Draws draws_;
    std::array<Reward, slots> treasures_;
    std::array<bool, slots> dug_{};
    int costOfOne_ = 0, costOfAll_ = 0, costOfRefill_ = 0;
    int freeDigs_ = 0, digsForGold_ = 0;
    Value pool_;  // what more there may be
    Running nextFree_;
    bool known_ = false;
};
