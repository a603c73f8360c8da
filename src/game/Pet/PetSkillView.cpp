#include "game/Pet/PetSkillView.h"

#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "game/Pet/Pets.h"
#include "net/Refetch.h"
#include "net/requests/Pet.h"
#include "ui/Celebration.h"
#include "ui/ChangeView.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {
constexpr int noFood = 210033;
}

PetSkillView::PetSkillView(Size size, OwnedItem pet, bool foreign, Handler taught)
    : Widget(size),
      Screen(static_cast<Widget&>(*this)),
      pet_(std::move(pet)),
      isForeign_(foreign),
      onTaught_(std::move(taught)) {
    setAnchor({0.5f, 0.5f});
    addLayout("pet/skill", *this, size);
    onTap("raiseBtn", [this] { teachSkill(); });
}

OwnedItem PetSkillView::pet() const {
    const CheckedPointer<const OwnedItem> now = isForeign_ ? nullptr : player().pets().find(pet_.instanceId);
    return now ? *now : pet_;
}

PetSkillItem PetSkillView::skill() const {
    for (const PetSkillItem& one : petSkills(pet()))
        if (one.id == skillIndex_) return one;
    return {{.kind = ItemKind::PetSkill, .id = skillIndex_}};
}

void PetSkillView::showSkill(int skillIndex) {
    skillIndex_ = skillIndex;
    refresh();
    if (levelUpCost_.id == 0) refetchSkill();
}

// Until there is a reply, the costs are unknown and the skill cannot be upgraded.
void PetSkillView::refetchSkill() {
    if (isForeign_) return;
    const auto then = [this](const Json& reply) {
        levelUpCost_ = {Item::byId(reply["sklItemId"].toInt()), 0, reply["sklSize"].toLong()};
        refresh();
    };
    fetchWithRetries(*this, request::petSkillCosts, {}, then);
}

void PetSkillView::refresh() {
    const PetSkillItem skill = this->skill();
    const PetSkillLevelUp step(skill);
    const bool locked = skill.unlockRank > 0, grows = !isForeign_ && !step.isMaxLevel();
    ui.setText("nameLabel", skill.name(), skill.color());
    ui.setIcon("nowIcon", skill, {.cornerText = tr("@SkillLevel", skill.level), .isGrey = locked});
    ui.setIcon("nextIcon", skill, {.cornerText = tr("@SkillLevel", skill.level + 1), .isGrey = locked});
    ui.setVisible("nextIcon", grows);
    ui.setVisible("arrowSprite", grows);
    ui.get<ChangeView>("changes").showPreview({step.value});

    std::string limit;
    if (locked)
        limit = tr("@SkillJinJieUnlock", skill.unlockRank);
    else if (!isForeign_ && step.isMaxLevel())
        limit = tr("@petskillLimit");
    else if (!isForeign_ && pet().level < step.minPetLevel)
        limit = tr("@petlvlow", step.minPetLevel);
    ui.setText("limitLabel", limit);
    const bool offered = grows && !locked && levelUpCost_.id > 0;
    ui.setVisible("costRow", offered);
    ItemCost food = levelUpCost_;
    food.neededCount = step.itemCost;
    if (offered) ui.get<CostView>("costs").setCosts({{Item::byId(ItemCost::silverId), step.silverCost}, food});
}

void PetSkillView::teachSkill() {
    const PetSkillLevelUp step(skill());
    const List<Gate> gates = {
        Price{Currency::Silver, step.silverCost},
        {levelUpCost_.reportedCount >= step.itemCost, errorText(noFood)},
        {pet().level >= step.minPetLevel, tr("@petlvLowUpSkill")},
    };
    const auto keep = [object = pet_.instanceId](const Json& reply) { applyPetGrowth(object, reply["pet"]); };
    const auto then = [this, used = step.itemCost](const Json&) {
        levelUpCost_.reportedCount -= used;
        refresh();
        playCelebration(*this, ui["nowIcon"], "zhuangbeiqianghua", "u_xiakeqianghua");
        if (onTaught_) onTaught_();
    };
    const auto failed = [this](const RequestError& refusal) {
        const bool full = refusal.errorCode > 0 && refusal.reply["err"].toString().empty();
        showToast(full ? tr("@PetSkillFull") : refusal.message);
        refetchSkill();
    };
    const auto doubtful = [this] {
        ::refetch(*this, {ItemKind::Pet}, [this] {
            refresh();
            if (onTaught_) onTaught_();
        });
        refetchSkill();
    };
    takeGrowthStep(
        *this, gates, request::upgradePetSkill, {{"id", pet_.instanceId}, {"sklId", skillIndex_}},
        {.updateModels = keep, .then = then, .onFailure = failed, .onLostReply = doubtful, .showsOwnErrors = true});
}
