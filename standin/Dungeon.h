#pragma once
#include <vector>

#include "standin/Account.h"

// The number of tries that are left today, as badges of the home screen.
std::vector<Json::Entry> dungeonBadges(Account& account);
