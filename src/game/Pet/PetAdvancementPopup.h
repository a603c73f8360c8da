#pragma once
#include "data/OwnedItem.h"
#include "ui/ChangeView.h"
#include "ui/CostView.h"
#include "ui/Popup.h"

// Shows the next rank of a pet and its costs, and lets the player advance the pet.
class PetAdvancementPopup : public Popup {
public:
    explicit PetAdvancementPopup(InstanceId petInstanceId);

private:
    void fetchPreview();
    void showPreview(const Json& reply);
    void confirmAdvancement();
    void playAdvancement(const OwnedItem& petBefore);

    const InstanceId petInstanceId_;
    Json preview_;
};
