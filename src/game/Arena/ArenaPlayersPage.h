#pragma once
#include "data/ServerClock.h"
#include "engine/List.h"
#include "game/Contest/Contestant.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// The player's position on the arena's ladder, from the latest reply.
struct OwnArenaPosition {
    int position = 0, bestPositionEver = 0;
};
OwnArenaPosition& ownArenaPosition();

// Lists players of the arena's ladder: either those whom the player may challenge, or the best ones.
class ArenaPlayersPage : public Page {
public:
    enum ListKind { Opponents, TopPlayers };
    ArenaPlayersPage(Size size, const Json& reply, ListKind kind);

    void refetch() override;

private:
    Request listRequest();
    void loadPlayersAndShowOwnState(const Json& reply);
    void loadAndShowOwnState(const Json& reply);
    void scrollToOwnRow();
    std::string countdownTitle() const;
    void showCountdownThenRefetch();
    void fillRow(Ui& row, const Contestant& contestant) const;

    void checkThenFight(const Contestant& opponent);
    void fight(const Contestant& opponent);

    ListKind listKind_;
    List<Contestant> players_;
    RowList<Contestant> rows_;
    // The countdown runs until the next payout of the rewards or, during a payout, until the payout ends.
    TimePoint payoutStartsOrEndsAt_;
    bool isPayoutRunning_ = false;
};
