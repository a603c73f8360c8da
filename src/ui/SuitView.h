#pragma once
#include <memory>

#include "data/Item.h"
#include "engine/List.h"
#include "engine/Node.h"

// Shows the suit that a piece of equipment belongs to, and highlights the worn pieces and the bonuses that they earn.
// Returns null if the piece belongs to no suit.
std::unique_ptr<Node> makeSuitViewIfAny(const Item& equipment, const List<int>& wornItemIds, float width);
