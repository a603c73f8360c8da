#pragma once
#include "game/LineUp/LineUpView.h"
#include "game/Player/LineUp.h"
#include "ui/Popup.h"

// The line-up of another player, to be looked at: his heroes, and all that they wear.
class OtherLineUpPopup : public Popup {
public:
    struct Options {
        LineUp lineUp;
    };
    explicit OtherLineUpPopup(Options options);

private:
    void showItem(const LineUpHero& hero, const LineUpView::ItemSlot& slot);

    const LineUp lineUp_;
};

// Asks for it first; without an answer nothing opens, and the player has read why.
void openOtherLineUp(Scope& owner, const std::string& account, std::function<void()> onClosed = {});
