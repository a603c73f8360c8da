#pragma once

#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Sells one pack for each VIP level. A pack can be bought once, by all players who have reached its level.
class VipPacksPage : public Page {
public:
    VipPacksPage(Size size, const Json& reply);
    void refetch() override;

private:
    void loadAndShow(const Json& reply);
    void fillRow(Ui& row, const Json& pack) const;
    void openPurchasePopup(const Json& pack);
    bool isVipLevelReached(int level) const;
    // Returns false if the request was not sent, after telling the player why.
    bool sendPurchase(const Json& pack);

    Json purchasedPackLevels_;
    // This is the player's VIP level from the last reply.
    int serverVipLevel_ = 0;
    RowList<Json> rows_;
};

List<ItemStack> vipPackContents(const Json& packRow);
