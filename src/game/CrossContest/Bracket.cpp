/*
 * Turns a bracket reply into slot numbers once, so that later questions need only lookups. The
 * constructor numbers the players, then translates each round's list of winners into slots while
 * counting wins. Matches are not stored: `match` pairs neighbours in the list of a round and
 * compares their wins.
 */
#include "game/CrossContest/Bracket.h"

#include <algorithm>
#include <numeric>

Bracket::Bracket(const Json& reply) {
    List<std::string> keys;
    for (const Json& one : reply["all"]) {
        if (int(players_.size()) == slotCount) break;
        players_.emplace_back(one);
        // Winners are listed by server and account, so the same text is built here to find their
        // slots again.
        keys.push_back(one["serverId"].toString() + "#" + one["account"].toString());
    }
    winsBySlot_.resize(players_.size());
    slotIndexesByRound_.emplace_back(players_.size());
    std::iota(slotIndexesByRound_[0].begin(), slotIndexesByRound_[0].end(), 0);
    for (const Json& round : reply["rem"]) {
        List<int> winners;
        for (const Json& key : round) {
            const auto found = std::ranges::find(keys, key.toString());
            // A winner who is not among the players read above is left out and counts no win.
            if (found == keys.end()) continue;
            winners.push_back(int(found - keys.begin()));
            ++winsBySlot_[std::size_t(winners.back())];
        }
        slotIndexesByRound_.push_back(std::move(winners));
    }
    if (!winsBySlot_.empty()) mostWins_ = std::ranges::max(winsBySlot_);
    // With fewer than sixteen players, the champion may be decided before the last round.
    const List<int>& last = slotIndexesByRound_[std::min(slotIndexesByRound_.size() - 1, std::size_t(roundCount))];
    // With three players, the lists may hold 3, 2 and 1 slots; the last has one entry, so its slot
    // is the champion.
    if (last.size() == 1) championSlotIndex_ = last[0];
}

Bracket::Match Bracket::match(int roundNumber, int matchNumber) const {
    Match match;
    // A round whose participants are not known yet gives a match without players.
    if (roundNumber > int(slotIndexesByRound_.size())) return match;
    const List<int>& slots = slotIndexesByRound_[std::size_t(roundNumber) - 1];
    // Match 3 takes the entries 4 and 5 of the round's list. These are positions in that list, and
    // the slots are read from it.
    const std::size_t first = std::size_t(matchNumber - 1) * 2;
    if (first < slots.size()) match.firstSlotIndex = slots[first];
    if (first + 1 < slots.size()) match.secondSlotIndex = slots[first + 1];
    if (match.secondSlotIndex < 0) return match;
    const int firstWins = winsBySlot_[std::size_t(match.firstSlotIndex)],
              secondWins = winsBySlot_[std::size_t(match.secondSlotIndex)];
    // Opponents with equal wins have not decided their match, so the winner stays -1.
    if (firstWins != secondWins)
        match.winnerSlotIndex = firstWins > secondWins ? match.firstSlotIndex : match.secondSlotIndex;
    return match;
}
