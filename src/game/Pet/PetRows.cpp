/*
 * Fills the rows of the pet lists and the four skill slots from a pet's record and table row. Both
 * kinds of row share fillCommonParts() and then add what is theirs: buttons for growth, or a
 * price. The functions keep no state; they write to the Ui they are given.
 */
#include "game/Pet/PetRows.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Pet/Pets.h"
#include "ui/FeatureLock.h"
#include "ui/ItemIcon.h"
#include "ui/Stars.h"

namespace {

// Texts that do not apply are set to empty instead of being skipped, so refilling a row leaves
// nothing of the previous pet behind.
void fillCommonParts(Ui& row, const OwnedItem& pet) {
    row.setIcon("iconSprite", pet);
    row.setText("nameLabel", pet.name(), pet.color());
    row.setText("clsLabel", gradeSuffix(pet.rank));
    const bool canGrow = !isPetFood(pet);
    row.setText("lvLabel", canGrow ? levelText(pet.level) : "");
    row.setText("aptitudeLabel", canGrow ? tr("@Quolity") + pet.row()["arr_zizhi"].toString() : tr("@FeedsPets"));
    row.get<Stars>("stars").setCount(pet.quality());
    row.setText("dutyLabel", pet.wearerCardId > 0 ? tr("@PetOf", Item::hero(pet.wearerCardId).name()) : "",
                paletteColor("good"));
    row.setVisible("lockSprite", pet.isLockedByPlayer);
    row.setVisible("fateSprite", pet.record["fateState"].toInt() == 1);
}

}  // namespace

void fillPetRow(Ui& row, const OwnedItem& pet) {
    fillCommonParts(row, pet);
    row.setVisible("qianghuaBtn", !isPetFood(pet));
    row.setVisible("jinjieBtn", pet.row()["limit"].toInt() != 0);
    updateFeatureLock(row["jinjieBtn"], Feature::HeroAdvancement);
}

void fillSellablePetRow(Ui& row, const SaleOrFoodItem& sellablePet) {
    // If the pet is no longer in the player's list, only the price is written.
    if (const CheckedPointer<const OwnedItem> pet = player().pets().find(sellablePet.instanceOrItemId))
        fillCommonParts(row, *pet);
    row.setText("priceLabel", abbreviateAboveFiveDigits(sellablePet.unitSilverOrExperience));
}

void showPetSkills(Ui& ui, const OwnedItem& pet, int highlightedSkillNumber) {
    const List<PetSkillState> skills = learntAndLockedPetSkills(pet);
    ui.forEach("skill", 1, 4, [&](Node&, int number) {
        const PetSkillState* skill = number <= int(skills.size()) ? &skills[std::size_t(number - 1)] : nullptr;
        const std::string icon = fmt::format("skillIcon{}", number), name = fmt::format("skillName{}", number);
        // A slot counts as locked if the pet has no skill for it or the skill still waits for a
        // rank. With two skills, the second unlocking at rank 3, slot 1 shows its level, slot 2 a
        // grey icon and the text for rank 3, and slots 3 and 4 a lock without icon or name.
        const bool isLocked = !skill || skill->unlockRankIfLocked > 0;
        ui.setVisible(icon, skill);
        if (skill)
            ui.setIcon(icon, *skill,
                       {.countTextOverride = isLocked ? "" : std::to_string(skill->level), .isGrey = isLocked});
        ui.setVisible(fmt::format("skillLock{}", number), isLocked);
        ui.setVisible(fmt::format("skillMark{}", number), number == highlightedSkillNumber);
        if (!skill)
            ui.setText(name, "");
        else if (isLocked)
            ui.setText(name, tr("@SkillJinJieUnlock", skill->unlockRankIfLocked), paletteColor("note"));
        else
            ui.setText(name, skill->name(), paletteColor("text"));
    });
}
