#include "standin/Pets.h"

#include <algorithm>

#include "standin/Account.h"
#include "standin/Design.h"
#include "standin/LineUp.h"
#include "standin/Spares.h"

// Pets: feeding, ranks, skills, locking and selling.
namespace {

constexpr BagKind bag = BagKind::Pet;
constexpr int ask = 1, silverItem = 2, food = 60, eachFood = 10000, mostFoods = 5, souls = 7, highestSkill = 40;
constexpr int notNow = 300001, noSkillFood = 210033, noMaterials = 200018, atTheTop = 3385001;

Json rowOf(const Json& pet) {
    return designTable("data_pet_pet").find(pet["resId"]);
}

Json info(Account& account, const Json& id) {
    return account.findItem(bag, id);
}

std::vector<Json> difference(const Json& after, const Json& before) {
    std::vector<Json> all;
    for (int i = 0; i < 4; ++i) all.push_back(after["base"][i].toDouble() - before["base"][i].toDouble());
    return all;
}

bool isNeeded(const Json& pet) {
    return pet["pos"].toInt() > 0 || pet["lock"].toInt() == 1;
}

long long expFor(const Json& pet, int level) {
    constexpr const char* columns[] = {"expThree", "expFour", "expFive", "expSix"};
    return designTable("data_petlevel_petlevel")
        .find(level)[columns[std::clamp(pet["star"].toInt(), 3, 6) - 3]]
        .toLong();
}

Json lock(Account& account, const Json& asked) {
    for (const Json& id : splitIds(asked["cids"])) account.changeItem(bag, id, {{"lock", asked["lock"].toInt()}});
    return Json::object({{"0", ""}});
}

Json sell(Account& account, const Json& asked) {
    long long silver = 0;
    for (const Json& id : splitIds(asked["cids"])) {
        const Json pet = info(account, id);
        const long long price = rowOf(pet)["price"].toLong();
        if (isNeeded(pet) || price == 0) throw RequestRefused{notNow, "this pet cannot be sold"};
        silver += price;
        account.removeItems(bag, id);
    }
    account["silver"] = account["silver"].toLong() + silver;
    return Json::object({{"0", ""}, {"show", silver}, {"silver", account["silver"]}});
}

// Feeds a pet, or only previews the result.
Json feed(Account& account, const Json& asked) {
    const Json pet = info(account, asked["petId"]);
    const int count = asked["count"].toInt(), before = pet["level"].toInt();
    const int top = std::min(rowOf(pet)["maxLevel"].toInt(), account["level"].toInt());
    const long long gained = (long long)count * eachFood;
    if (count < 0 || count > mostFoods || count > account.itemCount(food))
        throw RequestRefused{notNow, "so much is not there"};
    int level = before;
    long long exp = pet["curExp"].toLong() + gained;
    for (; level < top && exp >= expFor(pet, level); ++level) exp -= expFor(pet, level);
    exp = std::min(exp, expFor(pet, level));
    const Json after = petWithDerivedValues(pet.with({{"level", level}, {"curExp", exp}}));
    const bool done = asked["op"].toInt() != ask;
    if (done) {
        if (count == 0) throw RequestRefused{notNow};
        if (before >= top) throw RequestRefused{notNow, "it cannot outgrow its master"};
        account.pay("silver", gained);
        account.takeItems(food, count);
        changeLineUp(account, [&] { account.changeItem(bag, pet["_id"], {{"level", level}, {"curExp", exp}}); });
    }
    return Json::object({{"0", ""},
                         {"base", done ? after["base"] : pet["base"]},
                         {"add", done ? difference(after, after) : difference(after, pet)},
                         {"cost", done ? 0 : gained},
                         {"curLv", before},
                         {"lv", level},
                         {"curExp", done ? exp : pet["curExp"].toLong()},
                         {"exp", done ? exp : gained},
                         {"star", pet["star"]},
                         {"itemCount", account.itemCount(food)},
                         {"baseRate", done ? after["baseRate"] : pet["baseRate"]}});
}

// The cost of a skill's next level, in souls ("item1") or silver ("item2").
long long lessonFor(const Json& skill, const char* kind, long long level) {
    return level * level * skill[kind][0].toLong() + level * skill[kind][1].toLong();
}

Json skillFood(Account& account) {
    return Json::object({{"0", ""}, {"sklItemId", souls}, {"sklSize", account.itemCount(souls)}});
}

Json teach(Account& account, const Json& asked) {
    const Json pet = info(account, asked["id"]), skill = designTable("data_petskill_petskill").find(asked["sklId"]);
    const Json known = pet["skills"], learnt = pet["skillLevels"];
    std::vector<Json> levels(learnt.begin(), learnt.end());
    std::size_t place = 0;
    while (place < known.size() && known[std::ptrdiff_t(place)].toInt() != asked["sklId"].toInt()) ++place;
    if (place == known.size()) throw RequestRefused{notNow, "it has not learnt that"};
    Json& level = levels.at(place);
    const long long now = level.toLong();
    const Json gates = skill["levels"];
    const int needed = gates[std::min<std::ptrdiff_t>(now, std::ptrdiff_t(gates.size()) - 1)].toInt();
    if (now >= highestSkill || pet["level"].toInt() < needed) throw RequestRefused{notNow, "not yet"};
    if (account.itemCount(souls) < lessonFor(skill, "item1", now)) throw RequestRefused{noSkillFood};
    account.pay("silver", lessonFor(skill, "item2", now));
    account.takeItems(souls, lessonFor(skill, "item1", now));
    level = now + 1;
    changeLineUp(account, [&] { account.changeItem(bag, pet["_id"], {{"skillLevels", levels}}); });
    return Json::object({{"0", ""},
                         {"errCode", 0},
                         {"silver", account["silver"]},
                         {"pet", Json::object({{"_id", pet["_id"]}, {"skillLevels", levels}})}});
}

// The materials for the step from a rank to the next, by their place on the page.
std::vector<std::pair<const char*, Json>> needsOf(const Json& pet, int cls) {
    const Json row = rowOf(pet);
    std::vector<std::pair<const char*, Json>> all;
    for (const char* which : {"1", "2", "3"})
        if (const int item = row[std::string("item") + which][cls].toInt())
            all.emplace_back(which, itemRecord(item, row[std::string("number") + which][cls].toLong()));
    if (const int kind = row["card"][cls].toInt())
        all.emplace_back("4", itemRecord(ItemKind::Pet, kind, row["number"][cls].toLong()));
    return all;
}

std::vector<Json::Entry> materialsFor(const Account& account, const Json& pet) {
    std::vector<Json::Entry> all;
    for (const auto& [place, one] : needsOf(pet, pet["cls"].toInt())) {
        const int id = one["id"].toInt();
        const bool isPet = one["t"].toInt() == int(ItemKind::Pet);
        const long long there =
            isPet ? std::ssize(usableItems(account, ItemKind::Pet, id, pet["_id"])) : account.itemCount(id);
        all.push_back(
            {place, Json::object({{"id", id}, {"type", one["t"]}, {"number", one["n"]}, {"currentNumber", there}})});
    }
    return all;
}

Json advance(Account& account, const Json& asked) {
    const Json pet = info(account, asked["id"]), row = rowOf(pet);
    const int cls = pet["cls"].toInt();
    const bool last = cls >= int(row["evoLimit"].size());
    const Json after = petWithDerivedValues(pet.with({{"cls", cls + 1}}));
    if (asked["op"].toInt() == ask)
        return Json::object({{"0", ""},
                             {"showType", int(last)},
                             {"add", last ? difference(pet, pet) : difference(after, pet)},
                             {"costSilver", last ? Json(0) : row["silver"][cls]},
                             {"itemAry", last ? Json::object({}) : Json::object(materialsFor(account, pet))}});
    if (last) throw RequestRefused{atTheTop};
    if (pet["level"].toInt() < row["evoLimit"][cls].toInt()) throw RequestRefused{notNow, "it is too young"};
    std::vector<Json> used;
    const std::vector<Json::Entry> materials = materialsFor(account, pet);
    for (const auto& [place, one] : materials)
        if (one["currentNumber"].toLong() < one["number"].toLong()) throw RequestRefused{noMaterials};
    account.pay("silver", row["silver"][cls].toLong());
    for (const auto& [place, one] : materials) {
        if (ItemKind(one["type"].toInt()) != ItemKind::Pet) {
            account.takeItems(one["id"].toInt(), one["number"].toLong());
            continue;
        }
        used = usableItems(account, ItemKind::Pet, one["id"].toInt(), pet["_id"]);
        used.resize(std::size_t(one["number"].toInt()));
        account.removeItems(bag, used);
    }
    changeLineUp(account, [&] { account.changeItem(bag, pet["_id"], {{"cls", cls + 1}}); });
    return Json::object({{"0", ""}, {"curPet", info(account, pet["_id"])}, {"removePetId", used}});
}

}  // namespace

Json petWithDerivedValues(const Json& pet) {
    const Json row = rowOf(pet);
    const int cls = pet["cls"].toInt(), level = pet["level"].toInt(1);
    std::vector<Json> rate, added, sums, skills, levels;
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

// The tables of pets have shares in percent, bonuses in ten thousandths.
Bonuses petBonuses(const Json& pet) {
    const Json row = rowOf(pet), grown = petWithDerivedValues(pet);
    Bonuses all;
    const auto add = [&all](const Json& property, double value) {
        const bool isShare = designTable("data_item_nature").find(property)["type"].toInt() == 2;
        all.emplace_back(property.toInt(), isShare ? value * 100 : value);
    };
    for (int i = 0; i < 4; ++i) add(21 + i, grown["base"][i].toDouble());
    for (int i = 0; i < int(grown["skills"].size()); ++i) {
        const Json skill = designTable("data_petskill_petskill").find(grown["skills"][i]);
        add(skill["type"], skill["base"].toDouble() + (grown["skillLevels"][i].toInt() - 1) * skill["add"].toDouble());
    }
    const int cls = pet["cls"].toInt();
    if (grown["fateState"].toInt() == 1)
        for (const Json& property : row["fateType"])
            add(property, row["fateBase"].toDouble() + (cls > 0 ? row["fateAdd"][cls - 1].toDouble() : 0));
    return all;
}

std::vector<Json> petTrainingCosts(const Json& pet) {
    constexpr const char* columns[] = {"expThreeGather", "expFourGather", "expFiveGather", "expSixGather"};
    const Json row = rowOf(pet), grown = petWithDerivedValues(pet);
    const long long eaten =
        pet["curExp"].toLong() + designTable("data_petlevel_petlevel")
                                     .find(pet["level"])[columns[std::clamp(row["star"].toInt(), 3, 6) - 3]]
                                     .toLong();
    std::vector<Json> all = {itemRecord(ItemKind::Prop, silverItem, eaten), itemRecord(food, eaten / eachFood)};
    for (int cls = 0; cls < pet["cls"].toInt(); ++cls) {
        all.push_back(itemRecord(ItemKind::Prop, silverItem, row["silver"][cls].toLong()));
        for (const auto& [place, one] : needsOf(pet, cls)) all.push_back(one);
    }
    for (int i = 0; i < int(grown["skills"].size()); ++i) {
        const Json skill = designTable("data_petskill_petskill").find(grown["skills"][i]);
        for (int level = 1; level < grown["skillLevels"][i].toInt(); ++level) {
            all.push_back(itemRecord(ItemKind::Prop, silverItem, lessonFor(skill, "item2", level)));
            all.push_back(itemRecord(ItemKind::Prop, souls, lessonFor(skill, "item1", level)));
        }
    }
    return all;
}

const HandlerRegistration petsAnswers = {{"pet.lock", lock},      {"pet.sell", sell},
                                         {"pet.lvUp", feed},      {"pet.clsItemInfo", skillFood},
                                         {"pet.upPetSkl", teach}, {"pet.clsUp", advance}};
