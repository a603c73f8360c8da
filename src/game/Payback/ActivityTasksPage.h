#pragma once
#include "game/Gift/GiftList.h"
#include "ui/Page.h"

// What there is to do while activities run, and what it brings.
class ActivityTasksPage : public Page {
public:
    ActivityTasksPage(Size size, const Value& tasks);
    void renew() override;

private:
    void show(const Value& reply);

    GiftList gifts_;
};
