#pragma once
#include "game/Tournament/Tournament.h"
#include "ui/Page.h"

// Three to choose an opponent from. Once the week is over they are its best three, to be looked at.
class TournamentOpponents : public Page {
public:
    explicit TournamentOpponents(Size size);
    void renew() override;

private:
    void refresh();
    void fill(const std::string& spot, std::size_t place);
    void touch(std::size_t place);
    void askForOthers();
    void buyTries();
};
