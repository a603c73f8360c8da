#pragma once
#include <functional>
#include <string>

#include "data/Price.h"
#include "data/Reward.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Something that a shop sells.
struct Article {
    static constexpr int endless = -1;
    enum Period { InAll = 1, Day, Week, Lot, Season };

    int id = 0;    // in the shop
    Reward thing;  // for one price
    Price price;
    long long was = 0;        // what it cost before; 0: nothing is said of that
    int discount = 0;         // 8: it costs eight tenths of what it did; 0: the same
    bool shines = false;      // the best that there is
    long long held = 0;       // by the player; less than 0: that is of no interest
    int left = endless;       // how often he may still have it,
    int most = 0;             // of so many times, of which he reads how many are gone; 0: nothing is said of that
    Period period = {};       // whatever is limited says so: in all, or until there is a new day, a new week, another
                              // lot of wares or another season
    bool leaves = false;      // the list, once he may have it no more
    int stock = endless;      // how often all players together may still have it,
    int mostStock = 0;        // of so many times
    int level = 0, vip = 0;   // that he needs
    std::string closed = {};  // why he cannot have it, for any other reason
    std::string terms = {};   // for whom it is, also for those who can have it
    std::string note = {};    // to be known of it, in place of its description
    Value told = {};          // the servers' own record of it
};

// How a shop is asked, and what its servers tell. Whatever they say of money goes into `purse()`.
struct Shop {
    struct Bought {
        std::string refused = {};  // nothing was bought, and the wares are others now
        Value list = {};           // an answer that tells all that there is now
    };

    Question list;
    Value known = {};                      // its answer, where that is there already
    std::function<Question()> purse = {};  // asks what he may pay with, where the list does not promise to tell
    std::function<void()> none = {};       // it is refused, and nothing to be seen
    std::function<List<Article>(const Value& reply)> wares;
    std::function<Question(const Article& ware, int count)> buy;
    std::function<Bought(const Value& reply, Article& ware)> bought = {};  // corrects what was counted already

    List<Currency> takes = {};   // shown above, but for gold and silver, which every screen shows
    bool buys = false;           // so it is worded; else the player exchanges
    std::string soldOut = {};    // else as usual
    std::string closed = {};     // to who wants what is closed to him; else why it is
    std::string stockLeft = {};  // a text for the period, and for how many there are for several players, where
                                 // that is not the whole server
    bool oneByOne = false;       // the player does not choose how many,
    bool asPaid = false;         // or no more than he can pay
    bool silent = false;         // answers do not tell what is left of his money: the price is gone
};

// The page of a screen where things are bought or exchanged. It asks for them as soon as it is there:
//
//     Node& room = ui["page"];
//     room.make<ShopPage>(room.size(), exchangeShop(ExchangeShop::ENUM_KUAFU_SHOP_TYPE));
class ShopPage : public Page {
public:
    ShopPage(Size size, Shop shop);
    void renew() override;
    void load(const Value& reply);  // another answer that tells what there is

private:
    void bind(Ui& row, const Article& ware) const;
    void showPurse();
    void choose(const Article& ware);
    void buy(const Article& ware, int count);
    void took(const Article& now, int count);

    const Shop shop_;
    List<Article> wares_;
    RowList<Article> rows_;
};

// The same behind a tab, which is marked once the wares are there.
PageEntry shopTab(std::string title, const Shop& shop);
