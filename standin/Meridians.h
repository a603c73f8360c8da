#pragma once
#include <utility>
#include <vector>

#include "standin/Account.h"

// What the points that are open give to each of his heroes, by the number of the property.
std::vector<std::pair<int, double>> meridianBonuses(Account& account);

void addMeridianStars(Account& account, long long count);  // besides those that were won in the campaign
void resetMeridians(Account& account);                     // all stars come back
bool hasOpenMeridians(Account& account);                   // any that are open
