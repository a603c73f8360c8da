#pragma once
#include <string>
#include <vector>

#include "data/Activities.h"
#include "data/ItemStack.h"
#include "standin/Account.h"

// What waits for him, as the badges of the home screen tell it, by their places in the list.
std::vector<Json::Entry> welfareBadges(Account& account);
Json taskBadge(Account& account);
std::vector<Json::Entry> carnivalBadges(Account& account);

// Tasks of activities: what they ask for, how far he is, and what they bring. False: it is none of them.
std::vector<Json> activityTasks();
std::vector<Json> activityTaskStates(Account& account);
bool claimActivityTask(Account& account, int id);

// Something waits for him in the reward centre, for a reason of data_lingjiang_lingjiang, whose text `said` completes.
void addToRewardCentre(Account& account, int reason, const std::vector<Json>& items,
                       const std::vector<Json>& textValues = {});
// What comes by itself, as what a fight has won: there, too, waits whatever has no room in his bags.
void addOrSetAside(Account& account, const Json& rewards);
std::vector<Json> rewardCentreItems(const Json& prizes);  // what `itemRecord` tells, as it is set aside
constexpr ItemStackColumns rewardColumns = {"rewardTypes", "rewardIds", "rewardNums"};
std::vector<Json> rewardCentreItemsFrom(const Json& row,
                                        const ItemStackColumns& columns = {"arr_type", "arr_item", "arr_num"});
std::vector<Json> rewardsFromRow(const Json& row,
                                 const ItemStackColumns& columns);  // the same, as `itemRecord` tells it
std::vector<Json> giftRewards(const char* name);                    // of data_gifts, as `itemRecord` tells it
std::vector<Json> activityGoals(HubPageId activity);                // what it gives, each for a `goal`

// That of the bands of a table, from `min` to `max`, in which the place lies; 0 as `max` has no end.
Json positionBand(const Json& rows, int place);

int playedDayCount(Account& account);  // on how many of them he was here
bool isFirstDay(Account& account);
long long firstPlayedDay(Account& account);  // of those on which anybody has seen him

// How far he is with what a row of data_missiondefine_missiondefine asks for: today, or since a day. What he has counts
// whenever he got it.
long long taskProgress(Account& account, const Json& row, long long since = 0);

void activateMonthCard(Account& account);  // he has paid for it

// Where something waits for him among the activities, as the shortcuts of the home screen tell it.
std::vector<Json::Entry> waitingActivityShortcuts(Account& account);
bool isEscortWaiting(Account& account);  // his cart may leave, or has arrived

// For how many days his month card still lasts, and whether he may have another one.
long long remainingMonthCardDays(Account& account);
bool canBuyMonthCard(Account& account);
