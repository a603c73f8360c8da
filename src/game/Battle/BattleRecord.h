#pragma once
#include <map>
#include <optional>
#include <string>
#include <variant>

#include "data/Json.h"
#include "engine/List.h"

// A place on the field. Side 1 is the player's, below; side 2 the enemy's, above. Places 1 to 3 stand in front, 4 to 6
// behind them, each row from the left.
struct BattlePosition {
    int side = 0, cell = 0;
    BattlePosition frontCell() const { return {side, (cell - 1) % 3 + 1}; }
    friend auto operator<=>(const BattlePosition&, const BattlePosition&) = default;
};

// Who stands on the field when it begins.
struct Fighter {
    int heroId = 0, rank = 0, costumeId = 0;
    int stars = 0;  // 0: as the card has it
    int cell = 0;
    long long health = 1, maxHealth = 1;
    int rage = 0;
    float scale = 1;
    std::string name = {};  // in place of the card's
};

// What a skill does to one of its targets. What the record does not say stays as it is.
struct Hit {
    enum class Immunity { None, Physical, Magic };

    BattlePosition target, knockedTo;  // side 0: stays where it is
    std::optional<long long> healthAfter;
    std::optional<int> rageAfter, actorRageAfter;
    long long damage = 0, healing = 0;
    int hitCount = 1;
    bool isDodged = false, isCritical = false, isBlocked = false, isHealing = false;
    Immunity immunity = Immunity::None;
};

// The beats of a battle, of which one plays at a time.
struct TalentBeat {
    BattlePosition fighter;
    int talentId = 0;
};
struct PropertyChangeBeat {
    BattlePosition fighter;
    int propertyId = 0;
    long long change = 0;
};
struct SkillBeat {
    struct RageChange {
        BattlePosition fighter;
        long long change = 0;
    };
    BattlePosition actor;
    int skillId = 0;
    List<Hit> hits;
    List<RageChange> rageChanges;
    long long totalDamage(int targetSide) const;
};
struct BuffAddedBeat {
    BattlePosition fighter;
    int buffId = 0, replacedBuffId = 0;
    bool isImmune = false;
};
struct BuffTickBeat {  // a buff acts, or ends
    BattlePosition fighter;
    int buffId = 0;
    bool isActive = false;
    std::optional<long long> healthChange, healthAfter;
};
using Beat = std::variant<TalentBeat, PropertyChangeBeat, SkillBeat, BuffAddedBeat, BuffTickBeat>;

// What the server has decided: who fights, all that happens in its order, and how it ends. It is read once; what it
// says beyond that is passed over, and a record that breaks off is one that ends there.
struct BattleRecord {
    struct Turn {
        int number = 0;  // in the record, from 2: stories are told after some of them
        int round = 0;
        List<Beat> beats;
    };

    List<Fighter> playerFighters, enemies;
    List<Turn> turns;
    std::map<BattlePosition, long long> finalHealth;  // for those who do not want to watch
    bool isWon = false;

    BattleRecord() = default;
    explicit BattleRecord(const Json& record);
};
