#pragma once
#include "standin/Account.h"

// Chance, from 0 to below `sides`: the same for all who begin alike, and of its own from there.
int chance(Account& account, int sides);

// One out of several, each as likely as its `weight`.
template <class All>
const auto& drawnFrom(Account& account, const All& all) {
    int sum = 0;
    for (const auto& one : all) sum += one.weight;
    int roll = chance(account, sum);
    for (const auto& one : all)
        if ((roll -= one.weight) < 0) return one;
    return all[0];
}
