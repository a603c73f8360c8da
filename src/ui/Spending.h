#pragma once
#include "data/Price.h"
#include "engine/Scope.h"

// Whether the player has as much. Otherwise he has read what is missing: as its currency says it, or for what.
bool checkAffordable(const Price& price, const std::string& shortageMessage = {});

// For what a single touch buys, if he has as much: more gold than a day brings for nothing is spent only once he has
// said yes. Whoever is left to the servers and has too little is not asked.
struct SpendingOptions {
    std::string shortageMessage = {};  // else as its currency says it
    bool isUpperLimit = false;         // it may take less
};
void confirmSpending(const Scope& owner, const Price& price, Scope::Handler then, const SpendingOptions& options = {});
