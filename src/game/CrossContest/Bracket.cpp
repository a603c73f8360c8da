#include "game/CrossContest/Bracket.h"

#include <algorithm>
#include <numeric>

Bracket::Bracket(const Value& reply) {
    List<std::string> keys;
    for (const Value& one : reply["all"]) {
        if (int(players_.size()) == places) break;
        players_.emplace_back(one);
        keys.push_back(one["serverId"].toString() + "#" + one["account"].toString());
    }
    wins_.resize(players_.size());
    courses_.emplace_back(players_.size());
    std::iota(courses_[0].begin(), courses_[0].end(), 0);
    for (const Value& round : reply["rem"]) {
        List<int> winners;
        for (const Value& key : round) {
            const auto found = std::ranges::find(keys, key.toString());
            if (found == keys.end()) continue;
            winners.push_back(int(found - keys.begin()));
            ++wins_[std::size_t(winners.back())];
        }
        courses_.push_back(std::move(winners));
    }
    if (!wins_.empty()) most_ = std::ranges::max(wins_);
    // With fewer players one may be left before the last round.
    const List<int>& last = courses_[std::min(courses_.size() - 1, std::size_t(rounds))];
    if (last.size() == 1) champion_ = last[0];
}

Bracket::Match Bracket::match(int round, int index) const {
    Match match;
    if (round > int(courses_.size())) return match;
    const List<int>& there = courses_[std::size_t(round) - 1];
    const std::size_t first = std::size_t(index - 1) * 2;
    if (first < there.size()) match.a = there[first];
    if (first + 1 < there.size()) match.b = there[first + 1];
    if (match.b < 0) return match;
    const int a = wins_[std::size_t(match.a)], b = wins_[std::size_t(match.b)];
    if (a != b) match.winner = a > b ? match.a : match.b;
    return match;
}
