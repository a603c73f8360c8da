#pragma once
#include <utility>
#include <vector>

class Account;

// The bonuses from the hero's favour, by property.
std::vector<std::pair<int, double>> favourBonuses(const Account& account, int heroId);
// Favour of all heroes together raises the energy limit.
int energyBonusFromFavour(const Account& account);
