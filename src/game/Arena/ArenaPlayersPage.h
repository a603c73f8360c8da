#pragma once
#include "data/GameTime.h"
#include "engine/List.h"
#include "game/Contest/Contestant.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// How the player stands in the arena, as he was told last.
struct ArenaPosition {
    int position = 0, bestPosition = 0;
};
ArenaPosition& arenaPosition();

// People on the arena's ladder: those whom the player may challenge, or its top.
class ArenaPlayersPage : public Page {
public:
    enum ListKind { Opponents, TopPlayers };
    ArenaPlayersPage(Size size, const Json& reply, ListKind kind);

    void refetch() override;

private:
    Request listRequest();
    void load(const Json& reply);
    void showOwnState(const Json& reply);
    void showOwnRow();
    std::string cooldownTitle() const;
    void showCooldown();
    void fillRow(Ui& row, const Contestant& contestant) const;

    void checkThenFight(const Contestant& opponent);
    void fight(const Contestant& opponent);

    ListKind listKind_;
    List<Contestant> players_;
    RowList<Contestant> rows_;
    TimePoint payoutAt_;        // the places are rewarded,
    bool isPayingOut_ = false;  // or this is over
};
