#pragma once
#include "data/OwnedItem.h"
#include "ui/Popup.h"

// Advances a hero to the next rank. The popup compares the hero before and after the step and shows the costs. After
// each step it offers the next one.
class HeroAdvancementPopup : public Popup {
public:
    explicit HeroAdvancementPopup(InstanceId heroInstanceId);

private:
    void showPreview(const Json& reply);
    void fetchPreview();
    void confirmAdvancement();
    void playAdvancement(const Json& advancementPreview, const Json& nextAdvancementPreview);

    const InstanceId heroInstanceId_;
    // The reply to `request::advancementPreview`: the hero now ("2") and after the next step ("3").
    Json preview_;
};
