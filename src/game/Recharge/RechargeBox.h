#pragma once
#include <set>

#include "data/Reward.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

class Navigator;

// Where gold is bought with real money: the packs, what the first purchase of each brings besides, the way to the next
// VIP level and what waits there. At the highest one the month card stands in its place.
class RechargeBox : public Popup {
public:
    struct Options {};
    explicit RechargeBox(Options);

private:
    struct Pack {
        int index = 0, kind = 0, bought = 0, order = 0, price = 0;
        long long gold = 0, first = 0,
                  later = 0;  // what it brings, and what comes on top the first time and afterwards
        std::string icon;
        bool marked = false;  // that the first one brings more
        std::string item() const;
    };
    void renew() override;
    void show(const Value& reply);
    void showNext(int level, const Value& vip);
    void bind(Ui& row, const Pack& pack) const;
    void buy(const Pack& pack);
    void buyMonthCard(const Value& card);

    Value vip_;
    List<Pack> packs_;
    std::set<int> firstToldOf_;  // packs of which he knows that the first has come
    RowList<Pack> rows_;
};

void addRecharge(Navigator& navigator);
