#pragma once
#include <vector>

#include "data/Reward.h"

// What an answer tells along with the things that were won.
struct Told {
    Value gold = {}, silver = {};  // how much there is now. Without them, those among the things are added
    Value bag = {};                // all its pages, as a use brings them
};

// The player has won these, or paid and received them. Money follows at once, the lists in which they stand are renewed
// where they show, and unless it was money alone, what else may have grown is asked for: level, stamina, badges.
void won(const std::vector<Reward>& things, const Told& now = {});

void wonInFight(const Value& reply);  // whose answer tells things and coins apart
