#pragma once
#include <functional>
#include <string>

#include "data/GameTime.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Contest/PlayerRow.h"

class Navigator;
class Scope;

// The martial contest: a week of fights for points, and how far the player has come in it.
class Tournament {
public:
    enum Kind { Offered = 1, Revenge, OfTheRanks };  // of a fight: how one has found the opponent

    void load(const Value& reply);               // of tournament/getInfo
    void loadOpponents(const Value& reply);      // of tournament/refresh
    void bought(int count, const Value& reply);  // more tries

    int tries() const { return tries_; }
    int rank() const { return rank_; }  // 0: none
    long long score() const { return score_; }
    int forSale() const { return forSale_; }  // more tries, or less than 0: without an end,
    int priceOfTry() const { return price_; }
    bool isOver() const { return over_; }                            // until the next week:
    const List<PlayerRow>& opponents() const { return opponents_; }  // the best three then
    const Moment& mayRefresh() const { return mayRefresh_; }

private:
    int tries_ = 0, rank_ = 0, forSale_ = 0, price_ = 0;
    long long score_ = 0;
    bool over_ = false;
    List<PlayerRow> opponents_;
    Moment mayRefresh_;
};

inline Tournament& tournament() {
    return context().model<Tournament>();
}

// The way to every fight of the contest. `changed`: he is no longer to be found there.
void fightInTournament(Scope& asking, Tournament::Kind kind, const PlayerRow& opponent, std::function<void()> changed);

void addTournament(Navigator& navigator);
