#pragma once
#include "engine/List.h"
#include "game/Gift/GiftPage.h"

// What there is to do while activities run, and what it brings.
class ActivityTasksPage : public GiftPage {
public:
    ActivityTasksPage(Size size, const Value& tasks);

private:
    List<Gift> read(const Value& tasks) override;
    void take(const Gift& gift, Claim how) override;
};
