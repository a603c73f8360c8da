#pragma once
#include <string>
#include <vector>

#include "data/Activities.h"
#include "data/ItemStack.h"
#include "standin/Account.h"

// Badges of the home screen, by their index in its list.
std::vector<Json::Entry> welfareBadges(Account& account);
Json taskBadge(Account& account);
std::vector<Json::Entry> carnivalBadges(Account& account);

// Weekly tasks of activities, as parts of replies. `claimActivityTask` returns false for ids of other tasks.
std::vector<Json> activityTasks();
std::vector<Json> activityTaskStates(Account& account);
bool claimActivityTask(Account& account, int id);

// Adds items to the player's reward centre. `reason` is a row of data_lingjiang_lingjiang, whose text is completed with
// `textValues`.
void addToRewardCentre(Account& account, int reason, const std::vector<Json>& items,
                       const std::vector<Json>& textValues = {});
// The reason for gifts of an activity that a player has reached, but not claimed while it ran.
int unclaimedGiftReason(HubPageId activity);
// Gives rewards that the player has not asked for, such as those of a battle. If bags are full, they go to the reward
// centre.
void addOrSetAside(Account& account, const Json& rewards);
// Converts rewards from the format of `itemRecord` to that of the reward centre.
std::vector<Json> rewardCentreItems(const Json& rewards);
constexpr ItemStackColumns rewardColumns = {"rewardTypes", "rewardIds", "rewardNums"};
std::vector<Json> rewardCentreItemsFrom(const Json& row,
                                        const ItemStackColumns& columns = {"arr_type", "arr_item", "arr_num"});
// The same rewards in the format of `itemRecord`.
std::vector<Json> rewardsFromRow(const Json& row, const ItemStackColumns& columns);
// The row of data_gifts with this name, in the format of `itemRecord`.
std::vector<Json> giftRewards(const char* name);
// The gifts of an activity, each with the `goal` that earns it.
std::vector<Json> activityGoals(HubPageId activity);

// The row whose range from `min` to `max` contains the position. A `max` of 0 means that the range has no end.
Json positionBand(const Json& rows, int place);

// Counts today as well, if that has not happened yet, and returns on how many days the player was online.
int countTodayAsPlayed(Account& account);
bool isFirstDay(Account& account);
// The first day on which logins were counted.
long long firstPlayedDay(const Account& account);

// The progress of a task, a row of data_missiondefine_missiondefine. Deeds count from the day `since`, or only today
// for daily tasks. Possessions count however old they are.
long long taskProgress(Account& account, const Json& row, long long since = 0);

// Called when the month card was paid for.
void activateMonthCard(Account& account);

// The state of the home screen's shortcuts to activities.
std::vector<Json::Entry> waitingActivityShortcuts(Account& account);
// Whether an escort can start or has arrived.
bool isEscortWaiting(const Account& account);

// The month card can be bought again shortly before it ends.
long long remainingMonthCardDays(const Account& account);
bool canBuyMonthCard(const Account& account);
