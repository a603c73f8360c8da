#pragma once
#include "game/Core/BaseScene.h"
#include "game/Player/SupportLineUp.h"
#include "ui/Popup.h"

// Shows the six support slots: their heroes, what each of them passes on to the line-up, and buttons to open and
// strengthen slots.
class SupportSlotsScene : public BaseScene {
public:
    explicit SupportSlotsScene(int slotNumber = 1);
    std::unique_ptr<BaseScene> makeResizedCopy() const override {
        return std::make_unique<SupportSlotsScene>(slotNumber_);
    }

private:
    void onEnterActiveScene() override;
    void refetch() override;
    void refresh();
    void showHeads();
    void showFigures();
    void showSlotDetails();
    void chooseHeroOrConfirmOpening();
    void handleFigureTap();
    void confirmOpenSlot();
    void openSupporterChoice();
    void openStrengthening();

    int slotNumber_;
    // These are the picture names of all pages, which are only rebuilt after a change.
    std::string shownPictureNames_;
};

// Shows what the next level of a support slot gives and costs, and the bonuses of its higher levels.
class SupportSlotStrengtheningPopup : public Popup {
public:
    explicit SupportSlotStrengtheningPopup(int slotNumber);

private:
    enum class Transition { Immediate, Animated };
    void showNextLevel(Transition transition);
    void strengthenSlot();

    const int slotNumber_;
};
