#pragma once
#include <string>
#include <utility>
#include <vector>

#include "standin/Account.h"
#include "standin/Fight.h"

// What he is worth with all that he wears, knows and is bound to: the four values that every screen shows, and the eight
// that only his own page does.
std::vector<Value> worthOf(Account& account, const Value& hero);
std::vector<Value> fatesOf(const Account& account, const Value& hero);  // those that are active

Warrior warriorOf(Account& account, const Value& hero);
std::vector<Warrior> warriorsOf(Account& account);  // his line-up
int cellOf(const Value& hero);                      // where he stands in battle; 0: he does not fight

// A squad that was chosen for one fight, "[[hero1,1],[hero4,5],]": who stands where. Refuses an empty one.
std::vector<std::pair<std::string, int>> placesIn(const std::string& squad);
std::vector<Warrior> warriorsIn(Account& account, const std::string& squad);

int openPlaces(Account& account);                  // in his line-up, on his level
long long powerOf(Account& account);               // of all who fight for him
void setPower(Account& account, long long power);  // makes them so strong, as far as their things allow
int outdone(Account& account);                     // how many pieces and books that are worn lie there in a better form

// Whatever is done to them or their things changes what he is worth, and the same answer tells it.
template <class F>
void changeLineUp(Account& account, const F& change) {
    change();
    account["attack"] = powerOf(account);
}
