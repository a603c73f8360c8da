#include "game/Pet/Pets.h"

#include <cmath>

#include "data/ItemOrder.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/TrainingProgress.h"
#include "game/Owned/Growth.h"

List<SellableItem> sellablePets() {
    List<SellableItem> wares;
    for (const OwnedItem& pet : sortedBestFirst(itemsNotInUse(player().pets().all())))
        if (const long long price = pet.row()["price"].toLong(); price > 0) wares.push_back(sellableFrom(pet, price));
    return wares;
}

OwnedItem newPet(int petId) {
    const Json row = Item{.kind = ItemKind::Pet, .id = petId}.row();
    return OwnedItem(ItemKind::Pet, Json::object({{"resId", petId},
                                                  {"level", 1},
                                                  {"star", row["star"]},
                                                  {"baseRate", row["base"]},
                                                  {"skills", row["skills"]},
                                                  {"skillLevels", Json::array({1, 1, 1, 1})}}));
}

int maxPetLevel(const OwnedItem& pet) {
    return std::min(pet.row()["maxLevel"].toInt(), player().level());
}

long long petLevelExperience(int level, int stars) {
    constexpr const char* columns[] = {"expThree", "expFour", "expFive", "expSix"};
    return table("data_petlevel_petlevel").find(level)[columns[std::clamp(stars, 3, 6) - 3]].toLong();
}

List<PropertyChange> petValues(const OwnedItem& pet, const Json& gains) {
    const Json own = pet.record["baseRate"], added = pet.record["addBaseRate"];
    List<Json> now, more;
    for (int i = 0; i < 4; ++i) {
        const double value = own[i].toDouble() + added[i].toDouble();
        now.push_back(std::ceil(value));
        more.push_back(std::ceil(value + gains[i].toDouble()) - std::ceil(value));
    }
    return basePropertyChanges(now, more);
}

PetSkillLevelUp::PetSkillLevelUp(const PetSkillItem& skill) {
    const Json row = skill.row(), gates = row["levels"];
    const long long level = skill.level;
    PetSkillItem next = skill;
    ++next.level;
    const double now = petSkillPropertyValue(skill);
    value = {now, now, row["type"].toInt()};
    if (level >= maxLevel) return;
    value.after = petSkillPropertyValue(next);
    minPetLevel = std::max(gates[std::min<std::ptrdiff_t>(level, std::ptrdiff_t(gates.size()) - 1)].toInt(), 1);
    const auto amount = [level](const Json& of) { return level * level * of[0].toLong() + level * of[1].toLong(); };
    silverCost = amount(row["item2"]);
    itemCost = amount(row["item1"]);
}

void applyPetGrowth(const InstanceId& instanceId, const Json& now) {
    constexpr std::pair<const char*, const char*> fields[] = {{"cls", "cls"},
                                                              {"star", "star"},
                                                              {"level", "level"},
                                                              {"lv", "level"},
                                                              {"exp", "curExp"},
                                                              {"baseRate", "baseRate"},
                                                              {"skills", "skills"},
                                                              {"skillLevels", "skillLevels"},
                                                              {"addBaseRate", "addBaseRate"}};
    List<Json::Entry> entries;
    for (const Json& told : {now, now["curPet"]})
        for (const auto& [from, to] : fields)
            if (told.has(from)) entries.push_back({to, told[from]});
    if (std::ranges::none_of(entries, [](const Json::Entry& one) { return one.key.toString() == "baseRate"; }))
        // This value changes with every step, so without a new one it becomes unknown.
        entries.push_back({"baseRate", Json()});
    applyGrowth(ItemKind::Pet, instanceId, std::move(entries));
}
