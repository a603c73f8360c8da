#pragma once

#include "data/Reward.h"
#include "engine/List.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// A pack of things for each VIP level, which everybody who has come so far may buy once.
class VipPacks : public Page {
public:
    VipPacks(Size size, const Value& reply);
    void renew() override;

private:
    void load(const Value& reply);
    void bind(Ui& row, const Value& pack) const;
    void offer(const Value& pack);
    bool mayHave(int level) const;
    bool buy(int level, long long price);  // false: he has read why not

    Value bought_;
    int level_ = 0;  // of the player, as the servers know it
    RowList<Value> rows_;
};

List<Reward> thingsOf(const Value& pack);
