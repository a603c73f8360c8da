#pragma once
#include "ui/RichText.h"

// Returns the size of a popup with the wanted height, as far as the screen allows it.
Size popupSizeForHeight(float wantedHeight);
// Returns the height of popups with long lists.
float tallPopupHeight();
// Returns the size of a popup that shows a text. `otherHeight` is the height of everything else in it.
Size popupSizeForText(const RichString& text, float otherHeight);
