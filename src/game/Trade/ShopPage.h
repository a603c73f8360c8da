#pragma once
#include <functional>
#include <string>

#include "data/ItemStack.h"
#include "data/Price.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Something that a shop sells.
struct ShopOffer {
    static constexpr int unlimited = -1;
    enum LimitPeriod { Total = 1, Day, Week, Batch, Season };

    int id = 0;           // in the shop
    ItemStack itemStack;  // for one price
    Price price;
    long long priceBefore = 0;           // what it cost before; 0: nothing is said of that
    int discountTenths = 0;              // 8: it costs eight tenths of what it did; 0: the same
    bool isHighlighted = false;          // the best that there is
    long long ownedCount = 0;            // by the player; less than 0: that is of no interest
    int remainingPurchases = unlimited;  // how often he may still have it,
    int maxPurchases = 0;          // of so many times, of which he reads how many are gone; 0: nothing is said of that
    LimitPeriod limitPeriod = {};  // whatever is limited says so: in all, or until there is a new day, a new week,
                                   // another lot of wares or another season
    bool disappearsWhenUsedUp = false;  // the list, once he may have it no more
    int remainingStock = unlimited;     // how often all players together may still have it,
    int maxStock = 0;                   // of so many times
    int minLevel = 0, minVip = 0;       // that he needs
    std::string obstacle = {};          // why he cannot have it, for any other reason
    std::string conditions = {};        // for whom it is, also for those who can have it
    std::string description = {};       // to be known of it, in place of its description
    Json record = {};                   // the servers' own record of it
};

// How a shop is asked, and what its servers tell. Whatever they say of money goes into `balanceRequest()`.
struct ShopConfig {
    struct PurchaseResult {
        std::string refusalText = {};  // nothing was bought, and the wares are others now
        Json newList = {};             // an answer that tells all that there is now
    };

    Request listRequest;
    Json knownList = {};                           // its answer, where that is there already
    std::function<Request()> balanceRequest = {};  // asks what he may pay with, where the list does not promise to tell
    std::function<void()> onListRefused = {};      // it is refused, and nothing to be seen
    std::function<List<ShopOffer>(const Json& reply)> readOffers;
    std::function<Request(const ShopOffer& ware, int count)> purchaseRequest;
    std::function<PurchaseResult(const Json& reply, ShopOffer& ware)> readPurchase =
        {};  // corrects what was counted already

    List<Currency> shownCurrencies = {};  // shown above, but for gold and silver, which every screen shows
    bool isPurchase = false;              // so it is worded; else the player exchanges
    std::string soldOutText = {};         // else as usual
    std::string lockedText = {};          // to who wants what is closed to him; else why it is
    std::string stockText = {};         // a text for the period, and for how many there are for several players, where
                                        // that is not the whole server
    bool buysOneAtATime = false;        // the player does not choose how many,
    bool limitsCountToBalance = false;  // or no more than he can pay
    bool deductsPrice = false;          // answers do not tell what is left of his money: the price is gone
};

// The page of a screen where things are bought or exchanged. It asks for them as soon as it is there:
//
//     Node& room = ui["page"];
//     room.make<ShopPage>(room.size(), exchangeShopOffers(ExchangeShopKind::CrossContest));
class ShopPage : public Page {
public:
    ShopPage(Size size, ShopConfig config);
    void refetch() override;
    void load(const Json& reply);  // another answer that tells what there is

private:
    void fillRow(Ui& row, const ShopOffer& offer) const;
    void showBalances();
    void chooseCount(const ShopOffer& offer);
    void buy(const ShopOffer& offer, int count);
    void showPurchase(const ShopOffer& offer, int count);

    const ShopConfig config_;
    List<ShopOffer> offers_;
    RowList<ShopOffer> rows_;
};

// The same behind a tab, which is marked once the wares are there.
PageEntry shopTabEntry(std::string title, const ShopConfig& config);
