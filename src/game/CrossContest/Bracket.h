#pragma once

#include "engine/List.h"
#include "game/Contest/Contestant.h"

// The knockout rounds of sixteen players. Slots count from 0 in the order of the bracket, and -1 stands for no player.
// Rounds, and the matches of each round, count from 1.
class Bracket {
public:
    static constexpr int slotCount = 16, roundCount = 4;

    struct Match {
        int firstSlotIndex = -1, secondSlotIndex = -1;
        // The value is -1 until the match is decided.
        int winnerSlotIndex = -1;
    };

    Bracket() = default;
    // Reads a reply to cross/crossStakeList.
    explicit Bracket(const Json& reply);

    const List<Contestant>& players() const { return players_; }
    bool isEliminated(int slotIndex) const { return winsBySlot_[std::size_t(slotIndex)] < mostWins_; }
    Match match(int roundNumber, int matchNumber) const;
    int championSlotIndex() const { return championSlotIndex_; }

private:
    List<Contestant> players_;
    List<int> winsBySlot_;
    // The players at the beginning of each round, as far as they are known.
    List<List<int>> slotIndexesByRound_;
    int mostWins_ = 0, championSlotIndex_ = -1;
};
