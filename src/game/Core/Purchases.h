#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/Context.h"
#include "engine/List.h"
#include "engine/Scope.h"

// What costs real money: a pack of gold, or the month card.
struct Goods {
    static constexpr const char* monthCard = "1_11";

    std::string item = monthCard;  // "1_3": its kind and its number there
    std::string name;              // "60元宝"
    int price = 0, gold = 0;
};

// Buys with real money, one thing at a time: the payment server gives an order, the shop of the phone takes the money,
// and then the order is asked for until it is paid. All of it goes on when the screen that began it has closed. It ends
// with the session, or when the program is closed; the next login takes it up again. The things themselves come from
// the game server; request::paymentStatus tells when.
class Purchases {
public:
    Purchases();

    using Told = std::function<void(const std::string& order)>;
    void buy(const Goods& goods, Told ordered = {}, Told paid = {});  // once the shop has the order, and at the end
    bool awaits(const std::string& item) const;  // one that may be paid already, and has not come yet
    void arrived(const std::string& order);      // the game server has said so: nobody has to ask for it any more
    bool resume();                               // what this player's earlier sessions have left open; false: nothing

private:
    struct Order {
        std::string id;
        Told paid;
    };
    void hand(const Goods& goods, const std::string& id);
    void close(const std::string& status, const std::string& id);
    void ask(const Order& order, int outcome, double pause);

    Scope scope_;
    List<Order> open_;                   // the shop has not said yet how they went
    std::optional<std::string> buying_;  // while the shop opens for it; "" before there is an order
};

inline Purchases& purchases() {
    return context().model<Purchases>();
}
