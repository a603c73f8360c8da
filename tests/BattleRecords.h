#pragma once
#include <string>
#include <vector>

#include "data/Value.h"

// Battles that could have been: fought by simple rules, told as the servers tell them, and the same for the same seed.
// Every kind of step occurs in them, and the lives add up.
struct MadeBattle {
    unsigned seed = 1;
    int rounds = 30;                                        // at most; then the own side has lost
    std::vector<int> own = {107, 104, 111, 136, 109, 112};  // cards at places 1 to 6; 0: nobody
    std::vector<int> enemies = {11011, 11012, 11011, 11015, 11012, 11011};
    double strength = 1;  // of the own side
    double large = 1;     // the enemies' cards, for bosses
};

std::string recordOf(const MadeBattle& battle);

// The whole reply: `more` is what else stands in it, as in R"("5": [0, 0, 1])".
std::string battleReply(const MadeBattle& battle, const std::string& more = R"("3": [], "4": [])");
