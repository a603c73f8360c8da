#pragma once
#include <set>

#include "data/ItemStack.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Player/Squad.h"

// Who holds a floor of the tower.
struct Guardian {
    struct Fighter {
        Item hero;
        int level = 0, cell = 0;
    };
    std::string name;
    long long power = 0;
    Item figure;  // stands on the floor
    List<Fighter> lineUp;

    Guardian() = default;
    explicit Guardian(const Json& record);
};

// The climb: how far the player is, what his heroes have left of their lives, and the chests on the way.
class Tower {
public:
    static constexpr int floorCount = 15;

    void load(const Json& reply);  // of swordfight/enterSword and of a new beginning
    void markChestClaimed(int chestFloor) { claimedChests.insert(chestFloor); }

    int highestWonFloor = 0;  // the highest one that was won; less than 0: he has not even begun
    std::set<int> claimedChests;
    List<Guardian> guardians;    // from below
    List<Candidate> candidates;  // the best first
    int freeRestarts = 0, paidRestarts = 0, restartPriceGold = 0;

    static std::string squadSettingsKey();  // under which the settings keep who fights
};

inline Tower& tower() {
    return context().model<Tower>();
}

List<ItemStack> floorRewards(const Json& row);  // of the tower's table: silver grows with the player
