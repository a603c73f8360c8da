#pragma once
#include "game/Core/BaseScene.h"
#include "game/Player/SupportLineUp.h"
#include "ui/Popup.h"

// The six places behind those who fight: who stands there, what he passes on to all of them, and how places are opened
// and strengthened.
class SupportSlotsScene : public BaseScene {
public:
    explicit SupportSlotsScene(int slotNumber = 1);
    std::unique_ptr<BaseScene> makeResizedCopy() const override {
        return std::make_unique<SupportSlotsScene>(slotNumber_);
    }

private:
    void onEnter() override;
    void refetch() override;
    void refresh();
    void showHeads();
    void showFigures();
    void showSlot();
    void runSlotAction();
    void tapFigure();
    void confirmOpenSlot();
    void openHeroChoice();
    void openStrengthening();

    int slotNumber_;
    std::string shownFigures_;  // that the pages show
};

// What the next level of a place gives and costs, and what its higher levels bring besides.
class SupportSlotPopup : public Popup {
public:
    struct Options {
        int slotNumber;
    };
    explicit SupportSlotPopup(Options options);

private:
    void showLevel(bool hasGrown);
    void strengthenSlot();

    const int slotNumber_;
};
