#pragma once
#include "data/OwnedItem.h"
#include "ui/Popup.h"

// A hero rises to his next class: what he is and what he would be, what it takes, and the step itself. The one after it
// follows at once, as long as there is one.
class HeroAdvancementPopup : public Popup {
public:
    struct Options {
        InstanceId hero;  // by object
    };
    explicit HeroAdvancementPopup(Options options);

private:
    void showState(const Json& reply);
    void fetchState();
    void advanceHero();
    void playAdvancement(const Json& before, const Json& now);

    const InstanceId hero_;
    Json reply_;  // how it stands, and the next step
};
