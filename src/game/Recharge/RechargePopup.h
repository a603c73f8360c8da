#pragma once
#include <set>

#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

class Navigator;

// Where gold is bought with real money: the packs, what the first purchase of each brings besides, the way to the next
// VIP level and what waits there. At the highest one the month card stands in its place.
class RechargePopup : public Popup {
public:
    struct Options {};
    explicit RechargePopup(Options);

private:
    struct Pack {
        int packNumber = 0, kind = 0, purchaseCount = 0, sortOrder = 0, priceYuan = 0;
        long long gold = 0, firstBonusGold = 0,
                  laterBonusGold = 0;  // what it brings, and what comes on top the first time and afterwards
        std::string icon;
        bool showsFirstBonus = false;  // that the first one brings more
        std::string productId() const;
    };
    void refetch() override;
    void showPacks(const Json& reply);
    void showNextVipLevel(int level, const Json& vip);
    void fillRow(Ui& row, const Pack& pack) const;
    void buy(const Pack& pack);
    void buyMonthCard(const Json& card);

    Json vipRecord_;
    List<Pack> packs_;
    std::set<int> purchasedPacks_;  // packs of which he knows that the first has come
    RowList<Pack> rows_;
};

void registerRecharge(Navigator& navigator);
