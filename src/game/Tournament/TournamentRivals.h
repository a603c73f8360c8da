#pragma once
#include "engine/List.h"
#include "game/Tournament/Tournament.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Those whom the player may fight besides the three who are offered: who has beaten him, or who stands above him.
class TournamentRivals : public Page {
public:
    TournamentRivals(Size size, Tournament::Kind kind);
    void renew() override;

private:
    void bind(Ui& row, const PlayerRow& one) const;
    void fight(const PlayerRow& one);
    bool mayChallenge() const;

    const Tournament::Kind kind_;
    List<PlayerRow> rivals_;
    int tries_ = 0, rank_ = 0;  // the player's
    RowList<PlayerRow> rows_;
};
