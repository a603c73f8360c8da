#include <algorithm>

#include "data/Item.h"
#include "data/Training.h"
#include "standin/Account.h"
#include "standin/Books.h"
#include "standin/Design.h"
#include "standin/Equipment.h"
#include "standin/Hero.h"
#include "standin/Manuals.h"
#include "standin/Pets.h"

// The furnace: what may go into it, and what comes out.
namespace {

struct Kind {
    BAG_TYPE bag;
    const char* table;
    int gives;  // besides silver, an item
    int each;   // for every star
};
enum { Heroes, Equipment, Books, Pets, Costumes, Manuals };
constexpr Kind kinds[] = {
    {BAG_TYPE::xiake, "data_card_card", 7, 40},       {BAG_TYPE::zhuangbei, "data_item_item", 4011, 2},
    {BAG_TYPE::wuxue, "data_item_item", 10, 6},       {BAG_TYPE::chongwu, "data_pet_pet", 60, 3},
    {BAG_TYPE::zhuangbei, "data_item_item", 4091, 4}, {BAG_TYPE::cheats, "data_miji_miji", 19, 100},
};
constexpr int silver = 2, eachStar = 20;
constexpr int silverForStar = 400;

bool isOf(int kind, const Value& thing) {
    const bool isCostume = thing["type"].toInt() == int(ITEM_TYPE::shizhuang);
    return kinds[kind].bag != BAG_TYPE::zhuangbei || isCostume == (kind == Costumes);
}

int starsOf(int kind, const Value& thing) {
    const Value own = thing["star"];
    return std::max((own.isNull() ? design(kinds[kind].table).find(thing["resId"])["quality"] : own).toInt(1), 1);
}

bool hasGrown(int kind, const Value& thing) {
    return thing["level"].toInt() > firstLevel(kinds[kind].bag) || thing["curExp"].toLong() > 0 ||
           thing["cls"].toInt() > 0 || thing["floor"].toInt() > 1 || thing["propsN"].toInt() > 0 ||
           (kinds[kind].bag == BAG_TYPE::zhuangbei && thing["props"].size() > 0);
}

// All that was spent on it, or less: nobody shall gain by making it young again and again.
std::vector<Value> spentOn(int kind, const Value& thing) {
    if (kind == Heroes) return trainedWith(thing);
    if (kind == Pets) return raisedWith(thing);
    if (kind == Manuals) return studiedWith(thing);
    if (kind == Equipment) return forgedWith(thing);
    const int level = thing["level"].toInt(), stars = starsOf(kind, thing);
    const auto at = [](const char* table, int id, const char* column, int quality) {
        const Value sums = design(table).find(id)[column];
        return sums[std::clamp(quality, 1, std::max(int(sums.size()), 1)) - 1].toLong();
    };
    long long spent = 0;
    if (kind == Books && stars > 1)
        spent = 5 * (stars - 1) *
                (at("data_kongfu_kongfu", level + 1, "sumexp", stars) - at("data_kongfu_kongfu", 2, "sumexp", stars) +
                 thing["curExp"].toLong());
    if (kind == Costumes) spent = at("data_fashionup_fashionup", level, "sumcoin", stars == 5 ? 2 : 1);
    std::vector<Value> all = kind == Books ? refinedWith(thing) : std::vector<Value>();
    all.push_back(prize(ITEM_TYPE::daoju, silver, spent));
    return all;
}

void add(std::vector<Value>& sum, const Value& gain) {
    const auto same = [&](const Value& one) {
        return one["id"].toInt() == gain["id"].toInt() && one["t"].toInt() == gain["t"].toInt();
    };
    const auto known = std::ranges::find_if(sum, same);
    if (known == sum.end())
        sum.push_back(gain);
    else
        *known = known->with({{"n", (*known)["n"].toLong() + gain["n"].toLong()}});
}

// All that was spent on it; if it is melted half of that, and what it is made of.
Value gains(int kind, const Value& thing, bool melted) {
    std::vector<Value> spent, all;
    for (const Value& one : spentOn(kind, thing)) add(spent, one);
    const int stars = starsOf(kind, thing);
    if (melted) {
        all.push_back(prize(kinds[kind].gives, kinds[kind].each * stars));
        all.push_back(prize(ITEM_TYPE::daoju, silver, silverForStar * stars));
    }
    for (const Value& one : spent)
        if (const long long number = one["n"].toLong() / (melted ? 2 : 1); number > 0)
            add(all, one.with({{"n", number}}));
    return all;
}

// Costumes are told with all that they give: physique, strength, comprehension, and the life and attack of their level.
Value baseIn(int kind, const Value& thing) {
    if (kind == Books) return thing["baseRate"];
    if (kind == Equipment) return baseOf(thing);
    if (kind != Costumes) return thing["base"];
    const Value row = design(kinds[kind].table).find(thing["resId"]);
    std::vector<Value> base;
    for (int i = 0; i < 5; ++i)
        base.push_back(row["arr_value"][i].toLong() + row["arr_addition"][i].toLong() * thing["level"].toLong());
    return base;
}

Value entryOf(int kind, const Value& thing) {
    const bool free = thing["pos"].toInt() == 0 && thing["lock"].toInt() != 1 && thing["supportPos"].toInt() == 0;
    const bool own = kind == Heroes && isOwnFigure(thing);
    return thing.with({{"id", thing["_id"]},
                       {"level", thing["floor"].toInt(thing["level"].toInt())},
                       {"refining", int(free && !own)},
                       {"reborn", int(free && !own && kind != Costumes && hasGrown(kind, thing))},
                       {"base", baseIn(kind, thing)},
                       {"cost", eachStar * starsOf(kind, thing)},
                       {"rtn", gains(kind, thing, true)},
                       {"rtnReborn", gains(kind, thing, false)}});
}

Value list(Account& account) {
    std::vector<Value::Entry> reply{{"0", ""}};
    for (int kind = 0; kind < int(std::size(kinds)); ++kind) {
        std::vector<Value> entries;
        for (const Value& thing : account.list(kinds[kind].bag))
            if (isOf(kind, thing)) entries.push_back(entryOf(kind, thing));
        reply.push_back({std::to_string(kind + 1), entries});
    }
    return Value::object(reply);
}

int kindIn(const Value& asked) {
    return std::clamp(asked["type"].toInt(), 1, int(std::size(kinds))) - 1;
}

Value melt(Account& account, const Value& asked) {
    const int kind = kindIn(asked);
    std::vector<Value> sum;
    for (const Value& id : asked["ids"]) {
        const Value entry = entryOf(kind, account.find(kinds[kind].bag, id));
        if (entry["refining"].toInt() != 1) throw Refused{-2, "it is still needed"};
        for (const Value& gain : entry["rtn"]) add(sum, gain);
        account.remove(kinds[kind].bag, id);
    }
    account.give(sum);
    return Value::object({{"0", ""}, {"1", sum}});
}

Value fullForReturned(const Value& bags) {
    return Value::object({{"0", ""}, {"1", Value::array({})}, {"3", bags}});
}
Value rebirth(Account& account, const Value& asked) {
    const int kind = kindIn(asked);
    const BAG_TYPE bag = kinds[kind].bag;
    const Value entry = entryOf(kind, account.find(bag, asked["id"]));
    if (entry["reborn"].toInt() != 1) throw Refused{-2, "it is as it was"};
    account.spend("gold", entry["cost"].toLong());
    account.give(entry["rtnReborn"]);
    std::vector<Value::Entry> young{{"level", firstLevel(bag)}, {"cls", 0}, {"curExp", 0}};
    if (entry.has("floor")) young.push_back({"floor", 1});
    if (bag == BAG_TYPE::wuxue) young.push_back({"propsN", 0});
    if (bag == BAG_TYPE::zhuangbei)
        for (const char* reforging : {"props", "propsWait", "reforgedWith"})
            young.push_back({reforging, Value::array({})});
    const Value first = design(kinds[kind].table).find(entry["resId"]);
    if (bag == BAG_TYPE::zhuangbei)
        young.insert(young.end(), {{"base", baseOf(entry.with(young))}, {"silver", first["price"]}});
    else if (bag == BAG_TYPE::xiake || bag == BAG_TYPE::chongwu)
        young.push_back({"base", first["base"]});
    if (bag == BAG_TYPE::wuxue) young.push_back({"baseRate", rateOf(entry.with(young))});
    if (bag == BAG_TYPE::chongwu) young.push_back({"skillLevels", Value::array({})});
    if (bag == BAG_TYPE::xiake)
        young.insert(young.end(), {{"star", first["star"][0]},
                                   {"shenIDAry", firstTalents(first)},
                                   {"shenLvAry", Value::array({0, 0, 0})},
                                   {"shenPt", 0}});
    account.change(bag, asked["id"], young);
    return Value::object({{"0", ""},
                          {"1", entry["rtnReborn"]},
                          {"2", Value::array({entryOf(kind, account.find(bag, asked["id"]))})},
                          {"4", account["gold"]}});
}

}  // namespace

const Answers furnaceAnswers = {
    {"furnace.flist", list}, {"furnace.furnace", melt}, {"furnace.reborn", {rebirth, fullForReturned}}};
