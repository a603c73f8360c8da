#pragma once
#include "data/BagItem.h"
#include "data/Json.h"
#include "ui/Popup.h"

// Opens when the player has too little stamina or energy, and offers to use pills or to buy one that works at once.
class StaminaOrEnergyPillPopup : public Popup {
public:
    // The numbers are rows of the table of items.
    enum Pill { Stamina = 4007, Energy };
    struct Options {
        Pill pill = Stamina;
    };
    explicit StaminaOrEnergyPillPopup(const Options& options);

    void refetch() override;

private:
    void loadAndShow(const Json& reply);
    void chooseCountThenUsePills();
    void usePillsAndClose(int count);
    void buyAndUsePill();
    void refetchAfterFailure();

    const BagItem pill_;
    long long ownedCount_ = 0;
    Json shopOffer_;
};
