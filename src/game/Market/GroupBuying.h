#pragma once
#include "engine/Life.h"
#include "ui/Page.h"

class ShopPage;

// All players buy together, and so for less. There are three groups of goods: for everybody, great ones, and for VIPs.
class GroupBuying : public Page {
public:
    explicit GroupBuying(Size size);

private:
    void turnTo(int group);
    void load(const Value& reply);

    Value told_;  // of all groups; nothing once something was bought
    Ref<ShopPage> shop_;
};
