#pragma once
#include <map>
#include <string>

#include "data/GameTime.h"
#include "data/Reward.h"
#include "engine/Context.h"
#include "engine/List.h"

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
List<Cart> cartsFrom(const Value& reply);  // every value of it that is one

std::string cartName(int quality);
Ink cartColor(int quality);

// A row of the rules for escorts.
enum class EscortRule {
    CallPause = 8,
    Noon = 10,
    Evening,
    Robberies = 14,
    Loss,  // in percent, by each robbery
    Minutes = 16,
    EndPrice,
    DrawPrice,
    SummonPrice,
    Span,
    Bonus
};
int escortRule(EscortRule rule);

List<Reward> payFor(int quality, bool more = false);  // at the player's level; some hours pay more
Moment payChanges();                                  // when the next of these begins or ends

// What lasts longer than a visit to the road: where carts drive, when others can be called, and what is still due.
class Escorts {
public:
    // From 1 to 4: where a cart has most room before and behind it. It keeps its lane until it arrives. The player's
    // own drives in the middle.
    float laneOf(const Cart& cart);
    void forget(const Cart& cart) { lanes_.erase(cart.owner.toString()); }
    void forgetOthers();

    Moment callAgain;  // until then no others come
    List<Reward> due;  // for the player's own cart, until he has seen it: the answer that pays may get lost

private:
    struct Lane {
        float number = 0;
        Moment arrives;
        std::string key = {};  // of his cart: the next one finds its own
    };
    std::map<std::string, Lane> lanes_;
};

inline Escorts& escorts() {
    return context().model<Escorts>();
}
