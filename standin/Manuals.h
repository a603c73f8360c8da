#pragma once
#include <vector>

#include "data/Json.h"

int studiedPointCount(const Json& manual);            // that were studied, on all of its floors
std::vector<Json> studyCosts(const Json& manual);     // all that this has taken: [{"t", "id", "n"}]
std::vector<Json> manualBonuses(const Json& manual);  // by property, as replies list it
