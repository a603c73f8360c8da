#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/Context.h"
#include "engine/List.h"
#include "engine/Scope.h"

// What costs real money: a pack of gold, or the month card.
struct Product {
    static constexpr const char* monthCardId = "1_11";

    std::string productId = monthCardId;  // "1_3": its kind and its number there
    std::string name;                     // "60元宝"
    int priceYuan = 0, goldAmount = 0;
};

// Buys with real money, one thing at a time: the payment server gives an order, the shop of the phone takes the money,
// and then the order is asked for until it is paid. All of it goes on when the screen that began it has closed. It ends
// with the session, or when the program is closed; the next login takes it up again. The things themselves come from
// the game server; request::paymentStatus tells when.
class Purchases {
public:
    Purchases();

    using OrderHandler = std::function<void(const std::string& order)>;
    void buy(const Product& product, OrderHandler onOrdered = {},
             OrderHandler onPaid = {});                         // once the shop has the order, and at the end
    bool isPaymentPending(const std::string& productId) const;  // one that may be paid already, and has not come yet
    void markDelivered(const std::string& orderId);  // the game server has said so: nobody has to ask for it any more
    bool resumeOpenOrders();  // what this player's earlier sessions have left open; false: nothing

private:
    struct Order {
        std::string id;
        OrderHandler onPaid;
    };
    void startPayment(const Product& product, const std::string& orderId);
    void handlePaymentResult(const std::string& status, const std::string& orderId);
    void pollOrder(const Order& order, int outcome, double retrySeconds);

    Scope scope_;
    List<Order> unansweredOrders_;               // the shop has not said yet how they went
    std::optional<std::string> currentOrderId_;  // while the shop opens for it; "" before there is an order
};

inline Purchases& purchases() {
    return context().model<Purchases>();
}
