#pragma once
#include <vector>

#include "standin/Account.h"

// Badges of the home screen, by their index in its list.
std::vector<Json::Entry> carnivalBadges(Account& account);
