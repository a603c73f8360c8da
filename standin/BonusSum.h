#pragma once
#include <map>
#include <utility>
#include <vector>

#include "data/ItemKind.h"
#include "data/Json.h"

class Account;

// Properties by the numbers of data_item_nature, shares in ten thousandths; and talents by those of their lines, in
// percent.
using Bonuses = std::vector<std::pair<int, double>>;

// What adds to a hero: all there is stands in this one list.
struct BonusSource {
    const char* name;
    Bonuses bonuses;
};
std::vector<BonusSource> bonusSources(Account& account, const Json& hero);

// All that makes a hero what he is, in one sum: screens show it, power is counted from it, and he fights with it.
class BonusSum {
public:
    BonusSum() = default;
    BonusSum(Account& account, const Json& hero);
    void add(const Bonuses& gifts) {
        for (const auto& [property, value] : gifts) sums_[property] += value;
    }
    double operator[](int property) const {
        const auto sum = sums_.find(property);
        return sum == sums_.end() ? 0 : sum->second;
    }

private:
    std::map<int, double> sums_;
};

// The bags of what heroes wear, and what a thing gives to its wearer; talents of manuals only to one of some class.
inline constexpr BagKind wornItemBags[] = {BagKind::Equipment, BagKind::Book, BagKind::Spirit, BagKind::Pet,
                                           BagKind::Manual};
Bonuses itemBonuses(Account& account, BagKind bag, const Json& thing, bool canLearnTalents = true);

// The ordinary attack and the rage attack that his manuals and his costume teach him; 0: he keeps his own.
std::pair<int, int> taughtSkills(Account& account, const Json& hero);
