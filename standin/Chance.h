#pragma once
#include "standin/Account.h"

// Chance, from 0 to below `sides`: the same for all who begin alike, and of its own from there.
int chance(Account& account, int sides);

// One out of several, each as likely as its `weight`.
template <class T, std::size_t size>
const T& drawnFrom(Account& account, const T (&all)[size]) {
    int sum = 0;
    for (const T& one : all) sum += one.weight;
    int roll = chance(account, sum);
    for (const T& one : all)
        if ((roll -= one.weight) < 0) return one;
    return all[0];
}
