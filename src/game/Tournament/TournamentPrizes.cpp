#include "game/Tournament/TournamentPrizes.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

List<Json> bands() {
    const Json rows = table("data_biwu_jiangli_biwu_jiangli").rows();
    List<Json> all(rows.begin(), rows.end());
    std::ranges::sort(all, {}, [](const Json& band) { return band["min"].toInt(); });
    return all;
}

std::string titleOf(const Json& band) {
    const std::string first = band["min"].toString(), last = band["max"].toString();
    if (band["max"].toInt() == 0) return tr("@Ranking2", first, tr("@After"));
    return tr("@Ranking2", first == last ? first : first + "-" + last, "");
}

// The amount of silver depends on the player's level.
List<ItemStack> prizesOf(const Json& band) {
    List<ItemStack> prizes = itemStacksInRow(band, {"rewardTypes", "rewardIds", "rewardNums"});
    const long long silver = band["fix"].toLong() + band["ratio"].toLong() * player().level();
    prizes.insert(prizes.begin(), ItemStack{Item::byId(2), silver});
    return prizes;
}

}  // namespace

PrizesPopup::Options tournamentRewardsOptions() {
    PrizesPopup::Options prizes{.heading = tr("@SaturdayTxt")};
    for (const Json& band : bands()) prizes.groups.push_back({titleOf(band), prizesOf(band)});
    return prizes;
}
