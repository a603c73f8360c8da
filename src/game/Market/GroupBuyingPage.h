#pragma once
#include "engine/Lifetime.h"
#include "ui/Page.h"

class ShopPage;

// All players buy together and therefore pay less. The offers are in three groups: common ones, special ones, and those
// for VIPs.
class GroupBuyingPage : public Page {
public:
    explicit GroupBuyingPage(Size size);

private:
    void chooseGroup(int groupNumber);
    void showPeriod(const Json& reply);

    // This is the last reply with the offers of all groups, or null after a purchase.
    Json knownOffersReply_;
    WeakRef<ShopPage> embeddedShopPage_;
};
