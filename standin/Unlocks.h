#pragma once
#include "data/Feature.h"
#include "standin/Account.h"

// Features open at a level or, for some, at a VIP level.
bool isFeatureOpen(const Account& account, Feature feature);
// The levels at which the slots of a feature open.
Json openingLevels(Feature feature);

// A limit that depends on the VIP level: a column of data_viplimit_viplimit.
int vipLimit(const Account& account, const char* column);
