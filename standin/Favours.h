#pragma once
#include <utility>
#include <vector>

class Account;

// What the favour of a hero has made of him so far, by property.
std::vector<std::pair<int, double>> favourBonuses(Account& account, int heroId);
int energyBonusFromFavour(Account& account);  // that he can have more, for what all of them together think of him
