/*
 * Places a view of one pet skill in the middle of the popup and has it show the chosen skill.
 */
#include "game/Pet/PetSkillBox.h"

#include "game/Pet/PetSkillView.h"

PetSkillBox::PetSkillBox(Options options) : Popup({.layout = "pet/skill_box"}) {
    Node& room = ui["skillPlace"];
    auto view = std::make_unique<PetSkillView>(room.size(), std::move(options.pet), options.foreign);
    static_cast<PetSkillView&>(room.add(std::move(view), {.from = Point{0.5f, 0.5f}})).show(options.skill);
}
