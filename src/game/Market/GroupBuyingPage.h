#pragma once
#include "engine/Lifetime.h"
#include "ui/Page.h"

class ShopPage;

// All players buy together, and so for less. There are three groups of goods: for everybody, great ones, and for VIPs.
class GroupBuyingPage : public Page {
public:
    explicit GroupBuyingPage(Size size);

private:
    void chooseGroup(int group);
    void load(const Json& reply);

    Json reply_;  // of all groups; nothing once something was bought
    WeakRef<ShopPage> shop_;
};
