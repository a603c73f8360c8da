#pragma once
#include "data/Thing.h"

// Tells all about a thing of any kind, whether the player has it or not. Fragments and souls are told as what they
// make; who knows how many the player holds may say so.
void showInfo(const Thing& thing, long long held = -1);
