#include "game/Pet/PetPopup.h"

#include "data/Texts.h"
#include "game/Pet/PetAdvancementPopup.h"
#include "game/Pet/PetFeedingScene.h"
#include "game/Pet/PetRows.h"
#include "game/Pet/PetSkillPopup.h"
#include "game/Pet/Pets.h"
#include "net/Refetch.h"
#include "net/requests/Pet.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/ItemIcon.h"
#include "ui/NavigationButtons.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {

constexpr float highest = 820;
constexpr int lockedMessage = 28, unlockedMessage = 29;

RichString loreOf(const OwnedItem& pet) {
    ItemDescription lore;
    if (const std::string fate = petFateText(pet.id, pet.rank, true, true); !fate.empty()) {
        lore.addSection("@Fates");
        lore.addEntry(pet.row()["fateName"].toString(), fate, pet.record["fateState"].toInt() == 1);
    }
    lore.addSection("@Introduction", pet.row()["attribute"].toString());
    return lore.content;
}

}  // namespace

PetPopup::PetPopup(Options options)
    : Popup({.layout = "pet/pet", .panelSize = popupSizeForHeight(highest)}),
      pet_(std::move(options.pet)),
      note_(std::move(options.note)),
      foreignPet_(std::move(options.foreignPet)) {
    ui.setVisible("lock_btn", !options.onReplace && !foreignPet_);
    ui.setVisible("changeBtn", bool(options.onReplace));
    onTap("changeBtn", [this, replace = std::move(options.onReplace)] {
        notifyOpener(replace);
        close();
    });
    onTap("qiangHuBtn", [this] { openPetFeeding(*this, pet_); });
    onTap("jinJieBtn", [this] {
        if (checkAccess(Feature::HeroAdvancement))
            open<PetAdvancementPopup>({.pet = pet_}).onClosed([this] { refetch(); });
    });
    onTap("lock_btn", [this] { toggleLock(); });
    ui.forEach("skill", 1, 4, [this](Node& place, int number) { onTap(place, [this, number] { showSkill(number); }); });
    nameForGuide("hero_info_qianghua_btn", "qiangHuBtn");
    nameForGuide("heroinfo_close_btn", "closeBtn");
    if (pet()) refresh();
}

// The pet may have changed on another screen.
void PetPopup::onEnter() {
    Popup::onEnter();
    refetch();
}

void PetPopup::refetch() {
    if (foreignPet_) return;
    ::refetch(*this, {ItemKind::Pet}, [this] { pet() ? refresh() : close(); });
}

void PetPopup::refresh() {
    const OwnedItem& pet = *this->pet();
    ui.get<ItemCard>("card").showItem(pet, gradeSuffix(pet.rank));
    ui.setText("levelLabel", isPetFood(pet) ? "" : fmt::format("{}/{}", pet.level, maxPetLevel(pet)));
    for (const char* ofPets : {"levelTitle", "values"}) ui.setVisible(ofPets, !isPetFood(pet));
    const List<PropertyChange> values = petValues(pet);
    for (std::size_t i = 0; i < values.size(); ++i)
        ui.setText(fmt::format("baseLabel{}", i + 1), values[i].valueText(values[i].before));
    ui.setText("ownerLabel", pet.wearerCardId > 0 ? tr("@PetOf", Item::hero(pet.wearerCardId).name()) : note_);
    ui.setPicture("lock_btn", pet.isLocked ? "lock" : "lock/open");

    const bool grows = !foreignPet_ && !isPetFood(pet);
    ui.setVisible("qiangHuBtn", grows);
    showFeatureLock(ui["jinJieBtn"], Feature::HeroAdvancement);
    ui.setVisible("jinJieBtn", grows && pet.row()["limit"].toInt() != 0);
    showPetSkills(ui, pet);
    ui.setVisible("skillRow", !petSkills(pet).empty());

    setScrollContent(ui.get<ScrollView>("scroll"), loreOf(pet));
}

void PetPopup::toggleLock() {
    // The list of pets is still being fetched.
    if (!pet()) return;
    const bool locked = !pet()->isLocked;
    const auto keep = [=, object = pet_](const Json&) {
        player().pets().update(Json::object({{"_id", object}, {"lock", int(locked)}}));
    };
    const auto then = [=, this](const Json&) {
        refresh();
        showToast(messageText(locked ? lockedMessage : unlockedMessage));
    };
    const auto failed = [this](const RequestError&) { refetch(); };
    send(request::lockPet, {{"cids", pet_}, {"lock", int(locked)}},
         {.updateModels = keep, .then = then, .onFailure = failed});
}

void PetPopup::showSkill(int skillIndex) {
    if (!pet()) return;
    const List<PetSkillItem> skills = petSkills(*pet());
    if (skillIndex <= int(skills.size()))
        open<PetSkillPopup>(
            {.pet = *pet(), .skillIndex = skills[std::size_t(skillIndex - 1)].id, .isForeign = foreignPet_.has_value()})
            .onClosed([this] { refetch(); });
}
