#pragma once
#include <map>
#include <string>
#include <vector>

#include "data/GameTime.h"
#include "data/Reward.h"
#include "engine/Context.h"

// A cart under way, as the servers tell it.
struct Cart {
    enum Quality { Green = 1, Blue, Purple, Gold };

    int quality = Green, level = 1;
    std::string name;  // whose it is
    Value owner, key;  // go back to the servers as they came
    Moment arrives;

    Cart() = default;
    explicit Cart(const Value& told);
    bool own() const;
};
std::vector<Cart> cartsFrom(const Value& reply);  // every value of it that is one

std::string cartName(int quality);
Color cartColor(int quality, Ground ground = Ground::Paper);

// A row of the rules for escorts.
enum class EscortRule { Robberies = 14, Minutes = 16, EndPrice, DrawPrice, SummonPrice, Span, Bonus };
int escortRule(EscortRule rule);

// What lasts longer than a visit to the road: where carts drive, and when others can be called.
class Escorts {
public:
    static constexpr int lanes = 4;

    // Carts that are near each other get lanes of their own, as long as there are any, and each keeps its lane.
    int laneOf(const Cart& cart);
    void forget(const Cart& cart) { lanes_.erase(cart.owner.toString()); }
    void forgetAll() { lanes_.clear(); }

    Moment callAgain;  // until then no others come

private:
    struct Lane {
        int number = 0;
        Moment arrives;
    };
    std::map<std::string, Lane> lanes_;
};

inline Escorts& escorts() {
    return context().model<Escorts>();
}
