#include <algorithm>

#include "standin/Account.h"
#include "standin/Books.h"
#include "standin/Design.h"
#include "standin/Equipment.h"
#include "standin/Manuals.h"

// The furnace: what may go into it, and what comes out.
namespace {

struct Kind {
    BAG_TYPE bag;
    const char* table;
    int gives;  // besides silver, an item
    int each;   // for every star
};
constexpr Kind kinds[] = {
    {BAG_TYPE::xiake, "data_card_card", 7, 40},       {BAG_TYPE::zhuangbei, "data_item_item", 4011, 2},
    {BAG_TYPE::wuxue, "data_item_item", 10, 6},       {BAG_TYPE::chongwu, "data_pet_pet", 60, 3},
    {BAG_TYPE::zhuangbei, "data_item_item", 4091, 4}, {BAG_TYPE::cheats, "data_miji_miji", 19, 100},
};
constexpr int costumes = 4, silver = 2, eachStar = 20;
constexpr int silverForStar = 400;

bool isOf(int kind, const Value& thing) {
    const bool isCostume = thing["type"].toInt() == int(ITEM_TYPE::shizhuang);
    return kinds[kind].bag != BAG_TYPE::zhuangbei || isCostume == (kind == costumes);
}

int starsOf(int kind, const Value& thing) {
    const int own = design(kinds[kind].table).find(thing["resId"])["quality"].toInt(1);
    return std::max(thing["star"].toInt(own), 1);
}

int firstLevel(BAG_TYPE bag) {
    return bag == BAG_TYPE::zhuangbei || bag == BAG_TYPE::cheats ? 0 : 1;
}

bool hasGrown(int kind, const Value& thing) {
    return thing["level"].toInt() > firstLevel(kinds[kind].bag) || thing["curExp"].toLong() > 0 ||
           thing["cls"].toInt() > 0 || thing["floor"].toInt() > 1;
}

// The silver that was spent on it, or less: nobody shall gain by making it young again and again.
long long spentOn(int kind, const Value& thing) {
    enum { Heroes, Equipment, Books, Pets, Costumes };
    const Value row = design(kinds[kind].table).find(thing["resId"]);
    const int level = thing["level"].toInt(), cls = thing["cls"].toInt(), stars = starsOf(kind, thing);
    const auto at = [](const char* table, int id, const char* column, int quality) {
        const Value sums = design(table).find(id)[column];
        return sums[std::clamp(quality, 1, std::max(int(sums.size()), 1)) - 1].toLong();
    };
    const long long learnt = thing["curExp"].toLong();  // on the way to the next level
    long long spent = 0;
    if (kind == Heroes) {
        spent = at("data_carden_carden", level, "sumexp", row["star"][0].toInt()) + learnt;
        for (int each = 1; each <= cls; ++each) spent += silverForClass(row, each);
    }
    if (kind == Equipment) spent = 2 * (thing["silver"].toLong() - row["price"].toLong());
    if (kind == Books && stars > 1)
        spent = 5 * (stars - 1) *
                (at("data_kongfu_kongfu", level + 1, "sumexp", stars) - at("data_kongfu_kongfu", 2, "sumexp", stars) +
                 learnt);
    if (kind == Pets) {
        constexpr const char* columns[] = {"expThreeGather", "expFourGather", "expFiveGather", "expSixGather"};
        spent = design("data_petlevel_petlevel").find(level)[columns[std::clamp(stars, 3, 6) - 3]].toLong() + learnt;
        for (int each = 0; each < cls; ++each) spent += row["silver"][each].toLong();
    }
    if (kind == Costumes) spent = at("data_fashionup_fashionup", level, "sumcoin", stars == 5 ? 2 : 1);
    return std::max(spent, 0ll);
}

// All that was spent on it; if it is melted half of that, and what it is made of.
Value gains(int kind, const Value& thing, bool melted) {
    std::vector<Value> all;
    const int stars = starsOf(kind, thing);
    if (melted) all.push_back(Value::object({{"t", 7}, {"id", kinds[kind].gives}, {"n", kinds[kind].each * stars}}));
    const long long coins = melted ? silverForStar * stars + spentOn(kind, thing) / 2 : spentOn(kind, thing);
    if (coins > 0) all.push_back(Value::object({{"t", 7}, {"id", silver}, {"n", coins}}));
    if (kinds[kind].bag != BAG_TYPE::cheats) return all;
    for (const Value& one : studiedWith(thing))
        if (const long long number = one["n"].toLong() / (melted ? 2 : 1)) all.push_back(one.with({{"n", number}}));
    return all;
}

// Costumes are told with all that they give: physique, strength, comprehension, and the life and attack of their level.
Value baseIn(int kind, const Value& thing) {
    if (kind != costumes) return thing["base"];
    const Value row = design(kinds[kind].table).find(thing["resId"]);
    std::vector<Value> base;
    for (int i = 0; i < 5; ++i)
        base.push_back(row["arr_value"][i].toLong() + row["arr_addition"][i].toLong() * thing["level"].toLong());
    return base;
}

Value entryOf(int kind, const Value& thing) {
    const bool free = thing["pos"].toInt() == 0 && thing["lock"].toInt() != 1 && thing["supportPos"].toInt() == 0;
    const bool own = kind == 0 && isOwnFigure(thing);
    return thing.with({{"id", thing["_id"]},
                       {"level", thing["floor"].toInt(thing["level"].toInt())},
                       {"refining", int(free && !own)},
                       {"reborn", int(free && !own && kind != costumes && hasGrown(kind, thing))},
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
        for (const Value& gain : entry["rtn"]) {
            const auto known =
                std::ranges::find(sum, gain["id"].toInt(), [](const Value& one) { return one["id"].toInt(); });
            if (known == sum.end())
                sum.push_back(gain);
            else
                *known = known->with({{"n", (*known)["n"].toLong() + gain["n"].toLong()}});
        }
        account.remove(kinds[kind].bag, id);
    }
    account.give(sum);
    return Value::object({{"0", ""}, {"1", sum}});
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
    const Value first = design(kinds[kind].table).find(entry["resId"]);
    if (bag == BAG_TYPE::zhuangbei)
        young.insert(young.end(), {{"base", baseOf(entry.with(young))}, {"silver", first["price"]}});
    else if (first.has("base"))
        young.push_back({"base", first["base"]});
    if (bag == BAG_TYPE::wuxue) young.push_back({"baseRate", rateOf(entry.with(young))});
    if (bag == BAG_TYPE::chongwu) young.push_back({"skillLevels", Value::array({})});
    if (bag == BAG_TYPE::xiake)
        young.insert(young.end(), {{"star", first["star"][0]}, {"shenLvAry", Value::array({0, 0, 0})}, {"shenPt", 0}});
    account.change(bag, asked["id"], young);
    return Value::object({{"0", ""},
                          {"1", entry["rtnReborn"]},
                          {"2", Value::array({entryOf(kind, account.find(bag, asked["id"]))})},
                          {"4", account["gold"]}});
}

}  // namespace

const Answers furnaceAnswers = {{"furnace.flist", list}, {"furnace.furnace", melt}, {"furnace.reborn", rebirth}};
