#include "game/Pet/PetSkillPopup.h"

#include "game/Pet/PetSkillView.h"

PetSkillPopup::PetSkillPopup(Options options) : Popup({.layout = "pet/skill_box"}) {
    Node& room = ui["skillPlace"];
    auto view = std::make_unique<PetSkillView>(room.size(), std::move(options.pet), options.isForeign);
    static_cast<PetSkillView&>(room.addChild(std::move(view), {.parentShare = Point{0.5f, 0.5f}}))
        .showSkill(options.skillIndex);
}
