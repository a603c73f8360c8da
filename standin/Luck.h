#pragma once
#include "data/Activities.h"
#include "standin/Account.h"

// What the draws of activities have in common.

// What a draw may bring; that of a chest is named by its number.
std::vector<Json> possibleRewards(const std::string& draw);

// Whoever recruits heroes has points for the lucky pool, at times when it takes some.
int addLuckyPoolPoints(Account& account, int points);
