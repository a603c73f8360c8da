#pragma once
#include <functional>

#include "data/Kinds.h"
#include "data/Owned.h"
#include "engine/List.h"

class Node;

// The player chooses who stands at a place of his line-up (0: at a new one), or what the hero there wears in a slot; of
// pets and costumes there is one. The server puts it there, and everything that tells who wears what follows. `done`
// comes once the screen below is back, with whether something was chosen; who needs a screen for it guards it.
void chooseFor(const Node& over, ITEM_TYPE kind, int place, int slot = 0, std::function<void(bool chosen)> done = {});

List<Owned> choicesFor(ITEM_TYPE kind, int place, int slot = 0);  // what is offered then, best first
