#pragma once
#include "ui/PrizesBox.h"

// What the places of the contest bring: in points, and in the knockout.
PrizesBox::Options selectionPrizes();
PrizesBox::Options knockoutPrizes();
