#pragma once
#include "engine/List.h"
#include "game/Tournament/Tournament.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Lists further opponents: those who have defeated the player, or the ranking, in which the player can challenge those
// above.
class TournamentRivalsPage : public Page {
public:
    TournamentRivalsPage(Size size, Tournament::OpponentSource source);
    void refetch() override;

private:
    void fillRow(Ui& row, const Contestant& rival) const;
    void checkThenFight(const Contestant& rival);
    bool canChallengeRanking() const;

    const Tournament::OpponentSource source_;
    List<Contestant> enemiesOrRanking_;
    int remainingFightsToday_ = 0, ownPosition_ = 0;
    RowList<Contestant> rows_;
};
