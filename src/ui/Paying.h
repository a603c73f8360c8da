#pragma once
#include "data/Price.h"
#include "engine/Scope.h"

// Whether the player has as much. Otherwise he has read what is missing: as its currency says it, or for what.
bool mayPay(const Price& price, const std::string& otherwise = {});

// For what a single touch buys, if he has as much: more gold than a day brings for nothing is spent only once he has
// said yes. Whoever is left to the servers and has too little is not asked.
struct Spending {
    std::string tooPoor = {};  // else as its currency says it
    bool atMost = false;       // it may take less
};
void spend(const Scope& asking, const Price& price, Scope::Handler then, const Spending& how = {});
