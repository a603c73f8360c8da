#pragma once
#include "game/Tournament/Tournament.h"
#include "ui/Page.h"

// Offers three opponents. After the end of the week, it shows the best three players.
class TournamentOpponentsPage : public Page {
public:
    explicit TournamentOpponentsPage(Size size);
    void refetch() override;

private:
    void refresh();
    void fillOpponent(const std::string& nodePrefix, std::size_t opponentIndex);
    void fightOpponentOrViewTopPlayer(std::size_t opponentIndex);
    void replaceOpponents();
    void offerMoreTries();
};
