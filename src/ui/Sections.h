#pragma once
#include <memory>

#include "engine/List.h"
#include "engine/ScrollView.h"
#include "ui/RichText.h"

// Fills a scroll view with parts, one below the other; it stays where it was. Whoever has a part of another height
// fills it anew. An arrow says that it goes on below.
void setScrollContent(ScrollView& view, List<std::unique_ptr<Node>> sections, float gap = 12);
void setScrollContent(ScrollView& view, RichString text);  // with nothing else

// A text to be read at leisure, as one of the parts.
std::unique_ptr<Node> makeTextSection(RichString text, float width);

// How large a popup gets that wants to be so high, or as high as a text and what is around it: no higher than the
// screen allows.
Size popupSizeForHeight(float wantedHeight);
Size tallPopupSize();  // as wide as its layout says, for lists that may be long
Size popupSizeForText(const RichString& text, float otherHeight);
