#pragma once
#include <vector>

#include "data/Destination.h"
#include "net/Sender.h"

// What the popups that several screens open must know, as long as their entries say nothing else.
std::vector<Question> questionsFor(RewardLayerMgrType kind);
