#pragma once
#include <functional>
#include <string>
#include <vector>

#include "data/Value.h"

class Account;

// A card on the field. Without a class the own side has its usual one, and enemies their first.
struct Warrior {
    static constexpr int usual = -1;
    Warrior(int which, int of = usual) : card(which), cls(of) {}
    int card, cls;  // card 0: nobody
};

// A battle that could have been: fought by simple rules, told as the servers tell it, and the same for the same seed.
// Every kind of step occurs in them, and the lives add up.
struct Fight {
    unsigned seed = 1;
    int rounds = 30;                                            // at most; then the own side has lost
    std::vector<Warrior> own = {107, 104, 111, 136, 109, 112};  // at places 1 to 6
    std::vector<Warrior> enemies = {11011, 11012, 11011, 11015, 11012, 11011};
    double strength = 1;  // of the own side
    double large = 1;     // the enemies' cards, for bosses
};

struct Fought {
    std::string record;  // one entry of "2" of a reply
    bool won = false;
    int rounds = 0, fallen = 0;  // it took, of the own side
};
Fought fought(const Fight& fight);

// One that ends as it should: the seed and the own side's strength are changed until it fits.
Fought fought(Fight fight, const std::function<bool(const Fought&)>& fits);

std::vector<Warrior> warriorsOf(const Account& account);  // his line-up
Fought foughtBy(Account& own, Account& other);            // the stronger one wins, within a few rounds

// Who waits in a stage of the campaign: its master, with people of his province around him.
std::vector<Warrior> enemiesOf(int stage);

// A whole reply: `more` is what else stands in it, as in R"("5": [0, 0, 1])".
std::string battleReply(const Fight& fight, const std::string& more = R"("3": [], "4": [])");
std::string battleReply(const Fought& fought, const std::string& more = R"("3": [], "4": [])");
