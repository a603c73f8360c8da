#pragma once

#include "engine/List.h"
#include "game/Contest/Contestant.h"

// The knockout of sixteen, as far as it has come. Slots count from 0 in the order of the bracket, rounds and the
// matches in them from 1; nobody is -1.
class Bracket {
public:
    static constexpr int slotCount = 16, roundCount = 4;

    struct Match {
        int firstSlot = -1, secondSlot = -1;
        int winnerSlot = -1;  // -1: it is not decided
    };

    Bracket() = default;
    explicit Bracket(const Json& reply);  // of cross/crossStakeList

    const List<Contestant>& players() const { return players_; }
    bool isEliminated(int slot) const { return winsBySlot_[std::size_t(slot)] < maxWins_; }
    Match match(int roundNumber, int matchNumber) const;
    int championSlot() const { return championSlot_; }

private:
    List<Contestant> players_;
    List<int> winsBySlot_;
    List<List<int>> slotsByRound_;  // who is there at the beginning of each round that is known
    int maxWins_ = 0, championSlot_ = -1;
};
