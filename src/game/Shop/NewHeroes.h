#pragma once
#include "engine/List.h"
#include "ui/DrawResultPopup.h"

// Returns the options for a popup that reveals new heroes one after the other. A tap on a hero opens the details.
DrawResultPopup::Options newHeroesOptions(Widget& screen, List<DrawnItem> heroes);
