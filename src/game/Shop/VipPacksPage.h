#pragma once

#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// A pack of things for each VIP level, which everybody who has come so far may buy once.
class VipPacksPage : public Page {
public:
    VipPacksPage(Size size, const Json& reply);
    void refetch() override;

private:
    void load(const Json& reply);
    void fillRow(Ui& row, const Json& pack) const;
    void confirmPurchase(const Json& pack);
    bool checkVipLevel(int level) const;
    bool buy(int level, long long price);  // false: he has read why not

    Json purchasedPacks_;
    int vipLevel_ = 0;  // of the player, as the servers know it
    RowList<Json> rows_;
};

List<ItemStack> packContents(const Json& pack);
