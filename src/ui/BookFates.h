#pragma once
#include <memory>

#include "engine/List.h"
#include "engine/Node.h"

// The heroes who have a fate with a book of martial arts, and what it gives them: a heading, and a row for each.
// Nothing for a book without any.
List<std::unique_ptr<Node>> makeBookFateRows(int bookId, float rowWidth);
