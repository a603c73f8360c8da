#pragma once
#include <map>
#include <string>

#include "data/ItemStack.h"
#include "data/ServerClock.h"
#include "engine/Context.h"
#include "engine/List.h"

// A cart that is under way, as in the server's record.
struct Cart {
    enum Tier { Green = 1, Blue, Purple, Gold };

    int tier = Green, ownerLevel = 1;
    std::string ownerName;
    // Both are sent back to the server unchanged, so their type is kept.
    Json ownerId, cartKey;
    TimePoint arrivesAt;

    Cart() = default;
    explicit Cart(const Json& record);
    bool isOwn() const;
};
// Reads all carts among the values of the reply and skips everything else.
List<Cart> cartsFrom(const Json& reply);

std::string cartName(int tier);
AdaptiveColor cartColor(int tier);

// Rows of the table of escort settings.
enum class EscortSetting {
    OtherCartsCooldownSeconds = 8,
    NoonBonusHours = 10,
    EveningBonusHours,
    MaxRobberiesPerCart = 14,
    RobbedPercent,
    DurationMinutes = 16,
    FinishPriceGold,
    DrawPriceGold,
    SummonPriceGold,
    MinutesBetweenRobberies,
    BonusFactorPercent
};
int escortSetting(EscortSetting setting);

// The rewards depend on the player's level. `hasBonus` adds the bonus of certain hours.
List<ItemStack> escortRewards(int tier, bool hasBonus = false);
// Returns when the bonus hours begin or end next.
TimePoint nextBonusChangeAt();

// Keeps what must outlast `EscortScene`: the lanes of the carts, the cooldown for fetching other carts, and rewards
// that have not been shown yet.
class EscortRoadState {
public:
    // Returns the lane of the cart, from 1 to 4. A new cart gets the lane with the largest gaps and keeps it until it
    // arrives. The player's own cart drives in the middle, in lane 2.5.
    float assignLaneNumber(const Cart& cart);
    void freeLane(const Cart& cart) { laneReservationsByOwner_.erase(cart.ownerId.toString()); }
    void freeLanesOfOtherPlayers();

    TimePoint otherCartsCooldownEndsAt;
    // The rewards of the player's own cart until they have been shown. They are needed if the reply that pays is lost.
    List<ItemStack> expectedCartRewards;

private:
    struct LaneReservation {
        float laneNumber = 0;
        TimePoint freeAt;
        // The next cart of the same owner gets a new lane.
        std::string cartKey = {};
    };
    std::map<std::string, LaneReservation> laneReservationsByOwner_;
};

inline EscortRoadState& escortRoadState() {
    return context().model<EscortRoadState>();
}
