#pragma once
#include "data/Modes.h"
#include "data/Player.h"
#include "ui/Popup.h"

// Shows one of the player's heroes: values, talents, skills and fates. The hero can be strengthened, advanced, locked
// and replaced here.
class HeroPopup : public Popup {
public:
    struct Options {
        InstanceId heroInstanceId;
        // Without this callback the popup has no button for replacing the hero in the line-up.
        Handler onReplace = {};
        HeroDetailsOrigin openedFrom = HeroDetailsOrigin::HeroList;
    };
    explicit HeroPopup(Options options);

protected:
    void onEnterActiveScene() override;

private:
    CheckedPointer<const OwnedItem> hero() const { return player().heroes().find(heroInstanceId_); }
    void refetch() override;
    void loadAndShow(const Json& reply);
    void sendLockChange(bool isLocked);
    void openFeedingScene();
    void checkThenOpenAdvancement();

    const InstanceId heroInstanceId_;
    const HeroDetailsOrigin openedFrom_;
};
