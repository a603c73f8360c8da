#pragma once
#include <array>
#include <string>
#include <vector>

#include "standin/BonusSum.h"

class Account;

// What somebody brings into a fight: the four values that every screen shows, and all else that he is worth.
struct FighterValues {
    FighterValues() = default;
    FighterValues(long long l, long long a, long long g, long long w)
        : health(l), attack(a), physicalDefence(g), magicDefence(w) {}
    FighterValues(const BonusSum& worth, const Json& base);  // the four values that a hero has of his own

    long long health = 0, attack = 0, physicalDefence = 0,
              magicDefence = 0;  // the last two against blades and against spells
    BonusSum bonuses;

    long long power() const { return health + 6 * attack + 5 * physicalDefence + 5 * magicDefence; }
};

// A card on the field. Without a class the own side has its usual one, and enemies their first; without values it has
// those of its first level.
struct BattleFighter {
    static constexpr int defaultRank = -1;
    BattleFighter(int which, int of = defaultRank, const FighterValues& has = {})
        : heroId(which), rank(of), values(has) {}
    int heroId, rank;  // card 0: nobody
    FighterValues values;
    double healthShare = 1;            // the share of his life with which he comes; 0: he stays away
    int costumeId = 0;                 // item
    int skillId = 0, rageSkillId = 0;  // instead of his card's own
};

// A battle by the rules of docs/world.md, told as the servers tell it. The same for the same seed, on every machine.
struct BattleSetup {
    unsigned seed = 1;
    int maxRounds = 30;                                                       // at most; then the own side has lost
    std::vector<BattleFighter> ownFighters = {107, 104, 111, 136, 109, 112};  // at places 1 to 6
    std::vector<BattleFighter> enemies = {11011, 11012, 11011, 11015, 11012, 11011};
    double enemyScale = 1;  // the enemies' cards, for bosses
};

struct BattleOutcome {
    std::string record;  // one entry of "2" of a reply
    bool isWon = false;
    int roundCount = 0, ownLosses = 0;     // it took, of the own side
    std::array<double, 6> healthByCell{};  // of the own side when it is over, by place
};
BattleOutcome simulateBattle(const BattleSetup& setup);
unsigned nextBattleSeed(Account& account);                        // the seed of his next one
long long stageExperience(int level, int stamina);                // experience, from a field of that level
Json contestExperience(Account& account, int energy);             // experience, from a contest that took so much
BattleOutcome simulateDuel(Account& account, Account& opponent);  // his line-up against the other's

// The usual power of somebody on that level; stages and rivals are given as a share of it.
long long expectedPower(double level);
long long totalPower(const std::vector<BattleFighter>& team);
std::vector<BattleFighter> scaledToPower(std::vector<BattleFighter> team,
                                         double power);  // the same people, as strong as that together

int heroWithIcon(const Json& icon);  // who is known by that picture; 0: nobody

// Who waits in a stage of the campaign: its master, with people of his province around him.
std::vector<BattleFighter> stageEnemies(int stage);

// A whole reply: `more` is what else stands in it, as in R"("5": [0, 0, 1])".
std::string battleReply(const BattleSetup& fight, const std::string& otherFields = R"("3": [], "4": [])");
std::string battleReply(const BattleOutcome& fought, const std::string& otherFields = R"("3": [], "4": [])");
