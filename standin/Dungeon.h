#pragma once
#include <vector>

#include "standin/Account.h"

// How often he may still go to the dungeons today, as the badges of the home screen tell it.
std::vector<Json::Entry> dungeonBadges(Account& account);
