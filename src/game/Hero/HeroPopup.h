#pragma once
#include "data/Modes.h"
#include "data/Player.h"
#include "ui/Popup.h"

// All about one of the player's own heroes: what he is worth, what he can do and whom he is bound to. From here he is
// strengthened, advanced, locked, and replaced by another one.
class HeroPopup : public Popup {
public:
    struct Options {
        InstanceId hero;         // by object
        Handler onReplace = {};  // chooses another one for his place in the line-up; without it there is no such button
        HeroDetailsOrigin openedFrom = HeroDetailsOrigin::HeroList;
    };
    explicit HeroPopup(Options options);

protected:
    void onEnter() override;

private:
    CheckedPointer<const OwnedItem> hero() const { return player().heroes().find(hero_); }
    void refetch() override;
    void showHero(const Json& reply);
    void setLocked(bool isLocked);
    void openFeeding();
    void openAdvancement();

    const InstanceId hero_;
    const HeroDetailsOrigin openedFrom_;
};
