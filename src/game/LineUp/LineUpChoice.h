#pragma once
#include <functional>

#include "data/ItemKind.h"
#include "data/OwnedItem.h"
#include "engine/List.h"

class Node;

// Opens a list in which the player chooses the hero for a slot of the line-up, or an item for a slot of the hero there,
// and has the server place it. A `lineUpSlotNumberOrZeroToAdd` of 0 adds a hero. For heroes, `slotNumberOnHero` is 0.
// `onClosed` is called once the screen below is shown again; the caller guards it with its own scope.
void chooseAndPlaceInLineUp(const Node& opener, ItemKind kind, int lineUpSlotNumberOrZeroToAdd, int slotNumberOnHero,
                            std::function<void(bool chosen)> onClosed = {});

// Returns what `chooseAndPlaceInLineUp` offers, best first.
List<OwnedItem> itemsFittingLineUpSlot(ItemKind kind, int lineUpSlotNumber, int slotNumberOnHero);
