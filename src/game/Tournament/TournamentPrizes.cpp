#include "game/Tournament/TournamentPrizes.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

List<Json> positionBands() {
    const Json rows = table("data_biwu_jiangli_biwu_jiangli").rows();
    List<Json> bands(rows.begin(), rows.end());
    std::ranges::sort(bands, {}, [](const Json& band) { return band["min"].toInt(); });
    return bands;
}

std::string bandTitle(const Json& band) {
    const std::string first = band["min"].toString(), last = band["max"].toString();
    if (band["max"].toInt() == 0) return tr("@Ranking2", first, tr("@After"));
    return tr("@Ranking2", first == last ? first : first + "-" + last, "");
}

// The amount of silver depends on the player's level.
List<ItemStack> bandRewards(const Json& band) {
    List<ItemStack> rewards = itemStacksInRow(band, {"rewardTypes", "rewardIds", "rewardNums"});
    const long long silver = band["fix"].toLong() + band["ratio"].toLong() * player().level();
    rewards.insert(rewards.begin(), ItemStack{Item::fromItemTable(int(Currency::Silver)), silver});
    return rewards;
}

}  // namespace

PrizesPopup::Options tournamentRewardsOptions() {
    PrizesPopup::Options options{.heading = tr("@SaturdayTxt")};
    for (const Json& band : positionBands()) options.groups.push_back({bandTitle(band), bandRewards(band)});
    return options;
}
