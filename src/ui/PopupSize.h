#pragma once
#include "ui/RichText.h"

// Returns the size of a popup with the wanted height, as far as the screen allows it.
Size popupSizeForHeight(float wantedHeight);
// Returns the size of popups with long lists. Their width is that of the layout.
Size tallPopupSize();
// Returns the size of a popup that shows a text. `otherHeight` is the height of everything else in it.
Size popupSizeForText(const RichString& text, float otherHeight);
