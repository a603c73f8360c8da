#pragma once
#include "data/Price.h"

// Whether the player has as much. Otherwise he has read what is missing: as its currency says it, or for what.
bool mayPay(const Price& price, const std::string& otherwise = {});
