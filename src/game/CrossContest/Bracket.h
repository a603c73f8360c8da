#pragma once

#include "engine/List.h"
#include "game/Contest/Contestant.h"

// The knockout rounds of sixteen players. Slots count from 0 in the order of the bracket, and -1 stands for no player.
// Rounds, and the matches of each round, count from 1.
class Bracket {
public:
    static constexpr int slotCount = 16, roundCount = 4;

    struct Match {
        int firstSlot = -1, secondSlot = -1;
        // The value is -1 until the match is decided.
        int winnerSlot = -1;
    };

    Bracket() = default;
    // Reads a reply to cross/crossStakeList.
    explicit Bracket(const Json& reply);

    const List<Contestant>& players() const { return players_; }
    bool isEliminated(int slot) const { return winsBySlot_[std::size_t(slot)] < maxWins_; }
    Match match(int roundNumber, int matchNumber) const;
    int championSlot() const { return championSlot_; }

private:
    List<Contestant> players_;
    List<int> winsBySlot_;
    // The players at the beginning of each round, as far as they are known.
    List<List<int>> slotsByRound_;
    int maxWins_ = 0, championSlot_ = -1;
};
