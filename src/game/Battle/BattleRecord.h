#pragma once
#include <map>
#include <optional>
#include <string>
#include <variant>

#include "data/Value.h"
#include "engine/List.h"

// A place on the field. Side 1 is the player's, below; side 2 the enemy's, above. Places 1 to 3 stand in front, 4 to 6
// behind them, each row from the left.
struct Spot {
    int side = 0, place = 0;
    Spot inFront() const { return {side, (place - 1) % 3 + 1}; }
    friend auto operator<=>(const Spot&, const Spot&) = default;
};

// Who stands on the field when it begins.
struct Fighter {
    int card = 0, cls = 0, costume = 0;
    int star = 0;  // 0: as the card has it
    int place = 0;
    long long life = 1, fullLife = 1;
    int anger = 0;
    float scale = 1;
    std::string name = {};  // in place of the card's
};

// What a skill does to one of its targets. What the record does not say stays as it is.
struct Blow {
    enum class Immune { No, ToForce, ToMagic };

    Spot spot, thrownTo;  // side 0: stays where it is
    std::optional<long long> life;
    std::optional<int> anger, actorAnger;
    long long damage = 0, healing = 0;
    int hits = 1;
    bool dodged = false, critical = false, blocked = false, heals = false;
    Immune immune = Immune::No;
};

// The beats of a battle, of which one plays at a time.
struct TalentBeat {
    Spot spot;
    int talent = 0;
};
struct PropertyBeat {
    Spot spot;
    int property = 0;
    long long change = 0;
};
struct SkillBeat {
    struct Anger {
        Spot spot;
        long long change = 0;
    };
    Spot actor;
    int skill = 0;
    List<Blow> blows;
    List<Anger> angers;
    long long damage(int side) const;
};
struct BuffBeat {
    Spot spot;
    int buff = 0, replaced = 0;
    bool immune = false;
};
struct TickBeat {  // a buff acts, or ends
    Spot spot;
    int buff = 0;
    bool acts = false;
    std::optional<long long> change, life;
};
using Beat = std::variant<TalentBeat, PropertyBeat, SkillBeat, BuffBeat, TickBeat>;

// What the server has decided: who fights, all that happens in its order, and how it ends. It is read once; what it
// says beyond that is passed over, and a record that breaks off is one that ends there.
struct BattleRecord {
    struct Turn {
        int number = 0;  // in the record, from 2: stories are told after some of them
        int round = 0;
        List<Beat> beats;
    };

    List<Fighter> own, enemies;
    List<Turn> turns;
    std::map<Spot, long long> lastLife;  // for those who do not want to watch
    bool won = false;

    BattleRecord() = default;
    explicit BattleRecord(const Value& record);
};
