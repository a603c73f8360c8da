#pragma once
#include <string>
#include <utility>
#include <vector>

#include "standin/Account.h"
#include "standin/BattleSetup.h"

// What he is worth with all that he wears, knows and is bound to: the four values that every screen shows, and the
// eight that only his own page does.
std::vector<Json> heroPageValues(Account& account, const Json& hero);
std::vector<Json> activeFates(const Account& account, const Json& hero);  // those that are active

BattleFighter battleFighterOf(Account& account, const Json& hero);
std::vector<BattleFighter> lineUpFighters(Account& account);  // his line-up
int battleCellOf(const Json& hero);                           // where he stands in battle; 0: he does not fight

// A squad that was chosen for one fight, "[[hero1,1],[hero4,5],]": who stands where. Refuses an empty one.
std::vector<std::pair<std::string, int>> squadCells(const std::string& squadText);
std::vector<BattleFighter> squadFighters(Account& account, const std::string& squadText);

int openLineUpSlots(Account& account);                       // in his line-up, on his level
long long totalPower(Account& account);                      // of all who fight for him
void scaleLineUpToPower(Account& account, long long power);  // makes them so strong, as far as their things allow
int replaceableItemCount(Account& account);  // how many pieces and books that are worn lie there in a better form

// Whatever is done to them or their things changes what he is worth, and the same answer tells it.
template <class F>
void changeLineUp(Account& account, const F& change) {
    change();
    account["attack"] = totalPower(account);
}
