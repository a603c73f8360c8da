#include "game/Pet/PetRows.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Pet/Pets.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/Stars.h"

namespace {

void bindIt(Ui& row, const Owned& pet) {
    row.icon("iconSprite", pet);
    row.text("nameLabel", pet.name(), pet.color());
    row.text("clsLabel", gradeNote(pet.cls));
    const bool grows = !onlyFeeds(pet);
    row.text("lvLabel", grows ? levelText(pet.level) : "");
    row.text("aptitudeLabel", grows ? tr("@Quolity") + pet.row()["arr_zizhi"].toString() : tr("@FeedsPets"));
    row.get<Stars>("stars").set(pet.quality());
    row.text("dutyLabel", pet.wearer > 0 ? tr("@PetOf", Thing::hero(pet.wearer).name()) : "", palette("good"));
    row.show("lockSprite", pet.locked);
    row.show("fateSprite", pet.record["fateState"].toInt() == 1);
}

}  // namespace

void bindPet(Ui& row, const Owned& pet) {
    bindIt(row, pet);
    row.show("qianghuaBtn", !onlyFeeds(pet));
    row.show("jinjieBtn", pet.row()["limit"].toInt() != 0);
    showLock(row["jinjieBtn"], OPENCHECK_TYPE::XiaKe_JinJie);
}

void bindSoldPet(Ui& row, const Ware& ware) {
    if (const Maybe<const Owned> pet = player().pets().find(ware.object)) bindIt(row, *pet);
    row.text("priceLabel", countText(ware.price));
}

void showSkills(Ui& ui, const Owned& pet, int marked) {
    const List<PetSkill> skills = skillsOf(pet);
    ui.each("skill", 1, 4, [&](Node&, int number) {
        const PetSkill* skill = number <= int(skills.size()) ? &skills[std::size_t(number - 1)] : nullptr;
        const std::string icon = fmt::format("skillIcon{}", number), name = fmt::format("skillName{}", number);
        const bool locked = !skill || skill->opensAt > 0;
        ui.show(icon, skill);
        if (skill) ui.icon(icon, *skill, {.note = locked ? "" : std::to_string(skill->level), .grey = locked});
        ui.show(fmt::format("skillLock{}", number), locked);
        ui.show(fmt::format("skillMark{}", number), number == marked);
        if (!skill)
            ui.text(name, "");
        else if (locked)
            ui.text(name, tr("@SkillJinJieUnlock", skill->opensAt), palette("note"));
        else
            ui.text(name, skill->name(), palette("text"));
    });
}
