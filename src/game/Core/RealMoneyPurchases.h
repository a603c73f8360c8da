#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/Context.h"
#include "engine/List.h"
#include "engine/Scope.h"

// Something that costs real money: a pack of gold or the month card.
struct Product {
    static constexpr const char* monthCardId = "1_11";

    // The kind and the number of the product: "1_3".
    std::string productId = monthCardId;
    // This is the text in the store, for example "60元宝".
    std::string name;
    int priceYuan = 0, goldAmount = 0;
};

// Buys products with real money, one at a time: the payment server creates an order, the store takes the money, and
// then the client polls the order until it is paid. This goes on when the screen closes, and after the next login. The
// products themselves are delivered by the game server, as `request::paymentStatus` reports.
class RealMoneyPurchases {
public:
    RealMoneyPurchases();

    using OrderHandler = std::function<void(const std::string& orderId)>;
    // `onOrdered` is called when the store has the order, and `onPaid` when it is paid.
    void buy(const Product& product, OrderHandler onOrdered = {}, OrderHandler onPaid = {});
    // Returns whether the player may already have paid for a product that has not arrived.
    bool isPurchasePending(const std::string& productId) const;
    // Stops polling an order that the game server has reported as delivered.
    void markDelivered(const std::string& orderId);
    // Polls the orders of earlier sessions, and returns whether there are any.
    bool resumePollingOpenOrders();

private:
    struct PendingOrder {
        std::string id;
        OrderHandler onPaid;
    };
    void startPayment(const Product& product, const std::string& orderId);
    void saveOutcomeAndPoll(int outcome, const std::string& orderId);
    void reportOutcomeAndPoll(const PendingOrder& order, int outcome, double nextRetrySeconds);

    Scope scope_;
    List<PendingOrder> ordersAwaitingStoreResult_;
    // This has a value while the store is opening. It is empty until the order has an ID.
    std::optional<std::string> orderIdWhileStoreOpens_;
};

inline RealMoneyPurchases& realMoneyPurchases() {
    return context().model<RealMoneyPurchases>();
}
