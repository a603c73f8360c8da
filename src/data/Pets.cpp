/*
 * Answers questions about pets from the pet tables and the player's records: the wording of fate
 * bonuses, which pets suit a hero, which skills a pet has or lacks, and how much experience it can
 * still take. The hint for a hero builds on the search and on the fate text, and relies on the
 * exact form of that text. The rest works on a single pet or skill and changes no state.
 */
#include "data/Pets.h"

#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

// A global object, so that the columns are registered during static initialisation.
const OptionalColumnsRegistrar optionalColumns{"data_pet_pet",
                                               {"fatePerson", "fateType", "fateBase", "fateAdd", "fateName"}};

constexpr int famousHeroQuality = 5;

const Table& pets() {
    return table("data_pet_pet");
}

// The total experience that a pet needs to reach a level.
long long experienceAtLevel(int level, int quality) {
    // Qualities 3 to 6 select columns 0 to 3. Others are moved to the nearest end, so quality 2
    // reads the first column and the index stays within the array.
    constexpr const char* columns[] = {"expThreeGather", "expFourGather", "expFiveGather", "expSixGather"};
    return table("data_petlevel_petlevel").find(level)[columns[std::clamp(quality, 3, 6) - 3]].toLong();
}

}  // namespace

std::string petFateText(int petId, int petRank, const PetFateTextOptions& options) {
    const Json row = pets().find(petId);
    if (row["fateType"].listSize() == 0) return {};
    std::string text = options.showsCondition ? row["fateDesc"].toString() : "";
    // The list starts with rank 1, so the rank is reduced by one, and rank 0 has no entry. A base
    // of 10 with additions 2, 4, 6 gives 14 at rank 2.
    const double value = row["fateBase"].toDouble() + (petRank > 0 ? row["fateAdd"][petRank - 1].toDouble() : 0);
    const Json types = row["fateType"];
    // Merging needs both defences in the list; one alone keeps its own name.
    const bool mergesDefences = options.mergesDefences && types.containsNumber(physicalDefenceBonusId) &&
                                types.containsNumber(magicDefenceBonusId);
    for (const Json& property : types) {
        const bool isDefence = property.toInt() == physicalDefenceBonusId || property.toInt() == magicDefenceBonusId;
        // The magic defence is dropped and the physical one takes the common name. Nothing is
        // lost, since one value applies to all types of the fate.
        if (mergesDefences && property.toInt() == magicDefenceBonusId) continue;
        text += fmt::format(" {}+{}{}", mergesDefences && isDefence ? tr("@Defence") : propertyName(property.toInt()),
                            value, isShareProperty(property.toInt()) ? "%" : "");
    }
    return text;
}

List<int> petIdsWithFateFor(int heroId) {
    List<int> found;
    for (const Json& pet : pets().rows())
        if (pet["fateType"].listSize() > 0 && pet["fatePerson"].containsNumber(heroId))
            found.push_back(pet["id"].toInt());
    return found;
}

std::string suitablePetsHint(const Item& hero) {
    const std::string none = tr("@petqingyuan1");
    std::string names, values, fate;
    for (const int pet : petIdsWithFateFor(hero.id)) {
        const Json row = pets().find(pet);
        // Without the condition the text begins with the space before its first property, which
        // substr(1) removes. The text can't be empty, as the pets found have fate types.
        const std::string name = row["name"].toString(),
                          value = petFateText(pet, row["limit"].toInt(), {.showsCondition = false}).substr(1);
        if (fate.empty()) fate = row["fateName"].toString();
        names = names.empty() ? name : tr("@PetFateInfo1", names, "(", name, ")");
        values = values.empty() ? tr("@PetFateInfo", value) : tr("@PetFateInfo1", values, "(", value, ")");
    }
    if (!names.empty()) return none + tr("@petqingyuan2", hero.name(), names, fate, values);
    return hero.quality() == famousHeroQuality ? none + tr("@petqingyuan3", hero.name()) : none;
}

bool isPetFood(const Item& pet) {
    return pet.row()["isItem"].toInt() == 1;
}

List<PetSkillState> learntAndLockedPetSkills(const OwnedItem& pet) {
    const Json row = pet.row(), learnt = pet.record["skills"], levels = pet.record["skillLevels"];
    // The index of a skill in the pet's record, or -1 if the pet has yet to learn it. Some records have skill ids that
    // the table lacks; these are matched by their index.
    const auto learntIndexOf = [&](int skillId, int tableIndex) {
        // The order of learning may differ from the table, so the id is searched before the index
        // is considered.
        for (int i = 0; i < int(learnt.listSize()); ++i)
            if (learnt[i].toInt() == skillId) return i;
        // With table skills 11, 12 and learnt skills 11, 99, skill 12 isn't found, but 99 at its
        // index is unknown to the table and so counts as skill 12.
        const int learntId = learnt[tableIndex].toInt();
        return learntId != 0 && !row["skills"].containsNumber(learntId) ? tableIndex : -1;
    };
    List<PetSkillState> all;
    for (int i = 0; i < int(row["skills"].listSize()); ++i) {
        const int id = row["skills"][i].toInt();
        // A zero is an empty place in the table, not a skill.
        if (id == 0) continue;
        PetSkillState skill{{.kind = ItemKind::PetSkill, .id = id}};
        skill.unlockRankIfLocked = std::max(row["skillAdd"][i].toInt(), 1);
        if (const int index = learntIndexOf(id, i); index >= 0) {
            // Levels are stored in the order of the learnt skills, hence the learnt index instead
            // of i.
            skill.level = std::max(levels[index].toInt(), 1);
            skill.unlockRankIfLocked = 0;
        }
        all.push_back(std::move(skill));
    }
    return all;
}

// The table of pet skills has shares in per cent, but property values are in hundredths of a per cent.
double petSkillPropertyValue(const PetSkillState& skill) {
    const Json row = skill.row();
    // Level 1 has the base alone. A base of 5 with an addition of 2 gives 9 at level 3, and 900 if
    // the property is a share.
    return (row["base"].toDouble() + (skill.level - 1) * row["add"].toDouble()) *
           (isShareProperty(row["type"].toInt()) ? 100 : 1);
}

long long experienceToAllowedMaxLevel(const OwnedItem& pet) {
    const int maxLevel = std::min(pet.row()["maxLevel"].toInt(), player().level());
    // The table holds totals, so the pet's own total is that of its level plus what it gained
    // since. With 1000 for the allowed level, 600 for the present one and 150 gained, 250 remain.
    // A pet at or above the limit gets 0 instead of a negative number.
    return std::max(0ll, experienceAtLevel(maxLevel, pet.quality()) - experienceAtLevel(pet.level, pet.quality()) -
                             pet.experienceSinceLevelUp);
}
