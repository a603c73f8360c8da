#include "data/Pets.h"

#include "data/OptionalColumns.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

const OptionalColumns someKinds{"data_pet_pet", {"fatePerson", "fateType", "fateBase", "fateAdd", "fateName"}};

constexpr int famous = 5;                               // stars
constexpr int physicalDefence = 33, magicDefence = 34;  // as shares

const Table& pets() {
    return table("data_pet_pet");
}

// All that a pet of so many stars has taken in until it reached a level.
long long expAt(int level, int stars) {
    constexpr const char* columns[] = {"expThreeGather", "expFourGather", "expFiveGather", "expSixGather"};
    return table("data_petlevel_petlevel").find(level)[columns[std::clamp(stars, 3, 6) - 3]].toLong();
}

}  // namespace

std::string petFateText(int petId, int petRank, bool withDescription, bool mergesDefences) {
    const Json row = pets().find(petId);
    if (row["fateType"].size() == 0) return {};
    std::string text = withDescription ? row["fateDesc"].toString() : "";
    const double value = row["fateBase"].toDouble() + (petRank > 0 ? row["fateAdd"][petRank - 1].toDouble() : 0);
    const Json types = row["fateType"];
    mergesDefences = mergesDefences && types.containsNumber(physicalDefence) && types.containsNumber(magicDefence);
    for (const Json& property : types) {
        const bool isDefence = property.toInt() == physicalDefence || property.toInt() == magicDefence;
        if (mergesDefences && property.toInt() == magicDefence) continue;
        const bool plain = table("data_item_nature").find(property)["type"].toInt() == 1;
        text += fmt::format(" {}+{}{}", mergesDefences && isDefence ? tr("@Defence") : propertyName(property.toInt()),
                            value, plain ? "" : "%");
    }
    return text;
}

List<int> petIdsForHero(int heroCardId) {
    List<int> found;
    for (const Json& pet : pets().rows())
        if (pet["fateType"].size() > 0 && pet["fatePerson"].containsNumber(heroCardId))
            found.push_back(pet["id"].toInt());
    return found;
}

std::string missingPetHint(const Item& hero) {
    const std::string none = tr("@petqingyuan1");
    std::string names, values, fate;
    for (const int pet : petIdsForHero(hero.id)) {
        const Json row = pets().find(pet);
        const std::string name = row["name"].toString(),
                          value = petFateText(pet, row["limit"].toInt(), false).substr(1);
        if (fate.empty()) fate = row["fateName"].toString();
        names = names.empty() ? name : tr("@PetFateInfo1", names, "(", name, ")");
        values = values.empty() ? tr("@PetFateInfo", value) : tr("@PetFateInfo1", values, "(", value, ")");
    }
    if (!names.empty()) return none + tr("@petqingyuan2", hero.name(), names, fate, values);
    return hero.quality() == famous ? none + tr("@petqingyuan3", hero.name()) : none;
}

bool isPetFood(const Item& pet) {
    return pet.row()["isItem"].toInt() == 1;
}

List<PetSkillItem> petSkills(const OwnedItem& pet) {
    const Json row = pet.row(), learnt = pet.record["skills"], levels = pet.record["skillLevels"];
    // Where the pet's record tells of a skill of its kind, or -1 if the pet has yet to learn it. A record may know a
    // skill by an id that the tables have not; then the place in the list tells which one it is.
    const auto placeOf = [&](int skill, int place) {
        for (int i = 0; i < int(learnt.size()); ++i)
            if (learnt[i].toInt() == skill) return i;
        return learnt[place].toInt() != 0 && !row["skills"].containsNumber(learnt[place].toInt()) ? place : -1;
    };
    List<PetSkillItem> all;
    for (int i = 0; i < int(row["skills"].size()); ++i) {
        const int id = row["skills"][i].toInt();
        if (id == 0) continue;
        PetSkillItem skill{{.kind = ItemKind::PetSkill, .id = id}, 1, std::max(row["skillAdd"][i].toInt(), 1)};
        if (const int place = placeOf(id, i); place >= 0) {
            skill.level = std::max(levels[place].toInt(), 1);
            skill.unlockRank = 0;
        }
        all.push_back(std::move(skill));
    }
    return all;
}

// Skills of pets have shares in whole per cent, other things in hundredths of one.
double petSkillPropertyValue(const PetSkillItem& skill) {
    const Json row = skill.row();
    const bool share = table("data_item_nature").find(row["type"])["type"].toInt(1) != 1;
    return (row["base"].toDouble() + (skill.level - 1) * row["add"].toDouble()) * (share ? 100 : 1);
}

long long experienceToMaxLevel(const OwnedItem& pet) {
    const int top = std::min(pet.row()["maxLevel"].toInt(), player().level());
    return std::max(0ll, expAt(top, pet.quality()) - expAt(pet.level, pet.quality()) - pet.experience);
}
