#pragma once
#include <memory>
#include <vector>

#include "engine/ScrollView.h"

// Fills a scroll view with parts, one below the other; it stays where it was. Whoever has a part of another height
// fills it anew.
void fillWith(ScrollView& view, std::vector<std::unique_ptr<Node>> parts, float gap = 12);
