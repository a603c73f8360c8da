#include "data/Price.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "data/Player.h"
#include "data/Texts.h"
#include "data/Thing.h"
#include "engine/Scope.h"

namespace {
constexpr long long mostMoney = 1'000'000'000'000'000;  // more than any server can mean
}

std::string nameOf(Currency currency) {
    return Thing::item(int(currency)).name();
}

std::string pictureOf(Currency currency) {
    return fmt::format("coin/{}", int(currency));
}

std::string shortageOf(Currency currency) {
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
        default:
            return errorText(100015);
    }
}

long long Price::of(int count) const {
    // All that were ever bought, had each been dearer than the one before: 0 + 1 + 2 …
    const auto risesUpTo = [this](long long number) {
        const long long rising = std::min<long long>(number, rises);
        return rising * (rising - 1) / 2 + (number - rising) * rises;
    };
    const long long risen = risesUpTo((long long)bought + count) - risesUpTo(bought);
    if (std::abs(double(first) * count) + std::abs(double(rise) * double(risen)) > double(mostMoney)) return mostMoney;
    return first * count + rise * risen;
}

Price Price::together(int count) const {
    return {.currency = currency, .first = of(count), .unjudged = unjudged};
}

bool Price::enough() const {
    return !purse().knows(currency) || of() <= purse()[currency];
}

void Price::take() const {
    if (const long long cost = of(); cost > 0) purse().set(currency, std::max(purse()[currency] - cost, 0ll));
}

long long Purse::operator[](Currency currency) const {
    if (currency == Currency::Gold) return player().gold();
    if (currency == Currency::Silver) return player().silver();
    if (currency == Currency::Stamina) return player().stamina().now;
    if (currency == Currency::Energy) return player().energy().now;
    const auto known = amounts_.find(currency);
    return known == amounts_.end() ? 0 : known->second;
}

bool Purse::knows(Currency currency) const {
    using enum Currency;
    constexpr Currency always[] = {Gold, Silver, Stamina, Energy};
    return std::ranges::count(always, currency) > 0 || amounts_.contains(currency);
}

void Purse::add(Currency currency, long long amount) {
    if (const auto known = amounts_.find(currency); known != amounts_.end()) set(currency, known->second + amount);
}

void Purse::set(Currency currency, const Value& amount) {
    if (currency == Currency::Gold) return player().setMoney({.gold = amount});
    if (currency == Currency::Silver) return player().setMoney({.silver = amount});
    if (currency == Currency::Stamina) return player().set({.stamina = amount});
    if (currency == Currency::Energy) return player().set({.energy = amount});
    const long long now = std::min(amount.toLong(), mostMoney);
    if (amount.isNull() || amounts_[currency] == now) return;
    amounts_[currency] = now;
    post(changed);
}
