#pragma once
#include <functional>
#include <string>

// More tries that a contest sells for gold. Each may cost more than the one before.
struct MoreTries {
    static constexpr int endless = -1;

    std::string name = {};  // what is tried
    int price = 0;          // of the first one of all
    int rise = 0;           // by which each is dearer than the one before
    int bought = 0;         // already
    int left = 0;           // that may still be bought, or endless
    int tooPoor = 400004;   // the error that whoever cannot pay reads

    long long cost(int count) const;  // of the next ones
};

// Asks how many of them; who may have none, or cannot pay, is told so. Who needs a screen for `done` guards it.
void offerTries(const MoreTries& tries, std::function<void(int count)> done);
