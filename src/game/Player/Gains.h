#pragma once
#include <vector>

#include "data/Reward.h"

// These were won, and the answer tells no more of them: lists and money are asked for where they show.
void keepGains(const std::vector<Reward>& gains);
