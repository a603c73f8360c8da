#pragma once
#include "standin/Account.h"

// Chance, from 0 to below `limit`: the same for all who begin alike, and of its own from there.
int randomBelow(Account& account, int limit);

inline int weightOf(const Json& row) {
    return row["weight"].toInt();
}
template <class One>
int weightOf(const One& one) {
    return one.weight;
}

// One out of several, each as likely as its `weight`.
template <class All>
const auto& drawWeighted(Account& account, const All& choices) {
    int sum = 0;
    for (const auto& one : choices) sum += weightOf(one);
    int roll = randomBelow(account, sum);
    for (const auto& one : choices)
        if ((roll -= weightOf(one)) < 0) return one;
    return choices[0];
}
