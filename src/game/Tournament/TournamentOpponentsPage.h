#pragma once
#include "game/Tournament/Tournament.h"
#include "ui/Page.h"

// Three to choose an opponent from. Once the week is over they are its best three, to be looked at.
class TournamentOpponentsPage : public Page {
public:
    explicit TournamentOpponentsPage(Size size);
    void refetch() override;

private:
    void refresh();
    void fillOpponent(const std::string& nodeName, std::size_t opponentIndex);
    void tapOpponent(std::size_t opponentIndex);
    void fetchOtherOpponents();
    void offerTries();
};
