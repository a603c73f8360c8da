#pragma once
#include <functional>
#include <optional>
#include <string>

#include "data/ServerClock.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Contest/Contestant.h"

class Navigator;
class Scope;

// The player's state in the tournament, in which players fight for points for a week.
class Tournament {
public:
    // Requests use these numbers.
    enum OpponentSource { Offered = 1, Revenge, FromRanking };

    // Takes over the reply to tournament/getInfo.
    void load(const Json& reply);
    // Takes over the reply to tournament/refresh.
    void loadOpponents(const Json& reply);
    void loadPurchasedTries(int purchasedCount, const Json& reply);

    int remainingFightsToday() const { return remainingFightsToday_; }
    // This is 0 for players without a position.
    int position() const { return position_; }
    long long points() const { return points_; }
    std::optional<int> purchasableTriesIfLimited() const { return purchasableTriesIfLimited_; }
    int tryPriceGold() const { return tryPriceGold_; }
    // The next tournament begins on Monday.
    bool isWeekOver() const { return isWeekOver_; }
    // After the end of the week, these are the best three players.
    const List<Contestant>& opponentsOrTopPlayers() const { return opponentsOrTopPlayers_; }
    const TimePoint& nextRefreshAllowedAt() const { return nextRefreshAllowedAt_; }

private:
    int remainingFightsToday_ = 0, position_ = 0, tryPriceGold_ = 0;
    std::optional<int> purchasableTriesIfLimited_ = 0;
    long long points_ = 0;
    bool isWeekOver_ = false;
    List<Contestant> opponentsOrTopPlayers_;
    TimePoint nextRefreshAllowedAt_;
};

inline Tournament& tournament() {
    return context().model<Tournament>();
}

// Starts a fight. `onFightNotStarted` is called if the opponent is no longer available, or if the request failed.
void checkTournamentOpponentThenFight(Scope& owner, Tournament::OpponentSource opponentSource,
                                      const Contestant& opponent, std::function<void()> onFightNotStarted);

void registerTournament(Navigator& navigator);
