#pragma once
#include <random>

#include "data/Json.h"

// What is wrong with answers.
enum class ReplyDamage {
    Parts,       // anything, here and there, or nothing arrives
    EmptyLists,  // nothing stands in any list
    ShortLists,  // the last entry of each is missing
    Numbers,     // some are too large, below 0, no whole ones or none at all
    Shapes,      // some lists are told as maps, and some maps as lists
};

// An answer in which some parts are not what they should be: what a client has to live with.
Json damagedReply(ReplyDamage damage, const Json& reply, std::mt19937& random);
