#pragma once
#include <vector>

#include "standin/Account.h"

// The weekly tasks of the hub, as parts of the reply that lists all tasks.
std::vector<Json> activityTasks();
std::vector<Json> activityTaskStates(Account& account);
// Returns false for ids of other tasks.
bool claimActivityTask(Account& account, int id);
