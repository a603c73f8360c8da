#pragma once
#include "ui/PrizesBox.h"

// What the places of the martial contest bring at the end of the week.
PrizesBox::Options tournamentPrizes();
