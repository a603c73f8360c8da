#pragma once
#include "ui/PrizesPopup.h"

// What the places of the martial contest bring at the end of the week.
PrizesPopup::Options tournamentRewardsOptions();
