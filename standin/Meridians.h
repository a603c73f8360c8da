#pragma once
#include <utility>
#include <vector>

#include "standin/Account.h"

// The bonuses of open points for each hero, by property.
std::vector<std::pair<int, double>> meridianBonuses(const Account& account);

// Adds stars to those that the campaign gives.
void addMeridianStars(Account& account, long long count);
// Closes all points and gives back their stars.
void resetMeridians(Account& account);
bool hasOpenMeridians(const Account& account);
