#pragma once
#include <limits>
#include <map>
#include <string>

#include "data/Json.h"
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
std::string currencyName(Currency currency);
std::string currencyPictureName(Currency currency);
std::string shortageText(Currency currency);  // what whoever has too little reads

// What the next ones of something cost. Each may be dearer than the one before.
struct Price {
    static constexpr int unlimited = std::numeric_limits<int>::max();

    Currency currency = Currency::Gold;
    long long basePrice = 0;       // the first one of all, which may be bought already
    long long priceIncrease = 0;   // each is so much dearer than the one before,
    int maxIncreases = unlimited;  // so many times
    int boughtCount = 0;           // already
    bool serverDecides = false;    // whether he has as much is for the servers to say

    long long total(int count = 1) const;
    Price combined(int count) const;  // so many at once
    bool playerHasEnough() const;     // he has as much, as far as that is known
    bool isPayable() const { return serverDecides || playerHasEnough(); }
    void deductFromPurse() const;  // it is paid, and no answer tells what is left
};

// How much the player has of each currency. Gold, silver, stamina and energy are `contestant()`'s; of the others every
// answer that tells one leaves it here, and whoever shows it listens to `changed`.
class Purse {
public:
    static constexpr const char* changedNotice = "PurseChanged";

    long long operator[](Currency currency) const;
    bool isKnown(Currency currency) const;
    void setAmount(Currency currency, const Json& amount);       // nothing, if the answer does not tell it
    void addToKnownAmount(Currency currency, long long amount);  // to what is known; else the next answer tells it

private:
    std::map<Currency, long long> amounts_;
};

inline Purse& purse() {
    return context().model<Purse>();
}
