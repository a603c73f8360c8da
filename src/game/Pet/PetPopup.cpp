/*
 * Shows one pet in a popup and leads on to training, advancement, locking and the details of a
 * skill. What is shown comes from pet(): the fixed copy for a read-only pet, otherwise the entry
 * in the player's list, looked up anew at each use. Changes made elsewhere arrive through
 * refetch(), which runs on entering the scene and after the advancement or skill popup closes; it
 * then redraws, or closes this popup if the pet is gone. refresh() dereferences pet() without a
 * check, so it may run only while the pet exists.
 */
#include "game/Pet/PetPopup.h"

#include "data/Texts.h"
#include "game/Pet/PetAdvancementPopup.h"
#include "game/Pet/PetRows.h"
#include "game/Pet/PetSkillPopup.h"
#include "game/Pet/PetTrainingScene.h"
#include "game/Pet/Pets.h"
#include "net/Refetch.h"
#include "net/requests/Pet.h"
#include "ui/FeatureLock.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/ItemIcon.h"
#include "ui/PopupSize.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {

constexpr float maxHeight = 820;
// Numbers passed to messageText() for the toast that follows a change of the lock.
constexpr int lockedMessage = 28, unlockedMessage = 29;

// The fate section comes first and is left out when there is no fate text; the introduction is
// added in either case.
RichString petDescription(const OwnedItem& pet) {
    ItemDescription description;
    if (const std::string fate = petFateText(pet.id, pet.rank, {.mergesDefences = true}); !fate.empty()) {
        description.addSection("@Fates");
        description.addEntry(pet.row()["fateName"].toString(), fate, pet.record["fateState"].toInt() == 1);
    }
    description.addSection("@Introduction", pet.row()["attribute"].toString());
    return description.content;
}

}  // namespace

PetPopup::PetPopup(Options options)
    : Popup({.layout = "pet/pet", .panelSize = popupSizeForHeight(maxHeight)}),
      petInstanceId_(std::move(options.petInstanceId)),
      noWearerText_(std::move(options.noWearerText)),
      readOnlyPet_(std::move(options.readOnlyPet)) {
    // options.onReplace has to be read here, before the handler of changeBtn moves it out of the
    // options.
    ui.setVisible("lock_btn", !options.onReplace && !readOnlyPet_);
    ui.setVisible("changeBtn", bool(options.onReplace));
    onTap("changeBtn", [this, onReplace = std::move(options.onReplace)] {
        notifyOpener(onReplace);
        close();
    });
    onTap("qiangHuBtn", [this] { openPetTrainingScene(*this, petInstanceId_); });
    onTap("jinJieBtn", [this] {
        if (checkAccess(Feature::HeroAdvancement))
            open<PetAdvancementPopup>(petInstanceId_).setCloseHandler([this] { refetch(); });
    });
    onTap("lock_btn", [this] { toggleLock(); });
    ui.forEach("skill", 1, 4,
               [this](Node& node, int number) { onTap(node, [this, number] { openSkillPopup(number); }); });
    nameForGuide("hero_info_qianghua_btn", "qiangHuBtn");
    nameForGuide("heroinfo_close_btn", "closeBtn");
    // If the player's list does not contain the pet yet, the layout stays unfilled until refetch()
    // has loaded it.
    if (pet()) refresh();
}

// The pet may have changed on another screen.
void PetPopup::onEnterActiveScene() {
    Popup::onEnterActiveScene();
    refetch();
}

void PetPopup::refetch() {
    // A read-only pet is shown from its own copy, so the player's list has no bearing on it.
    if (readOnlyPet_) return;
    refetchOutdatedItems(*this, {ItemKind::Pet}, [this] { pet() ? refresh() : close(); });
}

void PetPopup::refresh() {
    const OwnedItem& pet = *this->pet();
    ui.get<ItemCard>("card").showItem(pet, gradeSuffix(pet.rank));
    // For example, a pet at level 30 whose table allows 100 shows "30/45" while the player is at
    // level 45.
    ui.setText("levelLabel", isPetFood(pet) ? "" : fmt::format("{}/{}", pet.level, currentMaxPetLevel(pet)));
    for (const char* part : {"levelTitle", "values"}) ui.setVisible(part, !isPetFood(pet));
    const List<PropertyChange> values = petPropertyChanges(pet);
    for (std::size_t i = 0; i < values.size(); ++i)
        ui.setText(fmt::format("baseLabel{}", i + 1), values[i].valueText(values[i].before));
    ui.setText("ownerLabel", pet.wearerCardId > 0 ? tr("@PetOf", Item::hero(pet.wearerCardId).name()) : noWearerText_);
    ui.setPicture("lock_btn", pet.isLockedByPlayer ? "lock" : "lock/open");

    // Pets that only serve as food have no level or values to show and cannot be trained or
    // advanced.
    const bool canGrow = !readOnlyPet_ && !isPetFood(pet);
    ui.setVisible("qiangHuBtn", canGrow);
    updateFeatureLock(ui["jinJieBtn"], Feature::HeroAdvancement);
    ui.setVisible("jinJieBtn", canGrow && pet.row()["limit"].toInt() != 0);
    showPetSkills(ui, pet);
    ui.setVisible("skillRow", !learntAndLockedPetSkills(pet).empty());

    setContentKeepingOffset(ui.get<ScrollView>("scroll"), petDescription(pet));
}

void PetPopup::toggleLock() {
    // The list of pets is still being fetched.
    if (!pet()) return;
    const bool isLocked = !pet()->isLockedByPlayer;
    // This handler captures just the id and the new state, not the popup, so it does not depend on
    // the popup's members.
    const auto updateModels = [=, petId = petInstanceId_](const Json&) {
        player().pets().addOrUpdate(Json::object({{"_id", petId}, {"lock", int(isLocked)}}));
    };
    const auto then = [=, this](const Json&) {
        refresh();
        showToast(messageText(isLocked ? lockedMessage : unlockedMessage));
    };
    // After a failure the lock state is in doubt, so the list is consulted again instead of
    // assuming the old state.
    const auto onFailure = [this](const RequestError&) { refetch(); };
    send(request::setPetLocked, {{"cids", petInstanceId_}, {"lock", int(isLocked)}},
         {.updateModels = updateModels, .then = then, .onFailure = onFailure});
}

// Skill numbers start at 1, and a tap on a slot beyond the pet's skills does nothing. The skill
// popup gets its own copy of the pet.
void PetPopup::openSkillPopup(int skillNumber) {
    if (!pet()) return;
    const List<PetSkillState> skills = learntAndLockedPetSkills(*pet());
    if (skillNumber <= int(skills.size()))
        open<PetSkillPopup>(
            {.pet = *pet(), .skillId = skills[std::size_t(skillNumber - 1)].id, .isReadOnly = readOnlyPet_.has_value()})
            .setCloseHandler([this] { refetch(); });
}
