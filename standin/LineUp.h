#pragma once
#include "standin/Account.h"

long long powerOf(Account& account);  // of all who fight for him, with what they wear
int outdone(const Account& account);  // how many pieces and books that are worn lie there in a better form

// Whatever is done to them or their things changes what he is worth.
template <class F>
void changeLineUp(Account& account, const F& change) {
    const long long before = powerOf(account);
    change();
    account["attack"] = account["attack"].toLong() + powerOf(account) - before;
}
