#pragma once
#include <vector>

#include "data/Activities.h"
#include "data/ItemStack.h"
#include "standin/Account.h"

// Rewards as tables have them. They can be given in two formats: that of `itemRecord`, {"t", "id", "n"}, and that of
// the reward centre, {"type", "id", "num"}. `Account::addRewards` accepts both.

constexpr ItemStackColumns rewardColumns = {"rewardTypes", "rewardIds", "rewardNums"};
// The rewards of a row, in the format of `itemRecord`.
std::vector<Json> rewardsFromRow(const Json& row, const ItemStackColumns& columns);
// The same rewards in the format of the reward centre.
std::vector<Json> rewardCentreItemsFrom(const Json& row,
                                        const ItemStackColumns& columns = {"arr_type", "arr_item", "arr_num"});
// Converts rewards from the format of `itemRecord` to that of the reward centre.
std::vector<Json> rewardCentreItems(const Json& rewards);

// The row of data_gifts with this name, in the format of `itemRecord`.
std::vector<Json> giftRewards(const char* name);
// The gifts of an activity, as rows with the `goal` that earns them.
std::vector<Json> activityGoals(HubPageId activity);
// The row whose range from `min` to `max` contains the position. A `max` of 0 means that the range has no end.
Json positionBand(const Json& rows, int place);

// Refuses the request if the player has claimed this daily gift already.
void markTakenToday(Account& account, StoredName gift);
