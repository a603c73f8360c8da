#pragma once
#include <optional>

#include "data/Player.h"
#include "ui/Popup.h"

// All about one of the player's own pets: what it is worth, what it can do and whom it gets on with. From here it is
// strengthened, advanced, locked, and replaced by another one. Any other pet is only looked at.
class PetPopup : public Popup {
public:
    struct Options {
        InstanceId pet = {};     // by object
        Handler onReplace = {};  // in the line-up: chooses another one; pets are locked where there is no such button

        std::optional<OwnedItem> foreignPet = {};  // in place of an own one
        std::string note = {};                     // said of it
    };
    explicit PetPopup(Options options);

protected:
    void onEnter() override;

private:
    CheckedPointer<const OwnedItem> pet() const {
        return foreignPet_ ? CheckedPointer<const OwnedItem>(&*foreignPet_) : player().pets().find(pet_);
    }
    void refetch() override;
    void refresh();
    void toggleLock();
    void showSkill(int skillIndex);

    const InstanceId pet_;
    const std::string note_;
    const std::optional<OwnedItem> foreignPet_;
};
