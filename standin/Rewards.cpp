/*
 * Turns table rows into rewards in both formats and looks up gifts, goals and position ranges.
 * Rows keep the types, ids and counts of rewards in three parallel lists; `rewardCentreItemsFrom`
 * joins them, and `rewardsFromRow` and `giftRewards` build on its result.
 */
#include "standin/Rewards.h"

#include "standin/DesignTables.h"

std::vector<Json> rewardCentreItems(const Json& rewards) {
    std::vector<Json> items;
    for (const Json& one : rewards)
        items.push_back(Json::object({{"id", one["id"]}, {"type", rewardKind(one)}, {"num", rewardCount(one)}}));
    return items;
}

std::vector<Json> rewardCentreItemsFrom(const Json& row, const ItemStackColumns& columns) {
    std::vector<Json> items;
    // The id column sets the number of items: ids [5, 6], types [1, 2] and counts [10, 1] give
    // two.
    for (std::ptrdiff_t i = 0; i < std::ptrdiff_t(row[columns.idColumn].listSize()); ++i)
        items.push_back(Json::object({{"id", row[columns.idColumn][i]},
                                      {"type", row[columns.kindColumn][i]},
                                      {"num", row[columns.countColumn][i]}}));
    return items;
}

std::vector<Json> rewardsFromRow(const Json& row, const ItemStackColumns& columns) {
    std::vector<Json> rewards;
    for (const Json& item : rewardCentreItemsFrom(row, columns))
        rewards.push_back(itemRecord(item["type"], item["id"], item["num"].toLong()));
    return rewards;
}

std::vector<Json> giftRewards(const char* name) {
    const Json row =
        designTable("data_gifts").firstWhere([=](const Json& one) { return one["name"].toString() == name; });
    return rewardsFromRow(row, rewardColumns);
}

Json positionBand(const Json& rows, int place) {
    // The first matching row wins; place 15 fits a row with `min` 11 and `max` 20. Without a match
    // the result is an empty value.
    for (const Json& row : rows)
        if (const int last = row["max"].toInt(); place >= row["min"].toInt() && (last == 0 || place <= last))
            return row;
    return {};
}

std::vector<Json> activityGoals(HubPageId activity) {
    std::vector<Json> steps;
    for (const Json& row : designTable("data_paybacks").rows())
        if (row["activity"].toInt() == int(activity)) steps.push_back(row);
    return steps;
}

void markTakenToday(Account& account, StoredName gift) {
    // Call this before giving the gift: a second claim on the same day throws here and gets no
    // further.
    if (account.todaysValue(gift).toBool()) throw RequestRefused{"今日已领取"};
    account.todaysValue(gift) = 1;
}
