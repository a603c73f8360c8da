#pragma once
#include <optional>

#include "data/Player.h"
#include "ui/Popup.h"

// All about one of the player's own pets: what it is worth, what it can do and whom it gets on with. From here it is
// strengthened, advanced, locked, and replaced by another one. Any other pet is only looked at.
class PetBox : public Popup {
public:
    struct Options {
        ObjectId pet = {};     // by object
        Handler replace = {};  // in the line-up: chooses another one; pets are locked where there is no such button

        std::optional<Owned> other = {};  // in place of an own one
        std::string note = {};            // said of it
    };
    explicit PetBox(Options options);

protected:
    void onEnter() override;

private:
    Maybe<const Owned> pet() const { return other_ ? Maybe<const Owned>(&*other_) : player().pets().find(pet_); }
    void renew() override;
    void refresh();
    void lock();
    void look(int skill);

    const ObjectId pet_;
    const std::string note_;
    const std::optional<Owned> other_;
};
