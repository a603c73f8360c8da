#pragma once
#include "standin/Account.h"

// Chance, from 0 to below `sides`: the same for all who begin alike, and of its own from there.
int chance(Account& account, int sides);

inline int weightOf(const Value& row) {
    return row["weight"].toInt();
}
template <class One>
int weightOf(const One& one) {
    return one.weight;
}

// One out of several, each as likely as its `weight`.
template <class All>
const auto& drawnFrom(Account& account, const All& all) {
    int sum = 0;
    for (const auto& one : all) sum += weightOf(one);
    int roll = chance(account, sum);
    for (const auto& one : all)
        if ((roll -= weightOf(one)) < 0) return one;
    return all[0];
}
