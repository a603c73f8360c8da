#include "data/Pets.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

const SomeRows someKinds{"data_pet_pet", {"fatePerson", "fateType", "fateBase", "fateAdd", "fateName"}};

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

std::string petFate(int pet, int cls, bool described, bool joined) {
    const Value row = pets().find(pet);
    if (row["fateType"].size() == 0) return {};
    std::string text = described ? row["fateDesc"].toString() : "";
    const double value = row["fateBase"].toDouble() + (cls > 0 ? row["fateAdd"][cls - 1].toDouble() : 0);
    const Value types = row["fateType"];
    joined = joined && types.holds(physicalDefence) && types.holds(magicDefence);
    for (const Value& property : types) {
        const bool isDefence = property.toInt() == physicalDefence || property.toInt() == magicDefence;
        if (joined && property.toInt() == magicDefence) continue;
        const bool plain = table("data_item_nature").find(property)["type"].toInt() == 1;
        text += fmt::format(" {}+{}{}", joined && isDefence ? tr("@Defence") : propertyName(property.toInt()), value,
                            plain ? "" : "%");
    }
    return text;
}

List<int> petsFor(int card) {
    List<int> found;
    for (const Value& pet : pets().rows())
        if (pet["fateType"].size() > 0 && pet["fatePerson"].holds(card)) found.push_back(pet["id"].toInt());
    return found;
}

std::string petHint(const Thing& hero) {
    const std::string none = tr("@petqingyuan1");
    std::string names, values, fate;
    for (const int pet : petsFor(hero.id)) {
        const Value row = pets().find(pet);
        const std::string name = row["name"].toString(), value = petFate(pet, row["limit"].toInt(), false).substr(1);
        if (fate.empty()) fate = row["fateName"].toString();
        names = names.empty() ? name : tr("@PetFateInfo1", names, "(", name, ")");
        values = values.empty() ? tr("@PetFateInfo", value) : tr("@PetFateInfo1", values, "(", value, ")");
    }
    if (!names.empty()) return none + tr("@petqingyuan2", hero.name(), names, fate, values);
    return hero.quality() == famous ? none + tr("@petqingyuan3", hero.name()) : none;
}

bool onlyFeeds(const Thing& pet) {
    return pet.row()["isItem"].toInt() == 1;
}

List<PetSkill> skillsOf(const Owned& pet) {
    const Value row = pet.row(), learnt = pet.record["skills"], levels = pet.record["skillLevels"];
    // Where the pet's record tells of a skill of its kind, or -1 if the pet has yet to learn it. A record may know a
    // skill by an id that the tables have not; then the place in the list tells which one it is.
    const auto placeOf = [&](int skill, int place) {
        for (int i = 0; i < int(learnt.size()); ++i)
            if (learnt[i].toInt() == skill) return i;
        return learnt[place].toInt() != 0 && !row["skills"].holds(learnt[place].toInt()) ? place : -1;
    };
    List<PetSkill> all;
    for (int i = 0; i < int(row["skills"].size()); ++i) {
        const int id = row["skills"][i].toInt();
        if (id == 0) continue;
        PetSkill skill{{.kind = ITEM_TYPE::chongwu_jineng, .id = id}, 1, std::max(row["skillAdd"][i].toInt(), 1)};
        if (const int place = placeOf(id, i); place >= 0) {
            skill.level = std::max(levels[place].toInt(), 1);
            skill.opensAt = 0;
        }
        all.push_back(std::move(skill));
    }
    return all;
}

// Skills of pets have shares in whole per cent, other things in hundredths of one.
double petSkillValue(const PetSkill& skill) {
    const Value row = skill.row();
    const bool share = table("data_item_nature").find(row["type"])["type"].toInt(1) != 1;
    return (row["base"].toDouble() + (skill.level - 1) * row["add"].toDouble()) * (share ? 100 : 1);
}

long long expToTop(const Owned& pet) {
    const int top = std::min(pet.row()["maxLevel"].toInt(), player().level());
    return std::max(0ll, expAt(top, pet.quality()) - expAt(pet.level, pet.quality()) - pet.exp);
}
