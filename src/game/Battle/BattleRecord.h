#pragma once
#include <map>
#include <optional>
#include <string>
#include <variant>

#include "data/Json.h"
#include "engine/List.h"

// Side 1 is the player's, at the bottom, and side 2 is the enemy's. Cells 1 to 3 are the front row and cells 4 to 6 the
// back row, both counted from the left.
struct BattlePosition {
    int sideNumber = 0, cellNumber = 0;
    BattlePosition frontCellOfColumn() const { return {sideNumber, (cellNumber - 1) % 3 + 1}; }
    friend auto operator<=>(const BattlePosition&, const BattlePosition&) = default;
};

// The initial state of a fighter.
struct Fighter {
    int heroId = 0, rank = 0, costumeId = 0;
    // With 0, the hero's own stars count.
    int starsOverride = 0;
    int cellNumber = 0;
    long long health = 1, maxHealth = 1;
    int rage = 0;
    float scale = 1;
    // The name replaces the hero's own one if it is not empty.
    std::string nameOverride = {};
};

// The effect of a skill on one of its targets. Values that are not set do not change.
struct Hit {
    enum class Immunity { None, Physical, Magic };

    // `brieflyKnockedTo` has side 0 if the target keeps its position.
    BattlePosition target, brieflyKnockedTo;
    std::optional<long long> healthAfter;
    std::optional<int> rageAfter, actorRageAfter;
    long long damage = 0, healingAmount = 0;
    int hitCount = 1;
    bool isDodged = false, isCritical = false, isBlocked = false, isHealing = false;
    Immunity immunity = Immunity::None;
};

// A beat is an event of the battle that is shown by itself. There are five kinds.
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
    long long totalDamage(int targetSideNumber) const;
};
struct BuffAddedBeat {
    BattlePosition fighter;
    int buffId = 0, replacedBuffId = 0;
    bool isFighterImmune = false;
};
// A buff has an effect in this turn or, if it is not active, ends.
struct BuffTickOrEndBeat {
    BattlePosition fighter;
    int buffId = 0;
    bool isStillActive = false;
    // The change is the tick's first amount. It only concerns the health if the buff heals or does damage.
    std::optional<long long> firstPropertyChange, healthAfter;
};
using Beat = std::variant<TalentBeat, PropertyChangeBeat, SkillBeat, BuffAddedBeat, BuffTickOrEndBeat>;

// A battle that the server has already decided: the fighters, every event in order, and the result. Unknown entries are
// ignored, and an incomplete record ends where it breaks off.
struct BattleRecord {
    struct Turn {
        // The number of the record's entry, from 2. Tables use it to place stories after certain turns.
        int recordEntryNumber = 0;
        int roundNumber = 0;
        List<Beat> beats;
    };

    List<Fighter> playerFighters, enemies;
    List<Turn> turns;
    // The health that remains at the end, for battles that are skipped.
    std::map<BattlePosition, long long> finalHealth;
    bool isWon = false;

    BattleRecord() = default;
    explicit BattleRecord(const Json& record);
};
