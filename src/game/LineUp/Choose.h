#pragma once
#include <functional>

#include "data/ItemKind.h"
#include "data/OwnedItem.h"
#include "engine/List.h"

class Node;

// The player chooses who stands at a place of his line-up (0: at a new one), or what the hero there wears in a slot; of
// pets and costumes there is one. The server puts it there, and everything that tells who wears what follows. `done`
// comes once the screen below is back, with whether something was chosen; who needs a screen for it guards it.
void openLineUpChoice(const Node& below, ItemKind kind, int lineUpSlot, int equipmentSlot = 0,
                      std::function<void(bool chosen)> onClosed = {});

List<OwnedItem> lineUpChoices(ItemKind kind, int lineUpSlot,
                              int equipmentSlot = 0);  // what is offered then, best first
