#pragma once
#include "data/Activities.h"
#include "standin/Account.h"

// What the draws of activities have in common.

// One of the prizes of a draw.
struct Lot {
    int item;
    long long number;
    int weight;           // how often it comes
    ITEM_TYPE kind = {};  // else as the table of items says
};
Value kindOf(const Lot& lot);

// Whoever recruits heroes has points for the lucky pool, at times when it takes some.
int earnLuck(Account& account, int points);
