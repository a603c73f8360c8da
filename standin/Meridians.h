#pragma once
#include <utility>
#include <vector>

#include "standin/Account.h"

// What the points that are open give to each of his heroes, by the number of the property.
std::vector<std::pair<int, double>> meridiansGive(Account& account);

void giveStars(Account& account, long long number);  // besides those that were won in the campaign
void closeMeridians(Account& account);               // all stars come back
bool hasMeridians(Account& account);                 // any that are open
