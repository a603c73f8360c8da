#pragma once
#include <set>

#include "data/Reward.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Player/Squad.h"

// Who holds a floor of the tower.
struct Guardian {
    struct Fighter {
        Thing hero;
        int level = 0, cell = 0;
    };
    std::string name;
    long long power = 0;
    Thing figure;  // stands on the floor
    List<Fighter> team;

    Guardian() = default;
    explicit Guardian(const Value& told);
};

// The climb: how far the player is, what his heroes have left of their lives, and the chests on the way.
class Tower {
public:
    static constexpr int floors = 15;

    void load(const Value& reply);  // of swordfight/enterSword and of a new beginning
    void take(int chest) { taken.insert(chest); }

    int floor = 0;  // the highest one that was won; less than 0: he has not even begun
    std::set<int> taken;
    List<Guardian> guardians;  // from below
    List<Candidate> heroes;    // the best first
    int freeBeginnings = 0, paidBeginnings = 0, price = 0;

    static std::string memory();  // under which the settings keep who fights
};

inline Tower& tower() {
    return context().model<Tower>();
}

List<Reward> floorPrizes(const Value& row);  // of the tower's table: silver grows with the player
