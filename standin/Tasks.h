#pragma once
#include "standin/Account.h"

// The state of a task, as replies number it.
enum class TaskState { Open = 1, Done, Taken };

// The progress of a task, a row of data_missiondefine_missiondefine. Deeds count from the day `since`, or only today
// for daily tasks. Possessions count however old they are.
long long taskProgress(Account& account, const Json& row, long long since = 0);

// The number of rewards that wait, for the home screen.
int waitingTaskRewardCount(Account& account);
