/*
 * Answers from design tables whether an account has reached what a feature asks for, and how high
 * a limit stands at its VIP level.
 */
#include "standin/Unlocks.h"

#include "standin/DesignTables.h"

namespace {

Json unlockRule(Feature feature) {
    return designTable("data_open_open").firstWhere([=](const Json& row) {
        return row["system"].toInt() == int(feature);
    });
}

}  // namespace

bool isFeatureOpen(const Account& account, Feature feature) {
    const Json rule = unlockRule(feature);
    const bool level = account["level"].toInt() >= rule["level"][0].toInt();
    // Only a need_all of 2 lets the VIP level stand in for the player's level; with other values
    // the level alone decides.
    return rule["need_all"].toInt() == 2 ? level || account["vip"].toInt() >= rule["vip"].toInt() : level;
}

Json openingLevels(Feature feature) {
    return unlockRule(feature)["level"];
}

int vipLimit(const Account& account, const char* column) {
    const int vip = account["vip"].toInt();
    return designTable("data_viplimit_viplimit")
        .firstWhere([=](const Json& row) { return row["vip"].toInt() == vip; })[column]
        .toInt();
}
