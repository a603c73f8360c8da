#pragma once
#include <vector>

#include "standin/Account.h"

// Badges of the home screen for signing in and for gifts, by their index in its list.
std::vector<Json::Entry> giftBadges(Account& account);
