#include "standin/Pets.h"

#include <algorithm>

#include "standin/Account.h"
#include "standin/Design.h"
#include "standin/LineUp.h"
#include "standin/Spares.h"

// Pets are fed, advanced, taught, locked and sold.
namespace {

constexpr BAG_TYPE bag = BAG_TYPE::chongwu;
constexpr int ask = 1, silverItem = 2, food = 60, eachFood = 10000, mostFoods = 5, souls = 7, highestSkill = 40;
constexpr int notNow = 300001, noSkillFood = 210033, noMaterials = 200018, atTheTop = 3385001;

Value rowOf(const Value& pet) {
    return design("data_pet_pet").find(pet["resId"]);
}

Value info(Account& account, const Value& id) {
    return account.find(bag, id);
}

std::vector<Value> difference(const Value& after, const Value& before) {
    std::vector<Value> all;
    for (int i = 0; i < 4; ++i) all.push_back(after["base"][i].toDouble() - before["base"][i].toDouble());
    return all;
}

bool isNeeded(const Value& pet) {
    return pet["pos"].toInt() > 0 || pet["lock"].toInt() == 1;
}

long long expFor(const Value& pet, int level) {
    constexpr const char* columns[] = {"expThree", "expFour", "expFive", "expSix"};
    return design("data_petlevel_petlevel").find(level)[columns[std::clamp(pet["star"].toInt(), 3, 6) - 3]].toLong();
}

Value lock(Account& account, const Value& asked) {
    for (const Value& id : split(asked["cids"])) account.change(bag, id, {{"lock", asked["lock"].toInt()}});
    return Value::object({{"0", ""}});
}

Value sell(Account& account, const Value& asked) {
    long long silver = 0;
    for (const Value& id : split(asked["cids"])) {
        const Value pet = info(account, id);
        const long long price = rowOf(pet)["price"].toLong();
        if (isNeeded(pet) || price == 0) throw Refused{notNow, "this pet cannot be sold"};
        silver += price;
        account.remove(bag, id);
    }
    account["silver"] = account["silver"].toLong() + silver;
    return Value::object({{"0", ""}, {"show", silver}, {"silver", account["silver"]}});
}

// What so much food would make of it, or makes of it.
Value feed(Account& account, const Value& asked) {
    const Value pet = info(account, asked["petId"]);
    const int count = asked["count"].toInt(), before = pet["level"].toInt();
    const int top = std::min(rowOf(pet)["maxLevel"].toInt(), account["level"].toInt());
    const long long gained = (long long)count * eachFood;
    if (count < 0 || count > mostFoods || count > account.count(food)) throw Refused{notNow, "so much is not there"};
    int level = before;
    long long exp = pet["curExp"].toLong() + gained;
    for (; level < top && exp >= expFor(pet, level); ++level) exp -= expFor(pet, level);
    exp = std::min(exp, expFor(pet, level));
    const Value after = grownPet(pet.with({{"level", level}, {"curExp", exp}}));
    const bool done = asked["op"].toInt() != ask;
    if (done) {
        if (count == 0) throw Refused{notNow};
        if (before >= top) throw Refused{notNow, "it cannot outgrow its master"};
        account.spend("silver", gained);
        account.take(food, count);
        changeLineUp(account, [&] { account.change(bag, pet["_id"], {{"level", level}, {"curExp", exp}}); });
    }
    return Value::object({{"0", ""},
                          {"base", done ? after["base"] : pet["base"]},
                          {"add", done ? difference(after, after) : difference(after, pet)},
                          {"cost", done ? 0 : gained},
                          {"curLv", before},
                          {"lv", level},
                          {"curExp", done ? exp : pet["curExp"].toLong()},
                          {"exp", done ? exp : gained},
                          {"star", pet["star"]},
                          {"itemCount", account.count(food)},
                          {"baseRate", done ? after["baseRate"] : pet["baseRate"]}});
}

// What the next level of a skill takes, in souls ("item1") or silver ("item2").
long long lessonFor(const Value& skill, const char* kind, long long level) {
    return level * level * skill[kind][0].toLong() + level * skill[kind][1].toLong();
}

Value skillFood(Account& account) {
    return Value::object({{"0", ""}, {"sklItemId", souls}, {"sklSize", account.count(souls)}});
}

Value teach(Account& account, const Value& asked) {
    const Value pet = info(account, asked["id"]), skill = design("data_petskill_petskill").find(asked["sklId"]);
    const Value known = pet["skills"], learnt = pet["skillLevels"];
    std::vector<Value> levels(learnt.begin(), learnt.end());
    std::size_t place = 0;
    while (place < known.size() && known[std::ptrdiff_t(place)].toInt() != asked["sklId"].toInt()) ++place;
    if (place == known.size()) throw Refused{notNow, "it has not learnt that"};
    Value& level = levels.at(place);
    const long long now = level.toLong();
    const Value gates = skill["levels"];
    const int needed = gates[std::min<std::ptrdiff_t>(now, std::ptrdiff_t(gates.size()) - 1)].toInt();
    if (now >= highestSkill || pet["level"].toInt() < needed) throw Refused{notNow, "not yet"};
    if (account.count(souls) < lessonFor(skill, "item1", now)) throw Refused{noSkillFood};
    account.spend("silver", lessonFor(skill, "item2", now));
    account.take(souls, lessonFor(skill, "item1", now));
    level = now + 1;
    changeLineUp(account, [&] { account.change(bag, pet["_id"], {{"skillLevels", levels}}); });
    return Value::object({{"0", ""},
                          {"errCode", 0},
                          {"silver", account["silver"]},
                          {"pet", Value::object({{"_id", pet["_id"]}, {"skillLevels", levels}})}});
}

// What the step from a class takes, by its place on the page.
std::vector<std::pair<const char*, Value>> needsOf(const Value& pet, int cls) {
    const Value row = rowOf(pet);
    std::vector<std::pair<const char*, Value>> all;
    for (const char* which : {"1", "2", "3"})
        if (const int item = row[std::string("item") + which][cls].toInt())
            all.emplace_back(which, prize(item, row[std::string("number") + which][cls].toLong()));
    if (const int kind = row["card"][cls].toInt())
        all.emplace_back("4", prize(ITEM_TYPE::chongwu, kind, row["number"][cls].toLong()));
    return all;
}

std::vector<Value::Entry> materialsFor(const Account& account, const Value& pet) {
    std::vector<Value::Entry> all;
    for (const auto& [place, one] : needsOf(pet, pet["cls"].toInt())) {
        const int id = one["id"].toInt();
        const bool isPet = one["t"].toInt() == int(ITEM_TYPE::chongwu);
        const long long there =
            isPet ? std::ssize(sparesOf(account, ITEM_TYPE::chongwu, id, pet["_id"])) : account.count(id);
        all.push_back(
            {place, Value::object({{"id", id}, {"type", one["t"]}, {"number", one["n"]}, {"currentNumber", there}})});
    }
    return all;
}

Value advance(Account& account, const Value& asked) {
    const Value pet = info(account, asked["id"]), row = rowOf(pet);
    const int cls = pet["cls"].toInt();
    const bool last = cls >= int(row["evoLimit"].size());
    const Value after = grownPet(pet.with({{"cls", cls + 1}}));
    if (asked["op"].toInt() == ask)
        return Value::object({{"0", ""},
                              {"showType", int(last)},
                              {"add", last ? difference(pet, pet) : difference(after, pet)},
                              {"costSilver", last ? Value(0) : row["silver"][cls]},
                              {"itemAry", last ? Value::object({}) : Value::object(materialsFor(account, pet))}});
    if (last) throw Refused{atTheTop};
    if (pet["level"].toInt() < row["evoLimit"][cls].toInt()) throw Refused{notNow, "it is too young"};
    std::vector<Value> used;
    const std::vector<Value::Entry> materials = materialsFor(account, pet);
    for (const auto& [place, one] : materials)
        if (one["currentNumber"].toLong() < one["number"].toLong()) throw Refused{noMaterials};
    account.spend("silver", row["silver"][cls].toLong());
    for (const auto& [place, one] : materials) {
        if (ITEM_TYPE(one["type"].toInt()) != ITEM_TYPE::chongwu) {
            account.take(one["id"].toInt(), one["number"].toLong());
            continue;
        }
        used = sparesOf(account, ITEM_TYPE::chongwu, one["id"].toInt(), pet["_id"]);
        used.resize(std::size_t(one["number"].toInt()));
        account.remove(bag, used);
    }
    changeLineUp(account, [&] { account.change(bag, pet["_id"], {{"cls", cls + 1}}); });
    return Value::object({{"0", ""}, {"curPet", info(account, pet["_id"])}, {"removePetId", used}});
}

}  // namespace

Value grownPet(const Value& pet) {
    const Value row = rowOf(pet);
    const int cls = pet["cls"].toInt(), level = pet["level"].toInt(1);
    std::vector<Value> rate, added, sums, skills, levels;
    for (int i = 0; i < 4; ++i) {
        rate.push_back(row["base"][i].toDouble() + row["levelAdd"][i].toDouble() * (level - 1));
        added.push_back(row["evoluteAdd"][i].toDouble() * cls);
        sums.push_back(rate.back().toDouble() + added.back().toDouble());
    }
    for (int i = 0; i < int(row["skills"].size()); ++i) {
        if (row["skills"][i].toInt() == 0 || cls < row["skillAdd"][i].toInt()) continue;
        levels.push_back(std::max(pet["skillLevels"][std::ptrdiff_t(skills.size())].toInt(), 1));
        skills.push_back(row["skills"][i]);
    }
    return pet.with({{"baseRate", rate},
                     {"addBaseRate", added},
                     {"base", sums},
                     {"skills", skills},
                     {"skillLevels", levels},
                     {"fateState", int(pet["cid"].toInt() > 0 && isAmong(row["fatePerson"], pet["cid"]))}});
}

// The tables of pets tell shares in percent.
Gifts petGives(const Value& pet) {
    const Value row = rowOf(pet), grown = grownPet(pet);
    Gifts all;
    const auto add = [&all](const Value& property, double value) {
        const bool isShare = design("data_item_nature").find(property)["type"].toInt() == 2;
        all.emplace_back(property.toInt(), isShare ? value * 100 : value);
    };
    for (int i = 0; i < 4; ++i) add(21 + i, grown["base"][i].toDouble());
    for (int i = 0; i < int(grown["skills"].size()); ++i) {
        const Value skill = design("data_petskill_petskill").find(grown["skills"][i]);
        add(skill["type"], skill["base"].toDouble() + (grown["skillLevels"][i].toInt() - 1) * skill["add"].toDouble());
    }
    const int cls = pet["cls"].toInt();
    if (grown["fateState"].toInt() == 1)
        for (const Value& property : row["fateType"])
            add(property, row["fateBase"].toDouble() + (cls > 0 ? row["fateAdd"][cls - 1].toDouble() : 0));
    return all;
}

std::vector<Value> raisedWith(const Value& pet) {
    constexpr const char* columns[] = {"expThreeGather", "expFourGather", "expFiveGather", "expSixGather"};
    const Value row = rowOf(pet), grown = grownPet(pet);
    const long long eaten =
        pet["curExp"].toLong() + design("data_petlevel_petlevel")
                                     .find(pet["level"])[columns[std::clamp(row["star"].toInt(), 3, 6) - 3]]
                                     .toLong();
    std::vector<Value> all = {prize(ITEM_TYPE::daoju, silverItem, eaten), prize(food, eaten / eachFood)};
    for (int cls = 0; cls < pet["cls"].toInt(); ++cls) {
        all.push_back(prize(ITEM_TYPE::daoju, silverItem, row["silver"][cls].toLong()));
        for (const auto& [place, one] : needsOf(pet, cls)) all.push_back(one);
    }
    for (int i = 0; i < int(grown["skills"].size()); ++i) {
        const Value skill = design("data_petskill_petskill").find(grown["skills"][i]);
        for (int level = 1; level < grown["skillLevels"][i].toInt(); ++level) {
            all.push_back(prize(ITEM_TYPE::daoju, silverItem, lessonFor(skill, "item2", level)));
            all.push_back(prize(ITEM_TYPE::daoju, souls, lessonFor(skill, "item1", level)));
        }
    }
    return all;
}

const Answers petsAnswers = {{"pet.lock", lock},      {"pet.sell", sell},
                             {"pet.lvUp", feed},      {"pet.clsItemInfo", skillFood},
                             {"pet.upPetSkl", teach}, {"pet.clsUp", advance}};
