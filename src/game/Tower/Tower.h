#pragma once
#include <set>

#include "data/ItemStack.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Player/Squad.h"

// The player or NPC who defends a floor of the tower.
struct Guardian {
    struct Fighter {
        Item hero;
        int level = 0, cell = 0;
    };
    std::string name;
    long long power = 0;
    // The floor shows this hero.
    Item shownHero;
    List<Fighter> lineUp;

    Guardian() = default;
    explicit Guardian(const Json& record);
};

// The player's progress in the tower, with the health of all heroes and the chests on the floors.
class Tower {
public:
    static constexpr int floorCount = 15;

    // Takes over the reply to swordfight/enterSword or to a restart.
    void load(const Json& reply);
    void markChestClaimed(int chestFloor) { floorsWithClaimedChest.insert(chestFloor); }

    // A restart makes this false again.
    bool hasStartedClimb = false;
    int highestWonFloorThisClimb = 0;
    std::set<int> floorsWithClaimedChest;
    // The lowest floor comes first.
    List<Guardian> guardians;
    // The best heroes come first.
    List<Candidate> candidates;
    int remainingFreeRestarts = 0, remainingPaidRestarts = 0, restartPriceGold = 0;

    // The settings keep the last squad under this key.
    static std::string squadSettingsKey();
};

inline Tower& tower() {
    return context().model<Tower>();
}

// Reads the rewards from a row of the tower's table. The amount of silver depends on the player's level.
List<ItemStack> floorChestRewards(const Json& row);
