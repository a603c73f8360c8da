#pragma once
#include <string>
#include <vector>

#include "data/Activities.h"
#include "data/Value.h"
#include "standin/Account.h"

// When the servers run which activity: some always, each of the others for some days of every fortnight. So there is
// something on any day, and the clock (--now) leads to everything.
struct Season {
    long long first = 0;         // the number of its first day: what lasts for a season is remembered by it
    long long from = 0, to = 0;  // milliseconds since 1970
};
Season seasonOf(nbActivityShowType activity);       // the one that runs, or else the next one
long long lastMoment(nbActivityShowType activity);  // of that season: as a date, its last day
bool runs(nbActivityShowType activity);
void needs(nbActivityShowType activity);        // refuses while it does not run
long long leftOf(nbActivityShowType activity);  // milliseconds until its end; 0: it does not run
std::string dateOf(long long moment);           // as players read it, in milliseconds since 1970
std::vector<Value> news(Account& account);      // of what runs now and is open for him, for the board after a login

// Something free may wait for a player there. Whoever has it says when, beside his answers, and the home screen and the
// tab of the hub call him:
//     const Waiting rooms{nbActivityShowType::KeZhan, mayRest};
class Waiting {
public:
    Waiting(nbActivityShowType activity, bool (*now)(Account& account));
};
bool mayWait(nbActivityShowType activity);  // whether somebody has said when
bool waits(Account& account, nbActivityShowType activity);
std::vector<Value> waiting(Account& account);  // the numbers of all where something does

inline constexpr auto everybodysPayback = nbActivityShowType(31);  // the number of the one for the whole server
