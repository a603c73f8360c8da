#pragma once
#include <limits>
#include <map>
#include <string>

#include "data/Json.h"
#include "engine/Context.h"

// Items that are only an amount, by their ids in the item table.
enum class Currency {
    Gold = 1,
    Silver,
    Stamina,
    Energy,
    Prestige,  // from the arena
    Experience,
    HeroEssence,
    Contribution,
    SoulJade = 10,
    TrialStones,
    Honour = 13,
    Points,
    SpiritJade = 16,
    Fame,  // from the cross-server contest
    Exploits,
};
std::string currencyName(Currency currency);
std::string currencyPictureName(Currency currency);
// Tells the player that there is not enough of a currency.
std::string shortageText(Currency currency);

// Larger amounts and prices count as this much, so that sums of them do not overflow.
inline constexpr long long maxMoney = 1'000'000'000'000'000;

// What it costs to buy more of something. The price may rise with each purchase.
struct Price {
    static constexpr int unlimitedIncreases = std::numeric_limits<int>::max();

    Currency currency = Currency::Gold;
    long long basePrice = 0;                // the price of the first one
    long long increasePerPurchase = 0;      // by how much each one costs more than the one before
    int maxIncreases = unlimitedIncreases;  // after how many purchases the price stays the same
    int alreadyBoughtCount = 0;             // how many the player has bought already
    bool onlyServerChecksFunds = false;     // lets the player try even if there seems to be too little

    long long totalForNext(int count = 1) const;  // for the next `count` ones
    Price asSinglePurchase(int count) const;      // the same as a single purchase
    bool hasNoKnownShortage() const;              // also true if the amount is unknown
    bool canTryToPay() const { return onlyServerChecksFunds || hasNoKnownShortage(); }
    // Call this after a purchase if the reply doesn't tell how much is left. An unknown amount stays unknown.
    void deductFromPurse() const;
};

// How much the player has of each currency. `player()` holds gold, silver, stamina and energy. The other amounts are
// known only after a reply has mentioned them.
class Purse {
public:
    static constexpr const char* minorCurrencyChangedNotice = "PurseChanged";

    long long operator[](Currency currency) const;
    bool isKnown(Currency currency) const;
    void setAmount(Currency currency, const Json& amount);  // Null changes nothing.
    void addToKnownMinorCurrency(Currency currency, long long amount);

private:
    std::map<Currency, long long> minorAmounts_;
};

inline Purse& purse() {
    return context().model<Purse>();
}
