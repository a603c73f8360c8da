#pragma once
#include "ui/PrizesPopup.h"

// These prizes depend on the position in the selection.
PrizesPopup::Options selectionPrizeOptions();
// These prizes depend on the result in the knockout rounds.
PrizesPopup::Options knockoutPrizeOptions();
