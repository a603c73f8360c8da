#pragma once
#include "ui/PrizesPopup.h"

// These prizes depend on the rank in the selection.
PrizesPopup::Options selectionPrizeOptions();
// These prizes depend on the result in the knockout rounds.
PrizesPopup::Options knockoutPrizeOptions();
