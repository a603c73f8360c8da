#pragma once
#include <random>

#include "data/Json.h"

// How replies are damaged in tests.
enum class ReplyDamage {
    Parts,       // random parts are replaced, or the connection fails
    EmptyLists,  // all lists are empty
    ShortLists,  // the last entry of each list is missing
    Numbers,     // some numbers are huge, negative, fractional or no numbers
    Shapes,      // some lists become maps, and some maps lists
};

// Damages parts of a reply. Clients must survive such replies.
Json damagedReply(ReplyDamage damage, const Json& reply, std::mt19937& random);
