#pragma once
#include "ui/PrizesPopup.h"

// What the places of the contest bring: in points, and in the knockout.
PrizesPopup::Options selectionPrizeOptions();
PrizesPopup::Options knockoutPrizeOptions();
