#pragma once
#include <map>
#include <utility>
#include <vector>

#include "data/ItemKind.h"
#include "data/Json.h"

class Account;

// Pairs of a number and a value. Numbers below 1000 are properties of data_item_nature, with shares in ten thousandths;
// the others are lines of talents, with values in percent.
using Bonuses = std::vector<std::pair<int, double>>;

// Something that adds to a hero's values, such as a fate or a worn item. The name identifies it in tests.
struct BonusSource {
    const char* name;
    Bonuses bonuses;
};
std::vector<BonusSource> bonusSources(const Account& account, const Json& hero);

// The sum of all bonuses of a hero. Screens, power and battles all use it.
class BonusSum {
public:
    BonusSum() = default;
    BonusSum(const Account& account, const Json& hero);
    void add(const Bonuses& bonuses) {
        for (const auto& [property, value] : bonuses) sums_[property] += value;
    }
    double operator[](int property) const {
        const auto sum = sums_.find(property);
        return sum == sums_.end() ? 0 : sum->second;
    }

private:
    std::map<int, double> sums_;
};

// The bags whose items a hero can wear.
inline constexpr BagKind wornItemBags[] = {BagKind::Equipment, BagKind::Book, BagKind::Spirit, BagKind::Pet,
                                           BagKind::Manual};
// The bonuses that an item gives to its wearer. Heroes of rank 0 cannot learn the talents of manuals.
Bonuses itemBonuses(const Account& account, BagKind bag, const Json& item, bool canLearnTalents = true);

// The normal skill and the rage skill that manuals and costumes teach a hero. 0 means that the hero's own skill stays.
std::pair<int, int> taughtSkills(const Account& account, const Json& hero);
