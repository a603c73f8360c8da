#pragma once
#include <set>

#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

class Navigator;

// Sells packs of gold for real money and shows the progress to the next VIP level with its gift. At the highest level,
// the month card is offered instead.
class RechargePopup : public Popup {
public:
    RechargePopup();

private:
    struct Pack {
        int packNumber = 0, productIdPrefix = 0, purchaseCount = 0, sortOrder = 0, priceYuan = 0;
        long long gold = 0, firstBonusGold = 0, laterBonusGold = 0;
        std::string iconName;
        bool isFirstBonusAvailable = false;
        std::string productId() const;
    };
    void refetch() override;
    void loadAndShowOffers(const Json& reply);
    void showNextVipLevel(int currentLevel, const Json& vipRecord);
    void fillRow(Ui& row, const Pack& pack) const;
    void buy(const Pack& pack);
    void confirmMonthCardPurchase(const Json& card);

    Json vipRecord_;
    List<Pack> packs_;
    // The first purchase of these packs has already been reported.
    std::set<int> packsFirstBoughtInPopup_;
    RowList<Pack> rows_;
};

void registerRecharge(Navigator& navigator);
