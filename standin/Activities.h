#pragma once
#include <vector>

#include "standin/Account.h"

// The state of the home screen's shortcuts to activities.
std::vector<Json::Entry> homeShortcutStatuses(Account& account);
