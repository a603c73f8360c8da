#pragma once
#include <array>
#include <string>
#include <vector>

#include "standin/Worth.h"

class Account;

// What somebody brings into a fight: the four values that every screen shows, and all else that he is worth.
struct Values {
    Values() = default;
    Values(long long l, long long a, long long g, long long w) : life(l), attack(a), guard(g), ward(w) {}
    Values(const Worth& worth, const Value& base);  // the four values that a hero has of his own

    long long life = 0, attack = 0, guard = 0, ward = 0;  // the last two against blades and against spells
    Worth worth;

    long long power() const { return life + 6 * attack + 5 * guard + 5 * ward; }
};

// A card on the field. Without a class the own side has its usual one, and enemies their first; without values it has
// those of its first level.
struct Warrior {
    static constexpr int usual = -1;
    Warrior(int which, int of = usual, const Values& has = {}) : card(which), cls(of), values(has) {}
    int card, cls;  // card 0: nobody
    Values values;
    double health = 1;        // the share of his life with which he comes; 0: he stays away
    int costume = 0;          // item
    int skill = 0, rage = 0;  // instead of his card's own
};

// A battle by the rules of docs/world.md, told as the servers tell it. The same for the same seed, on every machine.
struct Fight {
    unsigned seed = 1;
    int rounds = 30;                                            // at most; then the own side has lost
    std::vector<Warrior> own = {107, 104, 111, 136, 109, 112};  // at places 1 to 6
    std::vector<Warrior> enemies = {11011, 11012, 11011, 11015, 11012, 11011};
    double large = 1;  // the enemies' cards, for bosses
};

struct Fought {
    std::string record;  // one entry of "2" of a reply
    bool won = false;
    int rounds = 0, fallen = 0;      // it took, of the own side
    std::array<double, 6> health{};  // of the own side when it is over, by place
};
Fought fought(const Fight& fight);
unsigned nextFight(Account& account);               // the seed of his next one
long long taught(int level, int stamina);           // experience, from a field of that level
Value learnt(Account& account, int energy);         // experience, from a contest that took so much
Fought foughtBy(Account& account, Account& other);  // his line-up against the other's

// The usual power of somebody on that level; stages and rivals are given as a share of it.
long long usualPower(double level);
long long powerOf(const std::vector<Warrior>& team);
std::vector<Warrior> withPower(std::vector<Warrior> team, double power);  // the same people, as strong as that together

int cardWith(const Value& icon);  // who is known by that picture; 0: nobody

// Who waits in a stage of the campaign: its master, with people of his province around him.
std::vector<Warrior> enemiesOf(int stage);

// A whole reply: `more` is what else stands in it, as in R"("5": [0, 0, 1])".
std::string battleReply(const Fight& fight, const std::string& more = R"("3": [], "4": [])");
std::string battleReply(const Fought& fought, const std::string& more = R"("3": [], "4": [])");
