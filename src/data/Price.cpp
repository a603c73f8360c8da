/*
 * Works out what purchases cost, whether the player can afford them and what is left afterwards. A
 * price adds up its total and compares it with the purse or takes it from there. The purse passes
 * four currencies on to `player()` and keeps the others in its own map, where an entry exists only
 * once an amount was set.
 */
#include "data/Price.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "data/Item.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Scope.h"

std::string currencyName(Currency currency) {
    return Item::fromItemTable(int(currency)).name();
}

std::string currencyPictureName(Currency currency) {
    return fmt::format("coin/{}", int(currency));
}

std::string shortageText(Currency currency) {
    switch (currency) {
        case Currency::Gold:
            return errorText(400004);
        case Currency::Silver:
            return errorText(1407);
        case Currency::Energy:
            return errorText(100006);
        case Currency::Prestige:
            return tr("@PrestigeNotEnough");
        case Currency::Contribution:
            return errorText(2900030);
        case Currency::SoulJade:
            return errorText(1500);
        case Currency::TrialStones:
            return errorText(100015);
        case Currency::Honour:
            return tr("@HonorNotEnough");
        case Currency::Points:
            return errorText(100018);
        case Currency::SpiritJade:
            return errorText(1501);
        case Currency::Fame:
            return tr("@NotEnoughWeiwang");
        case Currency::Exploits:
            return tr("@GuildBattleNotEnoughGongxun");
        case Currency::Stamina:
            return tr("@StaminaShort");
        default:
            return tr("@NumberNotEnough", currencyName(currency));
    }
}

// With a base price of 10, an increase of 5, `maxIncreases` 2 and one bought already, the next
// three cost 15, 20 and 20. The first four purchases hold 1 + 2 * 2 = 5 increases and the first
// one holds 0, so the result is 10 * 3 + 5 * 5 = 55.
long long Price::totalForNext(int count) const {
    // The n-th purchase of all costs n - 1 increases more than the first. This adds up the increases of the first ones.
    const auto increasesOfFirst = [this](long long purchases) {
        const long long rising = std::min<long long>(purchases, maxIncreases);
        return rising * (rising - 1) / 2 + (purchases - rising) * maxIncreases;
    };
    const long long increases =
        increasesOfFirst((long long)alreadyBoughtCount + count) - increasesOfFirst(alreadyBoughtCount);
    // This estimate in floating point has to come first because the integer products below could
    // overflow.
    if (std::abs(double(basePrice) * count) + std::abs(double(increasePerPurchase) * double(increases)) >
        double(maxMoney))
        return maxMoney;
    return basePrice * count + increasePerPurchase * increases;
}

// The whole batch becomes the base price, with no increase and nothing bought, so `totalForNext()`
// of the result gives the same sum.
Price Price::asSinglePurchase(int count) const {
    return {.currency = currency, .basePrice = totalForNext(count), .onlyServerChecksFunds = onlyServerChecksFunds};
}

bool Price::hasNoKnownShortage() const {
    return !purse().isKnown(currency) || totalForNext() <= purse()[currency];
}

void Price::deductFromPurse() const {
    // An unknown currency reads as 0, and writing that back would make it known.
    if (const long long cost = totalForNext(); cost > 0 && purse().isKnown(currency))
        purse().setAmount(currency, std::max(purse()[currency] - cost, 0ll));
}

long long Purse::operator[](Currency currency) const {
    if (currency == Currency::Gold) return player().gold();
    if (currency == Currency::Silver) return player().silver();
    if (currency == Currency::Stamina) return player().stamina().current;
    if (currency == Currency::Energy) return player().energy().current;
    const auto known = minorAmounts_.find(currency);
    return known == minorAmounts_.end() ? 0 : known->second;
}

bool Purse::isKnown(Currency currency) const {
    using enum Currency;
    constexpr Currency heldByPlayer[] = {Gold, Silver, Stamina, Energy};
    return std::ranges::count(heldByPlayer, currency) > 0 || minorAmounts_.contains(currency);
}

void Purse::addToKnownMinorCurrency(Currency currency, long long amount) {
    // Gold, silver, stamina and energy are never in this map, so adding to them here does nothing.
    if (const auto known = minorAmounts_.find(currency); known != minorAmounts_.end())
        setAmount(currency, known->second + amount);
}

void Purse::setAmount(Currency currency, const Json& amount) {
    if (currency == Currency::Gold) return player().updateMoney({.gold = amount});
    if (currency == Currency::Silver) return player().updateMoney({.silver = amount});
    if (currency == Currency::Stamina) return player().updateStats({.stamina = amount});
    if (currency == Currency::Energy) return player().updateStats({.energy = amount});
    const long long newAmount = std::min(amount.toLong(), maxMoney);
    // Null must be ruled out before the lookup, which creates a missing entry and so makes the
    // currency known. A first amount of 0 becomes known this way without a notice.
    if (amount.isNull() || minorAmounts_[currency] == newAmount) return;
    minorAmounts_[currency] = newAmount;
    postNotice(minorCurrencyChangedNotice);
}
