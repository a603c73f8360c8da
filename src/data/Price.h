#pragma once
#include <limits>
#include <map>
#include <string>

#include "data/Value.h"
#include "engine/Context.h"

// What only has an amount, by its number in the table of items: whatever things are paid with, and what grows.
enum class Currency {
    Gold = 1,
    Silver,
    Stamina,
    Energy,
    Prestige,  // of the arena
    Experience,
    Souls,
    Contribution,
    SoulJade = 10,
    TrialStones,
    Honour = 13,
    Points,
    SpiritJade = 16,
    Fame,  // of the cross-server contest
    Exploits,
};
std::string nameOf(Currency currency);
std::string pictureOf(Currency currency);
std::string shortageOf(Currency currency);  // what whoever has too little reads

// What the next ones of something cost. Each may be dearer than the one before.
struct Price {
    static constexpr int always = std::numeric_limits<int>::max();

    Currency currency = Currency::Gold;
    long long first = 0;    // the first one of all, which may be bought already
    long long rise = 0;     // each is so much dearer than the one before,
    int rises = always;     // so many times
    int bought = 0;         // already
    bool unjudged = false;  // whether he has as much is for the servers to say

    long long of(int count = 1) const;
    Price together(int count) const;  // so many at once
    bool enough() const;              // he has as much, as far as that is known
    bool payable() const { return unjudged || enough(); }
    void take() const;  // it is paid, and no answer tells what is left
};

// How much the player has of each currency. Gold, silver, stamina and energy are `player()`'s; of the others every
// answer that tells one leaves it here, and whoever shows it listens to `changed`.
class Purse {
public:
    static constexpr const char* changed = "PurseChanged";

    long long operator[](Currency currency) const;
    bool knows(Currency currency) const;
    void set(Currency currency, const Value& amount);  // nothing, if the answer does not tell it
    void add(Currency currency, long long amount);     // to what is known; else the next answer tells it

private:
    std::map<Currency, long long> amounts_;
};

inline Purse& purse() {
    return context().model<Purse>();
}
