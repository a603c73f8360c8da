#pragma once
#include "data/OwnedItem.h"
#include "ui/ChangeView.h"
#include "ui/CostView.h"
#include "ui/Popup.h"

// A pet rises to its next class: what that takes, and what it will be then.
class PetAdvancementPopup : public Popup {
public:
    struct Options {
        InstanceId pet;  // by object
    };
    explicit PetAdvancementPopup(Options options);

private:
    void fetchState();
    void showState(const Json& reply);
    void advancePet();
    void playAdvancement(const OwnedItem& before);

    const InstanceId pet_;
    Json reply_;
};
