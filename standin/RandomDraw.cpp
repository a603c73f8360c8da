/*
 * Steps a linear congruential generator whose state is kept in the account.
 */
#include "standin/RandomDraw.h"

int drawRandomBelow(Account& account, int limit) {
    const unsigned seed = unsigned(account["chance"].toLong(20140513)) * 1664525u + 1013904223u;
    account["chance"] = (long long)seed;
    // The lowest bits of such a generator repeat soonest, so eight are dropped. `limit` must not
    // be 0.
    return int((seed >> 8) % unsigned(limit));
}

const StoredNamesRegistration randomDrawStoredNames = {"chance"};
