#pragma once
#include "game/Tournament/Tournament.h"
#include "ui/Screen.h"

// Three to choose an opponent from. Once the week is over they are its best three, to be looked at.
class TournamentOpponents : public Widget, public Screen {
public:
    explicit TournamentOpponents(Size size);

private:
    void ask();
    void refresh();
    void fill(const std::string& spot, std::size_t place);
    void touch(std::size_t place);
    void askForOthers();
    void buyTries();
};
