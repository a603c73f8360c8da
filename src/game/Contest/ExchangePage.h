#pragma once
#include <functional>
#include <string>
#include <vector>

#include "data/Constants.h"
#include "data/Reward.h"
#include "net/Sender.h"
#include "ui/RowList.h"
#include "ui/Screen.h"

// Something that a shop gives for a currency of its own.
struct ExchangeItem {
    enum Period { Total = 1, Day, Week };

    int id = 0;     // in the shop
    Reward thing;   // for one price
    long long price = 0, held = 0;
    int left = 0;   // how often it may still be taken; -1: as often as one likes
    Period period = Total;
    int level = 0;  // that the player needs
};

// Asks how many of it the player wants, within what is left and what he can pay. For shops with rows of their own.
void askHowMany(Scope& asking, ExchangeShop shop, const ExchangeItem& item, long long balance,
                std::function<void(int count)> done);

// How the servers of one shop are asked. `exchangeDesk` is that of all but the martial contest.
struct ExchangeDesk {
    std::function<Question()> list;
    std::function<std::vector<ExchangeItem>(const Value& reply)> items;
    std::function<Question(const ExchangeItem& item, int count)> take;

    struct Taken {
        Value fullBags;              // not empty: nothing was taken
        int left = 0;                // of this item
        long long held = 0, balance = 0;
    };
    std::function<Taken(const Value& reply, const ExchangeItem& item, int count)> taken;
    std::function<Value(const Value& reply)> balance;  // that the list tells; null: it does not
};
ExchangeDesk exchangeDesk(ExchangeShop shop);

// A page of a screen on which such things are taken, with what the player has of the currency above them:
//
//     page.make<ExchangePage>(page.size(), {.shop = ExchangeShop::ARENA_SHOP_TYPE, .balance = arena().prestige, …});
//
// It asks for its items as soon as it is there.
class ExchangePage : public Widget, public Screen {
public:
    struct Options {
        ExchangeShop shop;
        long long balance = 0;                             // until the servers tell it
        std::function<void(long long balance)> paid = {};  // how much there is now
        ExchangeDesk desk = exchangeDesk(shop);
    };
    ExchangePage(Size size, Options options);

private:
    void load();
    void bind(Ui& row, const ExchangeItem& item) const;
    void choose(const ExchangeItem& item);
    void take(const ExchangeItem& item, int count);
    void setBalance(const Value& balance);

    const Options options_;
    std::vector<ExchangeItem> items_;
    long long balance_ = 0;
    RowList<ExchangeItem> rows_;
};
