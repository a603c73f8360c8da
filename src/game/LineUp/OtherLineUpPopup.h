#pragma once
#include "game/LineUp/LineUpView.h"
#include "game/Player/LineUp.h"
#include "ui/Popup.h"

// Shows the heroes of another player and the items that they wear.
class OtherLineUpPopup : public Popup {
public:
    explicit OtherLineUpPopup(LineUp lineUp);

private:
    void showItem(const LineUpHero& hero, const LineUpView::ItemSlot& slot);

    const LineUp lineUp_;
};

// Fetches the line-up first. If that fails, the player is told why and nothing opens.
void openOtherLineUp(Scope& owner, const std::string& account, std::function<void()> onClosed = {});
