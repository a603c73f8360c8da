#pragma once
#include "data/Activities.h"
#include "standin/Account.h"

// What the draws of activities have in common.

// What a draw may bring; that of a chest is named by its number.
std::vector<Value> lotsOf(const std::string& draw);

// Whoever recruits heroes has points for the lucky pool, at times when it takes some.
int earnLuck(Account& account, int points);
