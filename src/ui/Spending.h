#pragma once
#include "data/Price.h"
#include "engine/Scope.h"

// Returns whether the player can pay; if not, a toast says what is missing. `shortageMessageOverride` replaces its
// text.
bool checkAffordable(const Price& price, const std::string& shortageMessageOverride = {});

struct LargeSpendingOptions {
    std::string shortageMessageOverride = {};
    // The price is the most that may be spent.
    bool isPriceUpperLimit = false;
};
// Calls `then` if the player can pay. Large amounts of gold have to be confirmed first.
void confirmLargeSpending(const Scope& owner, const Price& price, Scope::Handler then,
                          const LargeSpendingOptions& options = {});
