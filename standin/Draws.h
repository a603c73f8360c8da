#pragma once
#include "data/Activities.h"
#include "standin/Account.h"

// The possible rewards of a draw, from data_lots. The draw of a box is named by the box's id.
std::vector<Json> possibleRewards(const std::string& draw);

// Adds points for the lucky pool to the account while the pool accepts some, and returns how many were added.
int addLuckyPoolPoints(Account& account, int points);
