#pragma once
#include <memory>

#include "engine/List.h"
#include "engine/ScrollView.h"
#include "ui/RichText.h"

// Fills a scroll view with sections, one below the other, and keeps its scroll offset. An arrow shows that there is
// more below. Call it again after the height of a section has changed.
void setContentKeepingOffset(ScrollView& view, List<std::unique_ptr<Node>> sections, float gap = 12);
void setContentKeepingOffset(ScrollView& view, RichString text);

// Makes a section from a text for reading.
std::unique_ptr<Node> makeBodyText(RichString text, float width);
