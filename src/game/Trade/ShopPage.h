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

    int id = 0;
    // The price is for the whole stack.
    ItemStack itemStack;
    Price stackPrice;
    // An old price of 0 is not shown.
    long long priceBeforeDiscount = 0;
    // For example, 8 means that the offer costs 80% of the usual price. 0 stands for no discount.
    int discountedPriceTenths = 0;
    bool iconGlows = false;
    // Without a value, the player does not see it.
    std::optional<long long> ownedCount = 0;
    int remainingPurchases = unlimited;
    // If this is set, the player sees how many of these purchases were made.
    int shownMaxPurchases = 0;
    // The limits for purchases apply to this period.
    LimitPeriod limitPeriod = {};
    // The offer is removed from the list when the player cannot buy it again.
    bool isRemovedAtPurchaseLimit = false;
    // All players of the server share the stock.
    int remainingStock = unlimited;
    int shownMaxStock = 0;
    int minLevel = 0, minVipLevel = 0;
    // Explains why the player cannot buy the offer, if level and VIP level are not the reason.
    std::string otherObstacleText = {};
    // The conditions are also shown to players who fulfil them.
    std::string conditionsText = {};
    // If this is empty, the item's own description is shown.
    std::string descriptionOverride = {};
    // This is the server's record of the offer.
    Json record = {};
};

// The requests, texts and rules of a shop. The functions that read replies also update `purse()`.
struct ShopConfig {
    struct RefusalOrNewList {
        // If this is set, nothing was bought, and the offers are fetched again.
        std::string refusalText = {};
        // Some replies contain a new list of offers.
        Json newListReply = {};
    };

    Request listRequest;
    // If the reply to `listRequest` is already known, the page shows it at once.
    Json knownListReply = {};
    // Some lists do not contain the player's balance, so it is fetched with this request.
    std::function<Request()> balanceRequest = {};
    std::function<void()> onFirstListRefused = {};
    std::function<List<ShopOffer>(const Json& reply)> readOffers;
    std::function<Request(const ShopOffer& offer, int count)> purchaseRequest;
    // Corrects the offer, whose numbers were already updated for the purchase.
    std::function<RefusalOrNewList(const Json& reply, ShopOffer& offer)> readResultAndCorrectOffer = {};

    // Gold and silver need not be listed, because every screen shows them.
    List<Currency> shownCurrencies = {};
    // The texts speak of buying, or otherwise of exchanging.
    bool usesBuyTexts = false;
    // If this is empty, the buttons of offers that are sold out are disabled.
    std::string soldOutToast = {};
    // If this is empty, the player is told the reason.
    std::string otherObstacleToast = {};
    // This text replaces the usual one for the remaining stock. It gets the period and the number.
    std::string stockTextKey = {};
    bool buysOneAtATime = false;
    // The player can only choose as many as the balance allows.
    bool limitsCountToBalance = false;
    // The replies do not contain the new balance, so the price is deducted here.
    bool deductsPriceLocally = false;
};

// A page on which the player buys or exchanges items. It fetches the offers by itself. Example:
//     Node& container = ui["page"];
//     container.makeChild<ShopPage>(container.size(), exchangeShopConfig(ExchangeShopKind::CrossContest));
class ShopPage : public Page {
public:
    ShopPage(Size size, ShopConfig config);
    void refetch() override;
    void loadAndShow(const Json& reply);

private:
    void fillRow(Ui& row, const ShopOffer& offer) const;
    void showBalances();
    void confirmPurchase(const ShopOffer& offer);
    void sendPurchase(const ShopOffer& offer, int count);
    void updateOffersAndShowPurchase(const ShopOffer& updatedOffer, int count);

    const ShopConfig config_;
    List<ShopOffer> offers_;
    RowList<ShopOffer> rows_;
};

// Returns a tab with a shop. The tab is selected once the offers are known.
PageEntry shopTabEntry(std::string titleKey, const ShopConfig& config);
