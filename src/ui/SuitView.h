#pragma once
#include <memory>

#include "data/Item.h"
#include "engine/List.h"
#include "engine/Node.h"

// The suit that a piece of equipment belongs to: its members, and what several of them give together. What the hero in
// question wears shines, and so does what it earns him. Nothing for a piece without a suit.
std::unique_ptr<Node> makeSuitView(const Item& equipment, const List<int>& wornIds, float width);
