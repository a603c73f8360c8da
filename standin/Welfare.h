#pragma once
#include <string>
#include <vector>

#include "data/Activities.h"
#include "data/Reward.h"
#include "standin/Account.h"

// What waits for him, as the badges of the home screen tell it, by their places in the list.
std::vector<Value::Entry> welfareBadges(Account& account);
Value taskBadge(Account& account);
std::vector<Value::Entry> carnivalBadges(Account& account);

// Tasks of activities: what they ask for, how far he is, and what they bring. False: it is none of them.
std::vector<Value> activityTasks();
std::vector<Value> activityTaskStates(Account& account);
bool takeActivityTask(Account& account, int id);

// Something waits for him in the reward centre, for a reason of data_lingjiang_lingjiang, whose text `said` completes.
void setAside(Account& account, int reason, const std::vector<Value>& things, const std::vector<Value>& said = {});
// What comes by itself, as what a fight has won: there, too, waits whatever has no room in his bags.
void bring(Account& account, const Value& prizes);
std::vector<Value> asThings(const Value& prizes);  // what `prize` tells, as it is set aside
constexpr RewardColumns rewardColumns = {"rewardTypes", "rewardIds", "rewardNums"};
std::vector<Value> thingsIn(const Value& row, const RewardColumns& columns = {"arr_type", "arr_item", "arr_num"});
std::vector<Value> prizesIn(const Value& row, const RewardColumns& columns);  // the same, as `prize` tells it
std::vector<Value> giftCalled(const char* name);                              // of data_gifts, as `prize` tells it
std::vector<Value> stepsOf(nbActivityShowType activity);                      // what it gives, each for a `goal`

// That of the bands of a table, from `min` to `max`, in which the place lies; 0 as `max` has no end.
Value bandOf(const Value& rows, int place);

int daysPlayed(Account& account);  // on how many of them he was here
bool isFirstDay(Account& account);
long long firstDay(Account& account);  // of those on which anybody has seen him

// How far he is with what a row of data_missiondefine_missiondefine asks for: today, or since a day. What he has counts
// whenever he got it.
long long taskProgress(Account& account, const Value& row, long long since = 0);

void startMonthCard(Account& account);  // he has paid for it

// Where something waits for him among the activities, as the shortcuts of the home screen tell it.
std::vector<Value::Entry> callsToActivities(Account& account);
bool escortWaits(Account& account);  // his cart may leave, or has arrived

// For how many days his month card still lasts, and whether he may have another one.
long long monthCardDays(Account& account);
bool mayBuyMonthCard(Account& account);
