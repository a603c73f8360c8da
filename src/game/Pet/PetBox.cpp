/*
 * Shows one pet, either the player's own, looked up by id, or a copy handed in as other_; pet()
 * hides the difference. refresh() draws everything from pet() and needs it to be there. Entering
 * the screen, closing the advancement or skill popup and a failed lock request all go through
 * renew(), which renews the pets and then redraws or closes. For other_ it does nothing, so such a
 * pet is drawn by the constructor alone.
 */
#include "game/Pet/PetBox.h"

#include "data/Texts.h"
#include "game/Pet/PetAdvancement.h"
#include "game/Pet/PetFeeding.h"
#include "game/Pet/PetRows.h"
#include "game/Pet/PetSkillBox.h"
#include "game/Pet/Pets.h"
#include "net/Renew.h"
#include "net/requests/Pet.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/Lore.h"
#include "ui/Sections.h"
#include "ui/ThingCard.h"
#include "ui/Toast.h"

namespace {

constexpr float highest = 820;
constexpr int lockedMessage = 28, unlockedMessage = 29;

Words loreOf(const Owned& pet) {
    Lore lore;
    // Without a fate text its heading is left out too; the introduction is added in either case.
    if (const std::string fate = petFate(pet.id, pet.cls, true, true); !fate.empty()) {
        lore.part("@Fates");
        lore.entry(pet.row()["fateName"].toString(), fate, pet.record["fateState"].toInt() == 1);
    }
    lore.part("@Introduction", pet.row()["attribute"].toString());
    return lore.text;
}

}  // namespace

PetBox::PetBox(Options options)
    : Popup({.layout = "pet/pet", .size = popupSize(highest)}),
      pet_(std::move(options.pet)),
      note_(std::move(options.note)),
      other_(std::move(options.other)) {
    // Both buttons are decided before replace is moved into the handler below, as it can no longer
    // be relied on after that.
    ui.show("lock_btn", !options.replace && !other_);
    ui.show("changeBtn", bool(options.replace));
    onTap("changeBtn", [this, replace = std::move(options.replace)] {
        tell(replace);
        close();
    });
    onTap("qiangHuBtn", [this] { openPetFeeding(*this, pet_); });
    onTap("jinJieBtn", [this] {
        if (mayOpen(OPENCHECK_TYPE::XiaKe_JinJie)) open<PetAdvancement>({.pet = pet_}).onClosed([this] { renew(); });
    });
    onTap("lock_btn", [this] { lock(); });
    ui.each("skill", 1, 4, [this](Node& place, int number) { onTap(place, [this, number] { look(number); }); });
    guide("hero_info_qianghua_btn", "qiangHuBtn");
    guide("heroinfo_close_btn", "closeBtn");
    // An own pet that is not known yet stays undrawn here; the renewal in onEnter() draws it or
    // closes the popup.
    if (pet()) refresh();
}

// It may have grown on another screen.
void PetBox::onEnter() {
    Popup::onEnter();
    renew();
}

void PetBox::renew() {
    if (other_) return;
    ::renew(*this, {ITEM_TYPE::chongwu}, [this] { pet() ? refresh() : close(); });
}

void PetBox::refresh() {
    const Owned& pet = *this->pet();
    ui.get<ThingCard>("card").show(pet, gradeNote(pet.cls));
    ui.text("levelLabel", onlyFeeds(pet) ? "" : fmt::format("{}/{}", pet.level, highestLevelOf(pet)));
    for (const char* ofPets : {"levelTitle", "values"}) ui.show(ofPets, !onlyFeeds(pet));
    const List<Change> values = valuesOf(pet);
    for (std::size_t i = 0; i < values.size(); ++i)
        ui.text(fmt::format("baseLabel{}", i + 1), values[i].text(values[i].now));
    ui.text("ownerLabel", pet.wearer > 0 ? tr("@PetOf", Thing::hero(pet.wearer).name()) : note_);
    ui.picture("lock_btn", pet.locked ? "lock" : "lock/open");

    const bool grows = !other_ && !onlyFeeds(pet);
    ui.show("qiangHuBtn", grows);
    showLock(ui["jinJieBtn"], OPENCHECK_TYPE::XiaKe_JinJie);
    // A limit of 0 in the pet's row takes the advance button away, while feeding is still offered.
    ui.show("jinJieBtn", grows && pet.row()["limit"].toInt() != 0);
    showSkills(ui, pet);
    ui.show("skillRow", !skillsOf(pet).empty());

    fillWith(ui.get<ScrollView>("scroll"), loreOf(pet));
}

void PetBox::lock() {
    if (!pet()) return;  // it is being asked for
    // Settled once before sending, so that the request, the stored pet and the message agree on
    // the new state.
    const bool locked = !pet()->locked;
    const auto keep = [=, object = pet_](const Value&) {
        player().pets().update(Value::object({{"_id", object}, {"lock", int(locked)}}));
    };
    const auto then = [=, this](const Value&) {
        refresh();
        toast(messageText(locked ? lockedMessage : unlockedMessage));
    };
    const auto failed = [this](const Refusal&) { renew(); };
    send(request::lockPet, {{"cids", pet_}, {"lock", int(locked)}}, {.keep = keep, .then = then, .failed = failed});
}

void PetBox::look(int skill) {
    if (!pet()) return;
    const List<PetSkill> skills = skillsOf(*pet());
    // Numbers start at 1, the list at 0; for a pet with two skills, taps on places 3 and 4 do
    // nothing.
    if (skill <= int(skills.size()))
        open<PetSkillBox>({.pet = *pet(), .skill = skills[std::size_t(skill - 1)].id, .foreign = other_.has_value()})
            .onClosed([this] { renew(); });
}
