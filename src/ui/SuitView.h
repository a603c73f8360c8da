#pragma once
#include <memory>

#include "data/Thing.h"
#include "engine/List.h"
#include "engine/Node.h"

// The suit that a piece of equipment belongs to: its members, and what several of them give together. What the hero in
// question wears shines, and so does what it earns him. Nothing for a piece without a suit.
std::unique_ptr<Node> suitOf(const Thing& piece, const List<int>& worn, float width);
