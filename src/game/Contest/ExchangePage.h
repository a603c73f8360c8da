#pragma once
#include <functional>
#include <string>
#include <vector>

#include "data/Modes.h"
#include "data/Reward.h"
#include "net/Sender.h"
#include "ui/RowList.h"
#include "ui/Screen.h"

// Something that a shop gives for a currency of its own.
struct ExchangeItem {
    enum Period { InAll = 1, Day, Week };

    int id = 0;    // in the shop
    Reward thing;  // for one price
    long long price = 0, held = 0;
    int left = 0;  // how often it may still be taken; -1: as often as one likes
    Period period = InAll;
    int level = 0;  // that the player needs
};
ExchangeItem exchangeItem(const Value& row);  // as the table of a shop has it; the servers tell the rest

// Asks how many of it the player wants; who has too little reads it, and may choose again. For shops with rows of their
// own.
void askHowMany(Scope& asking, ExchangeShop shop, const ExchangeItem& item, long long balance,
                std::function<void(int count)> done);

// How the servers of a shop are asked. `exchangeDesk` knows it for those of arena, tower, cross-server contest and
// guild battle.
struct ExchangeDesk {
    Question list;
    std::function<std::vector<ExchangeItem>(const Value& reply)> items;
    const char* balance = "2";  // where the list tells it, if it does

    struct Taken {
        Value fullBags;  // not empty: nothing was taken
        int left = 0;    // of this item
        long long held = 0, balance = 0;
    };
    std::function<Question(const ExchangeItem& item, int count)> take;
    std::function<Taken(const Value& reply, const ExchangeItem& item, int count)> taken;
};
ExchangeDesk exchangeDesk(ExchangeShop shop);

// The page of a screen where such things are taken, with what the player has of the currency above them. It asks for
// them as soon as it is there:
//
//     Node& room = ui["page"];
//     room.make<ExchangePage>(room.size(), ExchangePage::Options{ExchangeShop::ENUM_KUAFU_SHOP_TYPE});
class ExchangePage : public Widget, public Screen {
public:
    struct Options {
        ExchangeShop shop;
        long long balance = 0;                             // until the servers tell it
        std::function<void(long long balance)> paid = {};  // the servers tell how much is left
        ExchangeDesk desk = exchangeDesk(shop);
    };
    ExchangePage(Size size, Options options);
    void load();  // anew; at first it does so by itself

private:
    void bind(Ui& row, const ExchangeItem& item) const;
    void choose(const ExchangeItem& item);
    void take(const ExchangeItem& item, int count);
    void took(const ExchangeItem& item, int count, const ExchangeDesk::Taken& now);
    void setBalance(long long balance);

    const Options options_;
    std::vector<ExchangeItem> items_;
    long long balance_ = 0;
    RowList<ExchangeItem> rows_;
};
