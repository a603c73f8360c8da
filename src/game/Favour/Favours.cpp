/*
 * Turns server replies into the list of favours and presents, and combines them with the game
 * tables for levels, chances and bonuses. `load` replaces everything, while `loadGivingResult`
 * changes one hero and the presents. Loading admits only heroes of 4 to 6 stars, and the later
 * table lookups rely on that.
 */
#include "game/Favour/Favours.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Log.h"

namespace {

constexpr int favourLimitId = 7;
constexpr int minStars = 4, maxStars = 6;

int starsOf(int heroId) {
    return table("data_card_card").find(heroId)["star"][0].toInt();
}

int levelIn(const Json& record) {
    return std::clamp(record["level"].toInt(), 0, maxFavourLevel());
}

Favour::Group groupOf(int heroId) {
    // Tested first, so a hero of 4 stars is `Rising` whatever its "hero" field says.
    if (starsOf(heroId) == minStars) return Favour::Rising;
    return table("data_card_card").find(heroId)["hero"].toInt() == 1 ? Favour::Legends : Favour::Masters;
}

}  // namespace

int maxFavourLevel() {
    return table("data_shangxiansheding_shangxiansheding").find(favourLimitId)["level"].toInt();
}

int reachedAchievementCount(int totalLevels) {
    const auto& all = table("data_starachieve_starachieve").rows();
    // With thresholds of 10, 20 and 30, a total of 20 counts as two achievements.
    return int(std::ranges::count_if(all, [=](const Json& row) { return row["good"].toInt() <= totalLevels; }));
}

LevelProgress Favour::progress() const {
    // The needed experience stands in the row of the next level, with one entry per star count. A
    // hero of 5 stars at level 3 uses entry 1 of row 4. Call this only below the highest level.
    const Json needs = table("data_mingjiang_mingjiang").find(level + 1)["arr_exp"];
    return {level, double(experienceSinceLevelUp), needs[starsOf(heroId) - minStars].toDouble()};
}

double Favour::luckyLevelUpChancePercent() const {
    const LevelProgress now = progress();
    // At level 3 the chance is 100 * 1 / 5 = 20% without experience and 100 * 1.5 / 5 = 30%
    // halfway to the next level. A need of zero counts as no progress and avoids a division by
    // zero.
    return 100 * (1 + (now.experienceOfWholeLevel > 0 ? now.experienceInLevel / now.experienceOfWholeLevel : 0)) /
           (level + 2);
}

bool Favour::isMaxLevel() const {
    return level >= maxFavourLevel();
}

List<FavourLevelBonus> favourLevelBonuses(int heroId) {
    const Json row = table("data_star_star").firstWhere([=](const Json& one) { return one["card"].toInt() == heroId; });
    List<FavourLevelBonus> all;
    // The table has no level column: the position gives it, so entry 0 belongs to level 1.
    for (int i = 0; i < int(row["arr_nature"].listSize()); ++i)
        all.push_back({i + 1, row["arr_nature"][i].toInt(), row["arr_num"][i].toDouble()});
    return all;
}

void Favours::load(const Json& reply) {
    all_.clear();
    for (const Json& record : reply["1"]) {
        const int heroId = record["resId"].toInt();
        if (starsOf(heroId) < minStars || starsOf(heroId) > maxStars) {
            logDefect("{}: hero {} has {} stars, but famous heroes have {} to {}", tr("@HintHeroExist"), heroId,
                      starsOf(heroId), minStars, maxStars);
            continue;
        }
        all_.push_back({heroId, levelIn(record), record["curExp"].toLong(), groupOf(heroId)});
    }
    // Stable, so that heroes of the same group keep the order of the reply.
    std::ranges::stable_sort(all_, {}, &Favour::group);
    loadPresents(reply["2"]);
    firstShownHeroId_ = reply["3"].toInt();
    totalLevels_ = reply["4"].toInt();
}

void Favours::loadPresents(const Json& list) {
    presents_.clear();
    for (const Json& present : list)
        if (present["num"].toLong() > 0) presents_.emplace_back(present["resId"].toInt(), present["num"].toLong());
}

void Favours::loadGivingResult(int heroId, int itemIdOrAllPresentsId, const Json& reply) {
    if (const int index = indexOf(heroId); index >= 0) {
        Favour& favour = all_[std::size_t(index)];
        favour.level = levelIn(reply["1"]);
        favour.experienceSinceLevelUp = reply["1"]["curExp"].toLong();
    }
    // The keys differ from those in `load`: here the total is under "3" and the presents are under
    // "4".
    totalLevels_ = reply["3"].toInt();
    player().markItemsOutdated(ItemKind::Gift);
    // After giving everything the reply lists the presents that are left. After a single present
    // the count is lowered here, and an entry that reaches 0 is erased, so `presents_` holds
    // positive counts only.
    if (itemIdOrAllPresentsId == allPresentsId) return loadPresents(reply["4"]);
    if (const auto present = std::ranges::find(presents_, itemIdOrAllPresentsId, &BagItem::id);
        present != presents_.end() && --present->count <= 0)
        presents_.erase(present);
}

List<Favour> Favours::favoursOf(Favour::Group group) const {
    List<Favour> result;
    std::ranges::copy_if(all_, std::back_inserter(result), [=](const Favour& one) { return one.group == group; });
    return result;
}

int Favours::indexOf(int heroId) const {
    const auto found = std::ranges::find(all_, heroId, &Favour::heroId);
    return found == all_.end() ? -1 : int(found - all_.begin());
}
