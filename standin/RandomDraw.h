#pragma once
#include <algorithm>

#include "standin/Account.h"

// Draws a number from 0 to `limit` - 1. Each account has its own sequence, which is the same in every run.
int drawRandomBelow(Account& account, int limit);

inline int weightOf(const Json& row) {
    return row["weight"].toInt();
}
template <class One>
int weightOf(const One& one) {
    return one.weight;
}

// Draws one of the choices, each with a probability in proportion to its `weight`.
template <class All>
const auto& drawWeighted(Account& account, const All& choices) {
    int sum = 0;
    for (const auto& one : choices) sum += weightOf(one);
    int roll = drawRandomBelow(account, std::max(1, sum));
    for (const auto& one : choices)
        if ((roll -= weightOf(one)) < 0) return one;
    return choices[0];
}
