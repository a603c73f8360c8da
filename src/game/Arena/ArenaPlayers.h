#pragma once
#include "data/GameTime.h"
#include "engine/List.h"
#include "game/Contest/PlayerRow.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// How the player stands in the arena, as he was told last.
struct ArenaStanding {
    int rank = 0, best = 0;
};
ArenaStanding& arenaStanding();

// People on the arena's ladder: those whom the player may challenge, or its top.
class ArenaPlayers : public Page {
public:
    enum Kind { Opponents, Top };
    ArenaPlayers(Size size, const Value& reply, Kind kind);

    void renew() override;

private:
    Question question();
    void load(const Value& reply);
    void showOwn(const Value& reply);
    void showOwnRow();
    std::string restTitle() const;
    void showRest();
    void bind(Ui& row, const PlayerRow& one) const;

    void challenge(const PlayerRow& one);
    void fight(const PlayerRow& one);

    Kind kind_;
    List<PlayerRow> players_;
    RowList<PlayerRow> rows_;
    Moment payAt_;         // the places are rewarded,
    bool isPaid_ = false;  // or this is over
};
