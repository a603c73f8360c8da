#include "game/Pet/PetSkillView.h"

#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "game/Pet/Pets.h"
#include "net/Renew.h"
#include "net/requests/Pet.h"
#include "ui/Celebration.h"
#include "ui/ChangeView.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {
constexpr int noFood = 210033;
}

PetSkillView::PetSkillView(Size size, Owned pet, bool foreign, Handler taught)
    : Widget(size),
      Screen(static_cast<Widget&>(*this)),
      pet_(std::move(pet)),
      foreign_(foreign),
      taught_(std::move(taught)) {
    setAnchor({0.5f, 0.5f});
    load("pet/skill", *this, size);
    onTap("raiseBtn", [this] { teach(); });
}

Owned PetSkillView::pet() const {
    const Maybe<const Owned> now = foreign_ ? nullptr : player().pets().find(pet_.object);
    return now ? *now : pet_;
}

PetSkill PetSkillView::skill() const {
    for (const PetSkill& one : skillsOf(pet()))
        if (one.id == skill_) return one;
    return {{.kind = ITEM_TYPE::chongwu_jineng, .id = skill_}};
}

void PetSkillView::show(int skill) {
    skill_ = skill;
    refresh();
    if (food_.id == 0) ask();
}

// Without an answer nobody knows what it takes, and nothing is offered.
void PetSkillView::ask() {
    if (foreign_) return;
    const auto then = [this](const Value& reply) {
        food_ = {Thing::item(reply["sklItemId"].toInt()), 0, reply["sklSize"].toLong()};
        refresh();
    };
    fetch(*this, request::petSkillFood, {}, then);
}

void PetSkillView::refresh() {
    const PetSkill skill = this->skill();
    const SkillStep step(skill);
    const bool locked = skill.opensAt > 0, grows = !foreign_ && !step.isLast();
    ui.text("nameLabel", skill.name(), skill.color());
    ui.icon("nowIcon", skill, {.note = tr("@SkillLevel", skill.level), .grey = locked});
    ui.icon("nextIcon", skill, {.note = tr("@SkillLevel", skill.level + 1), .grey = locked});
    ui.show("nextIcon", grows);
    ui.show("arrowSprite", grows);
    ui.get<ChangeView>("changes").set({step.value});

    std::string limit;
    if (locked)
        limit = tr("@SkillJinJieUnlock", skill.opensAt);
    else if (!foreign_ && step.isLast())
        limit = tr("@petskillLimit");
    else if (!foreign_ && pet().level < step.petLevel)
        limit = tr("@petlvlow", step.petLevel);
    ui.text("limitLabel", limit);
    const bool offered = grows && !locked && food_.id > 0;
    ui.show("costRow", offered);
    Cost food = food_;
    food.needed = step.items;
    if (offered) ui.get<CostView>("costs").set({{Thing::item(Cost::silver), step.silver}, food});
}

void PetSkillView::teach() {
    const SkillStep step(skill());
    const List<Gate> gates = {
        Price{Currency::Silver, step.silver},
        {food_.told >= step.items, errorText(noFood)},
        {pet().level >= step.petLevel, tr("@petlvLowUpSkill")},
    };
    const auto keep = [object = pet_.object](const Value& reply) { petGrew(object, reply["pet"]); };
    const auto then = [this, used = step.items](const Value&) {
        food_.told -= used;
        refresh();
        celebrate(*this, ui["nowIcon"], "zhuangbeiqianghua", "u_xiakeqianghua");
        if (taught_) taught_();
    };
    const auto failed = [this](const Refusal& refusal) {
        const bool full = refusal.code > 0 && refusal.reply["err"].toString().empty();
        toast(full ? tr("@PetSkillFull") : refusal.text);
        ask();
    };
    const auto doubtful = [this] {
        ::renew(*this, {ITEM_TYPE::chongwu}, [this] {
            refresh();
            if (taught_) taught_();
        });
        ask();
    };
    grow(*this, gates, request::teachPet, {{"id", pet_.object}, {"sklId", skill_}},
         {.keep = keep, .then = then, .failed = failed, .doubtful = doubtful, .ownWords = true});
}
