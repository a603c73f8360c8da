/*
 * Puts a PetSkillView for the given pet in the middle of the popup; that view does the displaying
 * and upgrading of the skill.
 */
#include "game/Pet/PetSkillPopup.h"

#include "game/Pet/PetSkillView.h"

PetSkillPopup::PetSkillPopup(Options options) : Popup({.layout = "pet/skill_box"}) {
    Node& container = ui["skillPlace"];
    auto view = std::make_unique<PetSkillView>(
        container.size(), PetSkillView::Options{.pet = std::move(options.pet), .isReadOnly = options.isReadOnly});
    static_cast<PetSkillView&>(container.addChild(std::move(view), {.parentAnchor = Point{0.5f, 0.5f}}))
        .showSkill(options.skillId);
}
