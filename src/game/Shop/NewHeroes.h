#pragma once
#include "engine/List.h"
#include "ui/DrawResultPopup.h"

// How heroes who have just joined are unveiled: each steps out of the light with his own skill, and shows what he can.
DrawResultPopup::Options newHeroesOptions(Widget& screen, List<DrawnItem> heroes);
