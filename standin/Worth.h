#pragma once
#include <map>
#include <utility>
#include <vector>

#include "data/Kinds.h"
#include "data/Value.h"

class Account;

// Properties by the numbers of data_item_nature, shares in ten thousandths; and talents by those of their lines, in
// percent.
using Gifts = std::vector<std::pair<int, double>>;

// What adds to a hero: all there is stands in this one list.
struct Source {
    const char* name;
    Gifts gifts;
};
std::vector<Source> sourcesOf(Account& account, const Value& hero);

// All that makes a hero what he is, in one sum: screens show it, power is counted from it, and he fights with it.
class Worth {
public:
    Worth() = default;
    Worth(Account& account, const Value& hero);
    void add(const Gifts& gifts) {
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
inline constexpr BAG_TYPE wardrobe[] = {BAG_TYPE::zhuangbei, BAG_TYPE::wuxue, BAG_TYPE::zhenqi, BAG_TYPE::chongwu,
                                        BAG_TYPE::cheats};
Gifts thingGives(Account& account, BAG_TYPE bag, const Value& thing, bool mayLearn = true);

// The ordinary attack and the rage attack that his manuals and his costume teach him; 0: he keeps his own.
std::pair<int, int> skillsTaught(Account& account, const Value& hero);
