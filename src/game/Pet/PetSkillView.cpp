/*
 * Displays one skill with the effect of its next level and carries out the upgrade. showSkill()
 * selects the skill, and refresh() redraws from pet() and skill(), which look the data up again
 * each time, so a reply stored in the player's list appears with the next redraw. The level-up
 * item and its owned count are not in that list: they come from a separate request and are kept in
 * ownedLevelUpItems_, whose id is 0 until the first reply.
 */
#include "game/Pet/PetSkillView.h"

#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "game/Pet/Pets.h"
#include "net/Refetch.h"
#include "net/requests/Pet.h"
#include "ui/Celebration.h"
#include "ui/ChangeView.h"
#include "ui/CostView.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {
constexpr int missingItemsError = 210033;
}

PetSkillView::PetSkillView(Size size, Options options)
    : Widget(size),
      UiController(static_cast<Widget&>(*this)),
      petAtCreation_(std::move(options.pet)),
      isReadOnly_(options.isReadOnly),
      onSkillMayHaveChanged_(std::move(options.onSkillMayHaveChanged)) {
    setAnchor({0.5f, 0.5f});
    addLayout("pet/skill", *this, size);
    onTap("raiseBtn", [this] { upgradeSkill(); });
}

// Returns a copy of the player's current entry. A read-only pet, or one not found in the list,
// falls back to the copy from the time of creation.
OwnedItem PetSkillView::pet() const {
    const CheckedPointer<const OwnedItem> ownedPet =
        isReadOnly_ ? nullptr : player().pets().find(petAtCreation_.instanceId);
    return ownedPet ? *ownedPet : petAtCreation_;
}

PetSkillState PetSkillView::skill() const {
    for (const PetSkillState& skill : learntAndLockedPetSkills(pet()))
        if (skill.id == skillId_) return skill;
    // If the pet does not have the skill, only its kind and id are filled in.
    return {{.kind = ItemKind::PetSkill, .id = skillId_}};
}

void PetSkillView::showSkill(int skillId) {
    // The id has to be set before refresh(), because skill() searches for it. The items are
    // requested once; later calls reuse the known stack.
    skillId_ = skillId;
    refresh();
    if (ownedLevelUpItems_.id == 0) refetchOwnedLevelUpItems();
}

// Until there is a reply, the costs are unknown and the skill cannot be upgraded.
void PetSkillView::refetchOwnedLevelUpItems() {
    if (isReadOnly_) return;
    const auto then = [this](const Json& reply) {
        ownedLevelUpItems_ = {Item::fromItemTable(reply["sklItemId"].toInt()), reply["sklSize"].toLong()};
        refresh();
    };
    fetchUntilSuccessful(*this, request::petSkillCosts, {}, then);
}

void PetSkillView::refresh() {
    const PetSkillState skill = this->skill();
    const PetSkillLevelUp levelUp(skill);
    // A read-only view counts as having no next level, which hides the next icon, the arrow and
    // the costs.
    const bool isLocked = skill.unlockRankIfLocked > 0, hasNextLevel = !isReadOnly_ && !levelUp.isMaxLevel();
    ui.setText("nameLabel", skill.name(), skill.color());
    ui.setIcon("nowIcon", skill, {.countTextOverride = tr("@SkillLevel", skill.level), .isGrey = isLocked});
    ui.setIcon("nextIcon", skill, {.countTextOverride = tr("@SkillLevel", skill.level + 1), .isGrey = isLocked});
    ui.setVisible("nextIcon", hasNextLevel);
    ui.setVisible("arrowSprite", hasNextLevel);
    ui.get<ChangeView>("changes").showPreview({levelUp.propertyChange});

    // Only one reason is shown, and the order decides which: the missing rank, then the highest
    // level, then the pet's level.
    std::string limitText;
    if (isLocked)
        limitText = tr("@SkillJinJieUnlock", skill.unlockRankIfLocked);
    else if (!isReadOnly_ && levelUp.isMaxLevel())
        limitText = tr("@petskillLimit");
    else if (!isReadOnly_ && pet().level < levelUp.minPetLevel)
        limitText = tr("@petlvlow", levelUp.minPetLevel);
    ui.setText("limitLabel", limitText);
    // A pet whose level is too low still sees the costs; upgradeSkill() turns it away with a
    // message.
    const bool canUpgrade = hasNextLevel && !isLocked && ownedLevelUpItems_.id > 0;
    ui.setVisible("costRow", canUpgrade);
    const ItemCost cost{ownedLevelUpItems_, levelUp.neededItemCount, ownedLevelUpItems_.count};
    if (canUpgrade)
        ui.get<CostView>("costs").setCosts({{Item::fromItemTable(ItemCost::silverId), levelUp.silverCost}, cost});
}

void PetSkillView::upgradeSkill() {
    const PetSkillLevelUp levelUp(skill());
    const List<Condition> conditions = {
        Price{Currency::Silver, levelUp.silverCost},
        {ownedLevelUpItems_.count >= levelUp.neededItemCount, errorText(missingItemsError)},
        {pet().level >= levelUp.minPetLevel, tr("@petlvLowUpSkill")},
    };
    const auto updateModels = [petId = petAtCreation_.instanceId](const Json& reply) {
        applyPetGrowth(petId, reply["pet"]);
    };
    // usedCount is taken before the upgrade, since the next level has its own cost. The stack is
    // reduced before refresh() so that the new count is drawn: 10 items less 3 shows 7.
    const auto then = [this, usedCount = levelUp.neededItemCount](const Json&) {
        ownedLevelUpItems_.count -= usedCount;
        refresh();
        playBlockingCelebration(*this, ui["nowIcon"], "zhuangbeiqianghua", "u_xiakeqianghua");
        if (onSkillMayHaveChanged_) onSkillMayHaveChanged_();
    };
    const auto onFailure = [this](const RequestError& refusal) {
        // A refusal that has an error code but no text is taken to mean that the skill is at its
        // highest level. Because of callerShowsErrors, the toast below is the message for the
        // player.
        const bool isMaxLevel = refusal.errorCode > 0 && refusal.reply["err"].toString().empty();
        showToast(isMaxLevel ? tr("@PetSkillFull") : refusal.message);
        refetchOwnedLevelUpItems();
    };
    // The upgrade may have happened although no reply came, so both the pet and the number of
    // items are fetched again.
    const auto onLostReply = [this] {
        refetchOutdatedItems(*this, {ItemKind::Pet}, [this] {
            refresh();
            if (onSkillMayHaveChanged_) onSkillMayHaveChanged_();
        });
        refetchOwnedLevelUpItems();
    };
    confirmLargeCostAndSend(*this, conditions, request::upgradePetSkill,
                            {{"id", petAtCreation_.instanceId}, {"sklId", skillId_}},
                            {.updateModels = updateModels,
                             .then = then,
                             .onFailure = onFailure,
                             .onLostReply = onLostReply,
                             .callerShowsErrors = true});
}
