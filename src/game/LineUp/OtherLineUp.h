#pragma once
#include "game/LineUp/LineUpView.h"
#include "game/Player/LineUp.h"
#include "ui/Popup.h"

// The line-up of another player, to be looked at: his heroes, and all that they wear.
class OtherLineUp : public Popup {
public:
    struct Options {
        LineUp lineUp;
    };
    explicit OtherLineUp(Options options);

private:
    void look(const LineUpHero& hero, const LineUpView::Slot& slot);

    const LineUp lineUp_;
};

// Asks for it first; without an answer nothing opens, and the player has read why.
void showLineUp(Scope& asking, const std::string& account, std::function<void()> closed = {});
