#pragma once
#include <array>
#include <string>
#include <vector>

#include "standin/BonusSum.h"

class Account;

// The values with which a fighter enters a battle: the four that screens show, and all other bonuses.
struct FighterValues {
    FighterValues() = default;
    FighterValues(long long fullHealth, long long attackValue, long long physicalValue, long long magicValue)
        : health(fullHealth), attack(attackValue), physicalDefence(physicalValue), magicDefence(magicValue) {}
    // `base` has the hero's own four values, to which the bonuses are added.
    FighterValues(const BonusSum& allBonuses, const Json& base);

    long long health = 0, attack = 0, physicalDefence = 0, magicDefence = 0;
    BonusSum bonuses;

    long long power() const { return health + 6 * attack + 5 * physicalDefence + 5 * magicDefence; }
};

// A hero or enemy on the battlefield. By default own fighters have rank 4 and enemies rank 0, with the values of their
// first level.
struct BattleFighter {
    static constexpr int defaultRank = -1;
    BattleFighter(int hero, int heroRank = defaultRank, const FighterValues& fighterValues = {})
        : heroId(hero), rank(heroRank), values(fighterValues) {}
    int heroId, rank;  // Hero 0 is an empty cell.
    FighterValues values;
    // The share of health with which the fighter begins; with 0 the fighter does not take part.
    double healthShare = 1;
    int costumeId = 0;
    // These replace the hero's own skills; 0 keeps them.
    int skillId = 0, rageSkillId = 0;
};

// The input of a battle by the rules of docs/world.md. Equal input gives the same battle on every machine.
struct BattleSetup {
    unsigned seed = 1;
    // If the battle lasts longer, the own side has lost.
    int maxRounds = 30;
    // The cells 1 to 6, on both sides.
    std::vector<BattleFighter> ownFighters = {107, 104, 111, 136, 109, 112};
    std::vector<BattleFighter> enemies = {11011, 11012, 11011, 11015, 11012, 11011};
    // Bosses are drawn larger. Above 1, the recorded damage never exceeds the health that is left.
    double enemyScale = 1;
};

struct BattleOutcome {
    // An entry of "2" in the reply.
    std::string record;
    bool isWon = false;
    int roundCount = 0, ownLosses = 0;
    // The share of health that each own fighter has left, by cell.
    std::array<double, 6> healthByCell{};
};
BattleOutcome simulateBattle(const BattleSetup& setup);
unsigned takeBattleSeed(Account& account);
long long stageExperience(int level, int stamina);
// The reward for a contest that cost so much energy.
Json contestExperience(const Account& account, int energy);
// The line-ups of both accounts fight.
BattleOutcome simulateDuel(Account& account, const Account& opponent);

// The power that a player usually has at this level. Stages and opponents are given as a share of it.
long long expectedPower(double level);
long long totalPower(const std::vector<BattleFighter>& team);
// Scales the values of all fighters so that the team has this power.
std::vector<BattleFighter> scaledToPower(std::vector<BattleFighter> team, double power);

// The hero whose icon this is, or 0.
int heroWithIcon(const Json& icon);

// The enemies in a stage of the campaign: its boss, surrounded by fighters of the same province.
std::vector<BattleFighter> stageEnemies(int stage);

// A complete reply. `otherFields` is JSON text such as R"("5": [0, 0, 1])".
std::string battleReply(const BattleSetup& fight, const std::string& otherFields = R"("3": [], "4": [])");
std::string battleReply(const BattleOutcome& fought, const std::string& otherFields = R"("3": [], "4": [])");
