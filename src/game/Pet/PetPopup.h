#pragma once
#include <optional>

#include "data/Player.h"
#include "ui/Popup.h"

// Shows a pet with its values, skills and fate. The player's own pets can be trained, advanced, locked and replaced
// here.
class PetPopup : public Popup {
public:
    struct Options {
        InstanceId petInstanceId = {};
        // The line-up sets this function. Without it, the popup has a button for locking the pet.
        Handler onReplace = {};

        // This pet is shown instead of one of the player's own.
        std::optional<OwnedItem> readOnlyPet = {};
        // The text is shown in place of the hero to whom the pet belongs.
        std::string noWearerText = {};
    };
    explicit PetPopup(Options options);

protected:
    void onEnterActiveScene() override;

private:
    CheckedPointer<const OwnedItem> pet() const {
        return readOnlyPet_ ? CheckedPointer<const OwnedItem>(&*readOnlyPet_) : player().pets().find(petInstanceId_);
    }
    void refetch() override;
    void refresh();
    void toggleLock();
    void openSkillPopup(int skillNumber);

    const InstanceId petInstanceId_;
    const std::string noWearerText_;
    const std::optional<OwnedItem> readOnlyPet_;
};
