#include "standin/Hero.h"

#include <algorithm>

#include "standin/Design.h"
#include "standin/LineUp.h"
#include "standin/Spares.h"

// Heroes and their growth, and the collection book.
namespace {

constexpr BAG_TYPE heroes = BAG_TYPE::xiake;
constexpr int ask = 1, silverItem = 2, soulItem = 7, levelOfPlayer = 200020, atTheTop = 200007, tooLow = 800017,
              noPoints = 200018;
constexpr int mostClasses = 10, resetCost = 50;

Value cardOf(const Value& hero) {
    return design("data_card_card").find(hero["resId"]);
}

int starAt(const Value& card, int cls) {
    return card["star"][std::min<std::ptrdiff_t>(cls, std::ptrdiff_t(card["star"].size()) - 1)].toInt(1);
}

std::vector<Value> sums(const Value& a, const Value& b) {
    std::vector<Value> all;
    for (int i = 0; i < 4; ++i) all.push_back(a[i].toLong() + b[i].toLong());
    return all;
}

void grow(Account& account, const Value& hero, int levels, int classes, const std::vector<Value::Entry>& now) {
    if (isOwnFigure(hero))
        for (const auto& [key, value] : now)
            if (key.toString() == "cls" || key.toString() == "star") account.named(key.toString()) = value;
    account.change(heroes, hero["_id"], now);
    account.strengthen(hero, levels, classes);
}

// What so many levels and classes more would add to what he is worth.
std::vector<Value> addedBy(Account& account, const Value& hero, int levels, int classes) {
    const Value grown = hero.with({{"base", sums(hero["base"], gainsOf(cardOf(hero), levels, classes))}});
    const std::vector<Value> before = worthOf(account, hero), after = worthOf(account, grown);
    std::vector<Value> more;
    for (std::size_t i = 0; i < 4; ++i) more.push_back(after[i].toLong() - before[i].toLong());
    return more;
}

Value info(Account& account, const Value& asked) {
    const Value hero = account.find(heroes, asked["cid"]), card = cardOf(hero);
    std::vector<Value> manuals;
    for (const Value& manual : account.list(BAG_TYPE::cheats))
        if (hero["pos"].toInt() > 0 && manual["pos"].toInt() == hero["pos"].toInt()) manuals.push_back(manual);
    return Value::object({{"0", ""},
                          {"1", hero.with({{"lead", card["lead"]},
                                           {"base", worthOf(account, hero)},
                                           {"relation", fatesOf(account, hero)},
                                           {"shenPt", hero["shenPt"].toInt()}})},
                          {"2", account["level"]},
                          {"3", manuals}});
}

Value lock(Account& account, const Value& asked) {
    account.change(heroes, asked["id"], {{"lock", asked["lock"].toInt()}});
    return Value::object({{"0", ""}});
}

Value levelRow(int level) {
    return design("data_carden_carden").find(level);
}

// What feeding these would make of him, or makes of him. What he learns beyond the player's level waits for him.
Value feed(Account& account, const Value& asked) {
    const std::vector<Value> ids = split(asked["cids"]);
    if (ids.empty()) throw Refused{};
    const Value hero = account.find(heroes, ids.front()), card = cardOf(hero);
    const int star = std::clamp(hero["star"].toInt(), 1, 6), before = hero["level"].toInt();
    long long gained = 0;
    for (std::size_t i = 1; i < ids.size(); ++i) {
        const Value food = account.find(heroes, ids[i]);
        if (food["pos"].toInt() || food["lock"].toInt() || food["cls"].toInt() || food["supportPos"].toInt())
            throw Refused{tooLow, "this hero is needed"};
        gained += cardOf(food)["exp"].toLong() + food["curExp"].toLong() +
                  levelRow(food["level"].toInt())["sumexp"][std::clamp(food["star"].toInt(), 1, 6) - 1].toLong();
    }
    const auto [level, exp] = levelOf(hero, hero["curExp"].toLong() + gained, account["level"].toInt());
    const std::vector<Value> more = addedBy(account, hero, level - before, 0);
    const bool done = asked["op"].toInt() != ask;
    if (done) {
        if (before >= account["level"].toInt()) throw Refused{levelOfPlayer};
        account.spend("silver", gained);
        account.did("train", 1);
        grow(account, hero, level - before, 0, {{"level", level}, {"curExp", exp}});
        account.remove(heroes, std::vector<Value>(ids.begin() + 1, ids.end()));
    }
    return Value::object({{"0", ""},
                          {"1", hero.with({{"id", hero["_id"]},
                                           {"base", worthOf(account, done ? account.find(heroes, hero["_id"]) : hero)},
                                           {"add", done ? addedBy(account, hero, 0, 0) : more},
                                           {"cost", done ? 0 : gained},
                                           {"curLv", done ? level : before},
                                           {"lv", level},
                                           {"curExp", done ? exp : hero["curExp"].toLong()},
                                           {"exp", exp},
                                           {"limit", levelRow(level)["exp"][star - 1]}})},
                          {"2", account["silver"]}});
}

// Each step is a level; what he has gathered in the last one counts in the next.
Value feedSouls(Account& account, const Value& asked) {
    const auto soulsFor = [&](const Value& hero) {
        const int star = std::clamp(hero["star"].toInt(), 1, 6);
        return std::max(levelRow(hero["level"].toInt())["exp"][star - 1].toLong() / 2, 1ll);
    };
    Value hero = account.find(heroes, asked["id"]);
    const Value card = cardOf(hero);
    for (int step = 0; asked["op"].toInt() != ask && step < asked["n"].toInt(1); ++step) {
        const bool possible = hero["level"].toInt() < account["level"].toInt() &&
                              account["soul"].toLong() >= soulsFor(hero) &&
                              account["silver"].toLong() >= soulsFor(hero) * 2;
        if (!possible && step > 0) break;
        if (hero["level"].toInt() >= account["level"].toInt()) throw Refused{levelOfPlayer};
        account.take(soulItem, soulsFor(hero));
        account.spend("silver", soulsFor(hero) * 2);
        account.did("train", 1);
        grow(account, hero, 1, 0, {{"level", hero["level"].toInt() + 1}});
        hero = account.find(heroes, asked["id"]);
    }
    return Value::object({{"0", ""},
                          {"1", hero.with({{"id", hero["_id"]},
                                           {"base", worthOf(account, hero)},
                                           {"add", addedBy(account, hero, 1, 0)},
                                           {"cost", soulsFor(hero) * 2},
                                           {"lv", hero["level"]},
                                           {"exp", soulsFor(hero) * 2},
                                           {"hun", Value::array({account["soul"], soulsFor(hero)})}})},
                          {"2", account["silver"]}});
}

// The materials of a step, and how many of each there are.
std::vector<Value> materialsFor(Account& account, const Value& hero, int cls) {
    std::vector<Value> all;
    for (const Value& one : materialsFor(hero, cls)) {
        const bool isHero = one["t"].toInt() == int(ITEM_TYPE::xiake);
        const Value there = isHero ? Value(sparesOf(account, ITEM_TYPE::xiake, one["id"].toInt(), hero["_id"]).size())
                                   : Value(account.count(one["id"].toInt()));
        all.push_back(Value::object({{"id", one["id"]}, {"t", one["t"]}, {"n1", one["n"]}, {"n2", there}}));
    }
    return all;
}

Value lineOf(const Value& talent) {
    const Value line = design("data_talent_talent").find(talent)["shentong"];
    return design("data_shentong_shentong").find(line);
}

// The first level of a talent comes by itself with the class that it needs.
std::vector<Value> talentsAt(const Value& hero, int cls) {
    std::vector<Value> levels;
    for (int place = 0; place < int(hero["shenIDAry"].size()); ++place) {
        const bool opens = lineOf(hero["shenIDAry"][place])["arr_cond"][0].toInt() <= cls;
        levels.push_back(std::max(hero["shenLvAry"][place].toInt(), opens ? 1 : 0));
    }
    return levels;
}

Value advance(Account& account, const Value& asked) {
    Value hero = account.find(heroes, asked["id"]);
    const Value card = cardOf(hero);
    const auto next = [&] { return hero["cls"].toInt() + 1; };
    const auto silver = [&] { return silverForClass(card, next()); };
    std::vector<Value> used;
    if (asked["op"].toInt() != ask) {
        if (next() > mostClasses) throw Refused{atTheTop};
        const Value gate = design("data_jinjie_jinjie").find(next());
        if (hero["level"].toInt() < gate["level"][isOwnFigure(hero) ? 0 : 1].toInt()) throw Refused{tooLow};
        const std::vector<Value> materials = materialsFor(account, hero, next());
        for (const Value& one : materials)
            if (one["n2"].toLong() < one["n1"].toLong()) throw Refused{noPoints};
        account.spend("silver", silver());
        for (const Value& one : materials) {
            if (one["t"].toInt() != int(ITEM_TYPE::xiake)) {
                account.take(one["id"].toInt(), one["n1"].toLong());
                continue;
            }
            used = sparesOf(account, ITEM_TYPE::xiake, one["id"].toInt(), hero["_id"]);
            used.resize(std::size_t(one["n1"].toInt()));
            account.remove(heroes, used);
        }
        grow(account, hero, 0, 1,
             {{"cls", next()},
              {"star", starAt(card, next())},
              {"shenLvAry", talentsAt(hero, next())},
              {"shenPt", hero["shenPt"].toInt() + card["arr_point"][next() - 1].toInt()}});
        hero = account.find(heroes, asked["id"]);
    }
    const auto told = [&](int cls, const Value& base) {
        return Value::object({{"id", hero["_id"]},
                              {"resId", hero["resId"]},
                              {"cls", cls},
                              {"star", starAt(card, cls)},
                              {"lv", hero["level"]},
                              {"base", base}});
    };
    const bool last = next() > mostClasses;
    return Value::object({{"0", ""},
                          {"1", last ? 0 : 1},
                          {"2", told(hero["cls"].toInt(), worthOf(account, hero))},
                          {"3", last ? Value::object({{"resId", hero["resId"]}})
                                     : told(next(), sums(worthOf(account, hero), addedBy(account, hero, 0, 1)))},
                          {"4", last ? std::vector<Value>() : materialsFor(account, hero, next())},
                          {"5", last ? 0 : silver()},
                          {"8", used},
                          {"9", hero["shenIDAry"]}});
}

Value talents(const std::vector<Value>& ids, const std::vector<Value>& levels, int points) {
    return Value::object({{"0", ""}, {"1", ids}, {"2", levels}, {"3", points}});
}

Value raiseTalent(Account& account, const Value& asked) {
    const Value hero = account.find(heroes, asked["id"]);
    const int place = asked["ind"].toInt(), level = hero["shenLvAry"][place].toInt();
    const Value line = lineOf(hero["shenIDAry"][place]);
    const int points = level > 0 ? line["arr_point"][level - 1].toInt() : 0;
    if (level >= int(line["arr_talent"].size()) || line["arr_cond"][level].toInt() > hero["cls"].toInt())
        throw Refused{tooLow};
    if (hero["shenPt"].toInt() < points) throw Refused{noPoints};
    std::vector<Value> ids(hero["shenIDAry"].begin(), hero["shenIDAry"].end());
    std::vector<Value> levels(hero["shenLvAry"].begin(), hero["shenLvAry"].end());
    ids.at(std::size_t(place)) = line["arr_talent"][level];
    levels.at(std::size_t(place)) = level + 1;
    const int left = hero["shenPt"].toInt() - points;
    changeLineUp(account, [&] {
        account.change(heroes, hero["_id"], {{"shenIDAry", ids}, {"shenLvAry", levels}, {"shenPt", left}});
    });
    return Value::object({{"0", ""}, {"1", ids[std::size_t(place)]}, {"2", level + 1}, {"3", left}});
}

Value resetTalents(Account& account, const Value& asked) {
    const Value hero = account.find(heroes, asked["id"]);
    if (std::ranges::none_of(hero["shenLvAry"], [](const Value& level) { return level.toInt() > 1; }))
        throw Refused{0, "尚未升级神通，无需重置"};
    account.spend("gold", resetCost);
    std::vector<Value> ids, levels;
    int points = hero["shenPt"].toInt();
    for (int place = 0; place < int(hero["shenIDAry"].size()); ++place) {
        const Value line = lineOf(hero["shenIDAry"][place]);
        const int level = hero["shenLvAry"][place].toInt();
        for (int i = 1; i < level; ++i) points += line["arr_point"][i - 1].toInt();
        ids.push_back(line["arr_talent"][0]);
        levels.push_back(std::min(level, 1));
    }
    changeLineUp(account, [&] {
        account.change(heroes, hero["_id"], {{"shenIDAry", ids}, {"shenLvAry", levels}, {"shenPt", points}});
    });
    return talents(ids, levels, points);
}

Value sell(Account& account, const Value& asked) {
    long long silver = 0;
    for (const Value& id : split(asked["cids"])) {
        const Value hero = account.find(heroes, id), card = cardOf(hero);
        if (hero["pos"].toInt() || hero["supportPos"].toInt() || hero["lock"].toInt() || hero["cls"].toInt() ||
            card["sale"].toInt() != 1)
            throw Refused{tooLow, "this hero cannot be sold"};
        silver += card["price"].toLong();
        account.remove(heroes, id);
    }
    account["silver"] = account["silver"].toLong() + silver;
    return Value::object({{"0", ""}, {"1", Value::array({silver, account["silver"]})}});
}

// Whatever he owns now counts as collected, with what he had before.
Value book(Account& account) {
    const auto collected = [&](Name key, BAG_TYPE bag) {
        std::vector<Value> ids(account[key].begin(), account[key].end());
        for (const Value& thing : account.list(bag))
            if (std::ranges::none_of(ids, [&](const Value& id) { return id.toInt() == thing["resId"].toInt(); }))
                ids.push_back(thing["resId"]);
        account[key] = ids;
        return ids;
    };
    return Value::object({{"0", ""},
                          {"card", collected("knownHeroes", heroes)},
                          {"equip", collected("knownEquipment", BAG_TYPE::zhuangbei)},
                          {"gong", collected("knownBooks", BAG_TYPE::wuxue)},
                          {"cheats", collected("knownManuals", BAG_TYPE::cheats)},
                          {"pet", collected("knownPets", BAG_TYPE::chongwu)}});
}

}  // namespace

std::vector<Value> firstTalents(const Value& card) {
    std::vector<Value> talents;
    for (const Value& group : card["talent"]) talents.push_back(group.toInt() * 10 + 1);
    return talents;
}

// Iron, and wood or silk, or jade for the player himself. Simple people need one of their own kind.
std::vector<Value> materialsFor(const Value& hero, int cls) {
    constexpr int iron = 201, wood = 204, best = 2, jade = 211;
    const bool own = isOwnFigure(hero);
    if (own && cls == 1) return {};  // a lesson
    const int grade = std::min((cls - 1) / 3, best);
    std::vector<Value> all = {prize(ITEM_TYPE::cailiao, iron + grade, 4 * cls)};
    if (own && grade == best)
        all.push_back(prize(ITEM_TYPE::cailiao, jade, cls));
    else if (cls > 1)
        all.push_back(prize(ITEM_TYPE::cailiao, wood + grade, 2 * cls));
    if (starAt(cardOf(hero), cls - 1) <= 2 && !own) all.push_back(prize(ITEM_TYPE::xiake, hero["resId"], 1));
    return all;
}

// Whatever he has learnt counts as if souls had taught him: they are half of the silver.
std::vector<Value> trainedWith(const Value& hero) {
    const Value card = cardOf(hero);
    const int star = std::clamp(card["star"][0].toInt(), 1, 6);
    const long long learnt = levelRow(hero["level"].toInt())["sumexp"][star - 1].toLong() + hero["curExp"].toLong();
    std::vector<Value> all = {prize(ITEM_TYPE::daoju, silverItem, learnt),
                              prize(ITEM_TYPE::daoju, soulItem, learnt / 2)};
    for (int cls = 1; cls <= hero["cls"].toInt(); ++cls) {
        all.push_back(prize(ITEM_TYPE::daoju, silverItem, silverForClass(card, cls)));
        std::ranges::copy(materialsFor(hero, cls), std::back_inserter(all));
    }
    return all;
}

const Answers heroAnswers = {
    {"card.msg", info},
    {"card.lock", lock},
    {"card.lvUp", feed},
    {"card.soulUp", feedSouls},
    {"card.clsUp", advance},
    {"card.shenUp", raiseTalent},
    {"card.shenReset", resetTalents},
    {"card.sell", sell},
    {"handbook.getAll", book},
};
