/*
 * Answers from table rows what a level or VIP level unlocks and what a level-up brings. Access
 * checks compare the current player with a rule, while the slot count and the level-up functions
 * take levels as arguments, so that they can cover a range that the player has just crossed.
 */
#include "data/Levels.h"

#include <map>
#include <set>

#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

const OptionalColumnsRegistrar optionalColumns{"data_shengji_shengji", {"type", "item", "num2"}};

// A feature may have several rows, of which only the first counts.
Json ruleOf(Feature feature) {
    return table("data_open_open").firstWhere([&](const Json& row) { return row["system"].toInt() == int(feature); });
}

}  // namespace

FeatureAccess accessTo(Feature feature) {
    const Json rule = ruleOf(feature);
    // A feature with several slots opens with its first one, so only that level matters here.
    const int neededLevel = rule["level"][0].toInt();
    const bool hasLevel = player().level() >= neededLevel, hasVipLevel = player().vipLevel() >= rule["vip"].toInt();
    const bool eitherSuffices = rule["need_all"].toInt() == 2;
    if (eitherSuffices ? hasLevel || hasVipLevel : hasLevel && hasVipLevel) return {};
    // The level stays 0 if only the VIP level is missing, since gaining levels alone would not
    // help then.
    return {.isOpen = false,
            .lockedText = rule["prompt1"].toString(),
            .unlockLevelIfNotReached = hasLevel ? 0 : neededLevel};
}

FeatureAccess accessToBattleSpeed(int speedFactor) {
    const int level = table("data_item_speed").find(speedFactor)["level"].toInt();
    if (player().level() >= level) return {};
    return {false, fmt::format("[{}{}{}{}", level, tr("@kaifang"), speedFactor, tr("@beisu")), level};
}

int unlockLevelIfSlotExists(Feature feature, int slotIndex) {
    return ruleOf(feature)["level"][slotIndex].toInt();
}

int openSlotCount(Feature feature, int playerLevel) {
    const Json levels = ruleOf(feature)["level"];
    return int(
        std::count_if(levels.begin(), levels.end(), [&](const Json& needed) { return needed.toInt() <= playerLevel; }));
}

List<Feature> newFeaturesToAnnounce(int previousLevel, int newLevel) {
    if (player().isInStoreReview() && player().level() >= 24) return {};
    // Sorts by level; features of the same level keep their table order.
    std::multimap<int, Feature> byLevel;
    for (const Json& rule : table("data_open_open").rows()) {
        if (rule["prama_num"].toInt() <= 0) continue;
        // The set keeps a level that is listed twice in a row from announcing the feature twice.
        std::set<int> levels;
        for (const Json& level : rule["arr_needLevel"]) levels.insert(level.toInt());
        // The previous level is excluded and the new one included: from 10 to 12, levels 11 and 12
        // count.
        for (const int level : levels)
            if (level > previousLevel && level <= newLevel) byLevel.emplace(level, Feature(rule["system"].toInt()));
    }
    List<Feature> opened;
    for (const auto& [level, feature] : byLevel) opened.push_back(feature);
    return opened;
}

LevelUpGains levelUpGains(int previousLevel, int newLevel) {
    LevelUpGains gains;
    for (const Json& step : table("data_shengji_shengji").rows()) {
        // Stopping here relies on rows sorted by rising "uplevel".
        if (step["uplevel"].toInt() > newLevel) break;
        // Must precede the check below: rows passed long ago give no energy or gold again, but
        // still determine the total.
        gains.totalLineUpSlots = step["num"].toInt();
        if (step["level"].toInt() < previousLevel) continue;
        gains.energy += step["naili"].toInt();
        gains.gold += step["coin"].toInt();
    }
    return gains;
}

Json vipLevelRow(int vipLevel) {
    // If several rows match, the last one wins, unlike in `ruleOf`.
    Json last;
    for (const Json& row : table("data_viplevel_viplevel").rows())
        if (row["vip"].toInt() == vipLevel) last = row;
    return last;
}
