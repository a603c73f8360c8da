#pragma once
#include <vector>

#include "data/Json.h"

// The number of studied points on all floors.
int studiedPointCount(const Json& manual);
// All that was spent on the manual: [{"t", "id", "n"}].
std::vector<Json> studyCosts(const Json& manual);
// The sums by property, in the format of replies.
std::vector<Json> manualBonuses(const Json& manual);
