/*
 * Holds the calculations for pets that several screens share: which ones can be sold, how far they
 * can level, what their values and skill upgrades amount to. Most functions work from a pet's
 * record, its table row and the player's level without changing anything. The exception is
 * applyPetGrowth(), which translates a server reply into the fields of the pet's record and passes
 * them on to applyGrowth().
 */
#include "game/Pet/Pets.h"

#include <cmath>

#include "data/ItemOrder.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/TrainingProgress.h"
#include "game/Owned/Growth.h"

List<SaleOrFoodItem> sellablePets() {
    List<SaleOrFoodItem> pets;
    // Pets in use or locked are left out first, then those without a price in the table. The rest
    // keep the sorted order.
    for (const OwnedItem& pet : sortedByPriority(itemsNotInUseOrLocked(player().pets().all())))
        if (const long long price = pet.row()["price"].toLong(); price > 0)
            pets.push_back(saleOrFoodItemFrom(pet, price));
    return pets;
}

// Builds a record from the table alone, using the field names of an owned pet, so that code for
// owned pets can display it. The pet and its four skills start at level 1.
OwnedItem makePreviewPet(int petId) {
    const Json row = Item{.kind = ItemKind::Pet, .id = petId}.row();
    return OwnedItem(ItemKind::Pet, Json::object({{"resId", petId},
                                                  {"level", 1},
                                                  {"star", row["star"]},
                                                  {"baseRate", row["base"]},
                                                  {"skills", row["skills"]},
                                                  {"skillLevels", Json::array({1, 1, 1, 1})}}));
}

// With a table limit of 100 and a player at level 45, the pet can reach 45.
int currentMaxPetLevel(const OwnedItem& pet) {
    return std::min(pet.row()["maxLevel"].toInt(), player().level());
}

long long experienceToNextPetLevel(int level, int stars) {
    constexpr const char* columns[] = {"expThree", "expFour", "expFive", "expSix"};
    // Each number of stars from 3 to 6 has its own column. Others use the nearest one: 2 stars
    // read expThree and 7 read expSix.
    return table("data_petlevel_petlevel").find(level)[columns[std::clamp(stars, 3, 6) - 3]].toLong();
}

List<PropertyChange> petPropertyChanges(const OwnedItem& pet, const Json& gains) {
    const Json baseValues = pet.record["baseRate"], addedValues = pet.record["addBaseRate"];
    List<Json> valuesBefore, valueGains;
    for (int i = 0; i < 4; ++i) {
        const double value = baseValues[i].toDouble() + addedValues[i].toDouble();
        valuesBefore.push_back(std::ceil(value));
        // The gain is the difference between the rounded totals, so that the value shown plus the
        // gain equals the new value shown. From 10.4, a gain of 0.3 gives 11 - 11 = 0, while 0.7
        // gives 12 - 11 = 1.
        valueGains.push_back(std::ceil(value + gains[i].toDouble()) - std::ceil(value));
    }
    return basePropertyChanges(valuesBefore, valueGains);
}

PetSkillLevelUp::PetSkillLevelUp(const PetSkillState& skill) {
    const Json row = skill.row(), minPetLevels = row["levels"];
    const long long level = skill.level;
    PetSkillState next = skill;
    ++next.level;
    const double currentValue = petSkillPropertyValue(skill);
    propertyChange = {currentValue, currentValue, row["type"].toInt()};
    // At the highest level, the value before and after stays the same, and the costs and the
    // required pet level keep their initial values.
    if (level >= maxLevel) return;
    propertyChange.after = petSkillPropertyValue(next);
    // The present skill level is the index of the requirement for the next one, and levels past
    // the end use the last entry. With the list 1, 10, 20, skill level 1 requires pet level 10 and
    // skill level 5 requires 20. The result is at least 1.
    minPetLevel =
        std::max(minPetLevels[std::min<std::ptrdiff_t>(level, std::ptrdiff_t(minPetLevels.listSize()) - 1)].toInt(), 1);
    // The cost grows with the square of the level. At level 3, the factors 2 and 5 give 9 * 2 + 3
    // * 5 = 33.
    const auto amountAtLevel = [level](const Json& factors) {
        return level * level * factors[0].toLong() + level * factors[1].toLong();
    };
    silverCost = amountAtLevel(row["item2"]);
    neededItemCount = amountAtLevel(row["item1"]);
}

void applyPetGrowth(const InstanceId& instanceId, const Json& petReply) {
    // Maps names in the reply to names in the record. The level can arrive as "level" or "lv", and
    // "exp" is stored as "curExp".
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
    // The fields may be at the top of the reply or inside "curPet". Both places are read, those in
    // "curPet" second, and absent fields are left out so that they do not overwrite anything.
    for (const Json& record : {petReply, petReply["curPet"]})
        for (const auto& [from, to] : fields)
            if (record.has(from)) entries.push_back({to, record[from]});
    if (std::ranges::none_of(entries, [](const Json::Entry& entry) { return entry.key.toString() == "baseRate"; }))
        // This value changes with every step, so without a new one it becomes unknown.
        entries.push_back({"baseRate", Json()});
    applyGrowth(ItemKind::Pet, instanceId, std::move(entries));
}
