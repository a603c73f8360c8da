#pragma once
#include <map>
#include <string>

#include "data/GameTime.h"
#include "data/ItemStack.h"
#include "engine/Context.h"
#include "engine/List.h"

// A cart under way, as the servers tell it.
struct Cart {
    enum Quality { Green = 1, Blue, Purple, Gold };

    int quality = Green, level = 1;
    std::string ownerName;  // whose it is
    Json ownerId, cartKey;  // go back to the servers as they came
    TimePoint arrivesAt;

    Cart() = default;
    explicit Cart(const Json& record);
    bool isOwn() const;
};
List<Cart> cartsFrom(const Json& reply);  // every value of it that is one

std::string cartName(int quality);
AdaptiveColor cartColor(int quality);

// A row of the rules for escorts.
enum class EscortSetting {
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
int escortSetting(EscortSetting rule);

List<ItemStack> escortRewards(int quality, bool hasBonus = false);  // at the player's level; some hours pay more
TimePoint nextBonusChange();                                        // when the next of these begins or ends

// What lasts longer than a visit to the road: where carts drive, when others can be called, and what is still due.
class EscortRoad {
public:
    // From 1 to 4: where a cart has most room before and behind it. It keeps its lane until it arrives. The player's
    // own drives in the middle.
    float laneOf(const Cart& cart);
    void removeCart(const Cart& cart) { lanesByOwner_.erase(cart.ownerId.toString()); }
    void removeOtherCarts();

    TimePoint nextCallAt;  // until then no others come
    List<ItemStack>
        pendingRewards;  // for the player's own cart, until he has seen it: the answer that pays may get lost

private:
    struct Lane {
        float number = 0;
        TimePoint freeAt;
        std::string cartKey = {};  // of his cart: the next one finds its own
    };
    std::map<std::string, Lane> lanesByOwner_;
};

inline EscortRoad& escortRoad() {
    return context().model<EscortRoad>();
}
