#pragma once
#include <memory>
#include <vector>

#include "engine/ScrollView.h"
#include "ui/RichText.h"

// Fills a scroll view with parts, one below the other; it stays where it was. Whoever has a part of another height
// fills it anew.
void fillWith(ScrollView& view, std::vector<std::unique_ptr<Node>> parts, float gap = 12);

// A text to be read at leisure, as one of the parts; or how high a popup has to be for it, if the screen allows it.
std::unique_ptr<Node> storyPart(Words text, float width);
Size sizeForStory(const Words& text, float around);
