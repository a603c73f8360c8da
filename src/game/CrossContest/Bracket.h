#pragma once

#include "engine/List.h"
#include "game/Contest/PlayerRow.h"

// The knockout of sixteen, as far as it has come. Slots count from 0 in the order of the bracket, rounds and the
// matches in them from 1; nobody is -1.
class Bracket {
public:
    static constexpr int places = 16, rounds = 4;

    struct Match {
        int a = -1, b = -1;
        int winner = -1;  // -1: it is not decided
    };

    Bracket() = default;
    explicit Bracket(const Value& reply);  // of cross/crossStakeList

    const List<PlayerRow>& players() const { return players_; }
    bool isOut(int slot) const { return wins_[std::size_t(slot)] < most_; }
    Match match(int round, int index) const;
    int champion() const { return champion_; }

private:
    List<PlayerRow> players_;
    List<int> wins_;
    List<List<int>> courses_;  // who is there at the beginning of each round that is known
    int most_ = 0, champion_ = -1;
};
