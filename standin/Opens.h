#pragma once
#include "data/Feature.h"
#include "standin/Account.h"

bool isFeatureOpen(Account& account, Feature feature);  // by his level, or his VIP level
Json openingLevels(Feature feature);                    // on which it opens, one place after the other

// How many or how often his VIP level allows: a column of data_viplimit_viplimit, whose texts tell the same.
int vipLimit(Account& account, const char* column);
