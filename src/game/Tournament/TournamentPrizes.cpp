#include "game/Tournament/TournamentPrizes.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

List<Value> bands() {
    const Value rows = table("data_biwu_jiangli_biwu_jiangli").rows();
    List<Value> all(rows.begin(), rows.end());
    std::ranges::sort(all, {}, [](const Value& band) { return band["min"].toInt(); });
    return all;
}

std::string titleOf(const Value& band) {
    const std::string first = band["min"].toString(), last = band["max"].toString();
    if (band["max"].toInt() == 0) return tr("@Ranking2", first, tr("@After"));
    return tr("@Ranking2", first == last ? first : first + "-" + last, "");
}

// Silver grows with the player.
List<Reward> prizesOf(const Value& band) {
    List<Reward> prizes = rewardsOf(band, {"rewardTypes", "rewardIds", "rewardNums"});
    const long long silver = band["fix"].toLong() + band["ratio"].toLong() * player().level();
    prizes.insert(prizes.begin(), Reward{Thing::item(2), silver});
    return prizes;
}

}  // namespace

PrizesBox::Options tournamentPrizes() {
    PrizesBox::Options prizes{.heading = tr("@SaturdayTxt")};
    for (const Value& band : bands()) prizes.places.push_back({titleOf(band), prizesOf(band)});
    return prizes;
}
