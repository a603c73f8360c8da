#include "game/Pet/Pets.h"

#include <cmath>

#include "data/Player.h"
#include "data/Rank.h"
#include "data/Tables.h"
#include "data/Training.h"
#include "game/Owned/Growth.h"

List<Ware> petsToSell() {
    List<Ware> wares;
    for (const Owned& pet : ranked(spares(player().pets().all())))
        if (const long long price = pet.row()["price"].toLong(); price > 0) wares.push_back(wareOf(pet, price));
    return wares;
}

Owned petOfKind(int kind) {
    const Value row = Thing{.kind = ITEM_TYPE::chongwu, .id = kind}.row();
    return Owned(ITEM_TYPE::chongwu, Value::object({{"resId", kind},
                                                    {"level", 1},
                                                    {"star", row["star"]},
                                                    {"baseRate", row["base"]},
                                                    {"skills", row["skills"]},
                                                    {"skillLevels", Value::array({1, 1, 1, 1})}}));
}

int highestLevelOf(const Owned& pet) {
    return std::min(pet.row()["maxLevel"].toInt(), player().level());
}

long long expAfter(int level, int stars) {
    constexpr const char* columns[] = {"expThree", "expFour", "expFive", "expSix"};
    return table("data_petlevel_petlevel").find(level)[columns[std::clamp(stars, 3, 6) - 3]].toLong();
}

List<Change> valuesOf(const Owned& pet, const Value& gains) {
    const Value own = pet.record["baseRate"], added = pet.record["addBaseRate"];
    List<Value> now, more;
    for (int i = 0; i < 4; ++i) {
        const double value = own[i].toDouble() + added[i].toDouble();
        now.push_back(std::ceil(value));
        more.push_back(std::ceil(value + gains[i].toDouble()) - std::ceil(value));
    }
    return baseChanges(now, more);
}

SkillStep::SkillStep(const PetSkill& skill) {
    const Value row = skill.row(), gates = row["levels"];
    const long long level = skill.level;
    PetSkill next = skill;
    ++next.level;
    const double now = petSkillValue(skill);
    value = {now, now, row["type"].toInt()};
    if (level >= highest) return;
    value.after = petSkillValue(next);
    petLevel = std::max(gates[std::min<std::ptrdiff_t>(level, std::ptrdiff_t(gates.size()) - 1)].toInt(), 1);
    const auto amount = [level](const Value& of) { return level * level * of[0].toLong() + level * of[1].toLong(); };
    silver = amount(row["item2"]);
    items = amount(row["item1"]);
}

void petGrew(const ObjectId& object, const Value& now) {
    constexpr std::pair<const char*, const char*> fields[] = {{"cls", "cls"},
                                                              {"star", "star"},
                                                              {"level", "level"},
                                                              {"lv", "level"},
                                                              {"exp", "curExp"},
                                                              {"baseRate", "baseRate"},
                                                              {"skills", "skills"},
                                                              {"skillLevels", "skillLevels"},
                                                              {"addBaseRate", "addBaseRate"}};
    List<Value::Entry> entries;
    for (const Value& told : {now, now["curPet"]})
        for (const auto& [from, to] : fields)
            if (told.has(from)) entries.push_back({to, told[from]});
    if (std::ranges::none_of(entries, [](const Value::Entry& one) { return one.key.toString() == "baseRate"; }))
        entries.push_back({"baseRate", Value()});  // which changes with every step
    hasGrown(ITEM_TYPE::chongwu, object, std::move(entries));
}
