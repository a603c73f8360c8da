#pragma once
#include "ui/PrizesPopup.h"

// Lists the rewards for each position at the end of the week.
PrizesPopup::Options tournamentRewardsOptions();
