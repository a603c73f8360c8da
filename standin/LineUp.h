#pragma once
#include <string>
#include <utility>
#include <vector>

#include "standin/Account.h"
#include "standin/BattleSetup.h"

// The values on a hero's page: the four that all screens show, and eight more.
std::vector<Json> heroPageValues(const Account& account, const Json& hero);
// The ids of the fates that work at present.
std::vector<Json> activeFates(const Account& account, const Json& hero);

BattleFighter battleFighterOf(const Account& account, const Json& hero);
std::vector<BattleFighter> lineUpFighters(const Account& account);
// The cell on the battlefield, or 0 if the hero is not in the line-up.
int battleCellOf(const Json& hero);

// Reads a squad that was chosen for one battle, such as "[[hero1,1],[hero4,5],]", as pairs of a hero's id and a cell.
std::vector<std::pair<std::string, int>> squadCells(const std::string& squadText);
// Refuses the request if the squad is empty.
std::vector<BattleFighter> squadFighters(const Account& account, const std::string& squadText);

// The number of slots that are open at the player's level.
int openLineUpSlots(const Account& account);
// The power of the whole line-up.
long long totalPower(const Account& account);
// Changes the heroes' values until the line-up has this power.
void scaleLineUpToPower(Account& account, long long power);
// The number of worn pieces and books for which the player owns a better one.
int replaceableItemCount(Account& account);

// Every change to the line-up or its items goes through this function, so that the stored power stays right.
template <class F>
void changeLineUp(Account& account, const F& change) {
    change();
    account["attack"] = totalPower(account);
}
