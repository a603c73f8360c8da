/*
 * Describes the bonuses that pets bring to certain heroes, all read from the pet table. One
 * function words the bonus of one pet, another searches the table for the pets that name a hero,
 * and the hint joins both into one text.
 */
#include "data/PetFates.h"

#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

constexpr int famous = 5;  // stars

const Table& pets() {
    return table("data_pet_pet");
}

}  // namespace

std::string petFate(int pet, int cls, bool described) {
    const Value row = pets().find(pet);
    if (row["fateType"].size() == 0) return {};
    std::string text = described ? row["fateDesc"].toString() : "";
    // fateAdd holds the whole addition for a cls, not a step: with a base of 5 and additions 1, 2,
    // 3, cls 2 gives 7. At cls 0 the base stands alone.
    const double value = row["fateBase"].toDouble() + (cls > 0 ? row["fateAdd"][cls - 1].toDouble() : 0);
    for (const Value& property : row["fateType"]) {
        // Only properties of type 1 are plain numbers; the rest get a percent sign.
        const bool plain = table("data_item_nature").find(property)["type"].toInt() == 1;
        text += fmt::format(" {}+{}{}", propertyName(property.toInt()), value, plain ? "" : "%");
    }
    return text;
}

std::vector<int> petsFor(int card) {
    std::vector<int> found;
    for (const Value& pet : pets().rows())
        if (pet["fateType"].size() > 0)
            for (const Value& person : pet["fatePerson"])
                if (person.toInt() == card) found.push_back(pet["id"].toInt());
    return found;
}

std::string petHint(const Thing& hero) {
    const std::string none = tr("@petqingyuan1");
    std::string names, values, fate;
    for (const int pet : petsFor(hero.id)) {
        const Value row = pets().find(pet);
        // The value is the one reached at the pet's "limit", not at its present cls.
        const std::string name = row["name"].toString(), value = petFate(pet, row["limit"].toInt(), false);
        if (fate.empty()) fate = row["fateName"].toString();
        names = names.empty() ? name : tr("@PetFateInfo1", names, "(", name, ")");
        values = values.empty() ? tr("@PetFateInfo", value) : tr("@PetFateInfo1", values, "(", value, ")");
    }
    if (!names.empty()) return none + tr("@petqingyuan2", hero.name(), names, fate, " ") + values;
    return hero.quality() == famous ? none + tr("@petqingyuan3", hero.name()) : none;
}
