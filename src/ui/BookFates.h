#pragma once
#include <memory>

#include "engine/List.h"
#include "engine/Node.h"

// Makes a heading and one row for each hero who has a fate with the book. The list is empty if there are none.
List<std::unique_ptr<Node>> makeBookFateSections(int bookId, float width);
