#pragma once
#include <functional>
#include <string>

#include "data/GameTime.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Contest/Contestant.h"

class Navigator;
class Scope;

// The martial contest: a week of fights for points, and how far the player has come in it.
class Tournament {
public:
    enum OpponentSource { Offered = 1, Revenge, FromRanking };  // of a fight: how one has found the opponent

    void load(const Json& reply);                           // of tournament/getInfo
    void loadOpponents(const Json& reply);                  // of tournament/refresh
    void loadPurchasedTries(int count, const Json& reply);  // more tries

    int remainingTries() const { return remainingTries_; }
    int position() const { return position_; }  // 0: none
    long long score() const { return score_; }
    int purchasableTries() const { return purchasableTries_; }  // more tries, or less than 0: without an end,
    int tryPriceGold() const { return tryPriceGold_; }
    bool isWeekOver() const { return isWeekOver_; }                   // until the next week:
    const List<Contestant>& opponents() const { return opponents_; }  // the best three then
    const TimePoint& nextRefreshAt() const { return nextRefreshAt_; }

private:
    int remainingTries_ = 0, position_ = 0, purchasableTries_ = 0, tryPriceGold_ = 0;
    long long score_ = 0;
    bool isWeekOver_ = false;
    List<Contestant> opponents_;
    TimePoint nextRefreshAt_;
};

inline Tournament& tournament() {
    return context().model<Tournament>();
}

// The way to every fight of the contest. `changed`: he is no longer to be found there.
void startTournamentFight(Scope& owner, Tournament::OpponentSource kind, const Contestant& opponent,
                          std::function<void()> onOpponentGone);

void registerTournament(Navigator& navigator);
