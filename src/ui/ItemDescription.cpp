/*
 * Turns rows of the game tables into coloured runs of text for item popups. Callers add a heading
 * and then its entries; each call appends to the same `content`, so the order of calls is the
 * order on screen. Skills, fates and talents are looked up by ID and passed on to `addEntry`, and
 * an ID without a table row adds nothing.
 */
#include "ui/ItemDescription.h"

#include "data/Manual.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Palette.h"

namespace {

// For example, grade 3 of 5 turns "X" into "X(3/5)".
std::string gradedName(const std::string& name, int grade, int maxGrade) {
    return fmt::format("{}({}/{})", name, grade, maxGrade);
}

// Returns the name and the description, or empty texts if the tables do not contain the talent.
std::pair<std::string, std::string> talentNameAndMaxGradeText(const Json& talentId) {
    // The list holds one talent ID per grade in ascending order, so that its length is the highest
    // grade and its last entry is the row to describe.
    const Json grades = table("data_shentong_shentong").find(talentId)["arr_talent"];
    const int maxGrade = int(grades.listSize());
    const Json row = table("data_talent_talent").find(grades[maxGrade - 1]);
    return row.isNull() ? std::pair<std::string, std::string>()
                        : std::pair(gradedName(row["name"].toString(), maxGrade, maxGrade), row["type"].toString());
}

}  // namespace

void ItemDescription::addSection(std::string_view titleKey) {
    // The text before ends with a line break already, so this second one leaves an empty line
    // between sections. The first section gets none.
    if (!content.runs.empty()) content.runs.push_back("\n");
    content.runs.push_back({tr(titleKey) + "\n", paletteColor("title"), 24});
}

void ItemDescription::addSection(std::string_view titleKey, const std::string& text) {
    // This check comes before the heading is added, so that no heading stands without a text.
    if (text.empty()) return;
    addSection(titleKey);
    content.runs.push_back(text + "\n");
}

void ItemDescription::addEntry(const std::string& name, const std::string& text, bool isActive) {
    content.runs.push_back({name + "　", paletteColor(isActive ? "quality4" : "grey")});
    // Without a color of its own, the text of an active entry keeps the default one.
    content.runs.push_back({text + "\n", isActive ? std::nullopt : std::optional(paletteColor("grey"))});
}

void ItemDescription::addSkill(const Json& skillId, SkillKind kind, const std::string& descriptionSuffix,
                               bool isActive) {
    // `kind` is the index here, so the order must match the enumerators of `SkillKind`.
    constexpr const char* kinds[] = {"@NormalSkill", "@AngrySkill", "@JointSkill"};
    if (const Json row = table("data_battleskill_battleskill").find(skillId); !row.isNull())
        addEntry(tr(kinds[kind]) + row["name"].toString(), row["desc"].toString() + descriptionSuffix, isActive);
}

void ItemDescription::addFate(const Json& fateId, bool isActive) {
    if (const Json row = table("data_jiban_jiban").find(fateId); !row.isNull())
        addEntry(row["name"].toString(), row["describe"].toString() + fateBonusSuffix(row), isActive);
}

void ItemDescription::addTalentWithMaxGradeText(const Json& talentId) {
    if (const auto [name, text] = talentNameAndMaxGradeText(talentId); !name.empty()) addEntry(name, text);
}

void ItemDescription::addManualAbilitySection(int manualId, int floor, bool isActive) {
    const ManualAbility ability = manualAbilityAt(manualId, floor);
    addSection(ability.kind == ManualAbility::Talent ? "@ManualTalent" : "@ManualSkill");
    addEntry(gradedName(ability.titleWithSkillKind(), floor, ability.floorCount), ability.description, isActive);
}

void ItemDescription::addCostumeAbilitySections(const Item& costume, int level, bool isOwn) {
    const Json row = costume.row();
    // Adds an unlocked ability as a normal entry, and a locked one as three runs with the required
    // level in the middle. If the costume is not the player's own, only that note is grey, so that
    // the abilities stay readable as a preview.
    const auto addAbility = [&](const std::string& name, const std::string& abilityText, int unlockLevel) {
        if (level >= unlockLevel) return addEntry(name, abilityText);
        const std::optional<AdaptiveColor> grey = paletteColor("grey");
        content.runs.push_back({name, isOwn ? grey : paletteColor("quality4")});
        content.runs.push_back({fmt::format("（{}{}）　", unlockLevel, tr("@jiesuo")), grey});
        content.runs.push_back({abilityText + "\n", isOwn ? grey : std::nullopt});
    };
    if (row["talent"].listSize() > 0) addSection("@Talents");
    for (int i = 0; i < int(row["talent"].listSize()); ++i) {
        const auto [name, abilityText] = talentNameAndMaxGradeText(row["talent"][i]);
        addAbility(name, abilityText, row["unlocktalent"][i].toInt());
    }
    // The sum is positive if at least one of the two skill IDs is set, which avoids an empty
    // section.
    if (row["skill"].toInt() + row["angerSkill"].toInt() > 0) addSection("@Skills");
    // Each pair names the column of a skill and the column of the level that unlocks it.
    for (const auto& [skill, unlockLevel] : {std::pair{"skill", "unlockskill"}, {"angerSkill", "unlockanger"}})
        if (const Json skillRow = table("data_battleskill_battleskill").find(row[skill]); row[skill].toInt() > 0)
            addAbility(skillRow["name"].toString(), skillRow["desc"].toString(), row[unlockLevel].toInt());
}

// Both defences together are shown as one bonus, since they share a name.
std::string fateBonusSuffix(const Json& fateRow) {
    constexpr const char* propertyColumns[] = {"nature1", "nature2", "nature3"};
    const auto has = [&](int propertyId) {
        return std::ranges::any_of(propertyColumns,
                                   [&](const char* column) { return fateRow[column].toInt() == propertyId; });
    };
    // Merging needs both defences in the same row; a single one is shown under its own name.
    const bool hasBothDefences = has(physicalDefenceBonusId) && has(magicDefenceBonusId);
    bool isDefenceAdded = false;
    std::string text;
    for (int i = 0; i < int(std::size(propertyColumns)); ++i) {
        const int propertyId = fateRow[propertyColumns[i]].toInt();
        const bool isMergedDefence =
            hasBothDefences && (propertyId == physicalDefenceBonusId || propertyId == magicDefenceBonusId);
        // A property ID of 0 marks an unused column. `std::exchange` returns false for the first
        // merged defence and true for the second, so the first is added with its value and the
        // second is skipped. It is evaluated for merged defences only, so other properties do not
        // change the flag.
        if (propertyId == 0 || (isMergedDefence && std::exchange(isDefenceAdded, true))) continue;
        // The columns count from 1, so that "nature2", at index 1, takes its number from "value2".
        text += "，" + (isMergedDefence ? tr("@Defence") : propertyName(propertyId)) +
                signedPropertyValueText(propertyId, fateRow[fmt::format("value{}", i + 1)].toDouble());
    }
    return text;
}
