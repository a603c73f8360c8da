#pragma once
#include "game/Gift/GiftPage.h"

// What there is to do while activities run, and what it brings.
class ActivityTasksPage : public GiftPage {
public:
    ActivityTasksPage(Size size, const Value& tasks);

private:
    std::vector<Gift> read(const Value& tasks) override;
    void take(const Gift& gift, Claim how) override;
};
