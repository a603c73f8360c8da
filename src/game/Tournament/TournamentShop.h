#pragma once
#include "game/Contest/ExchangePage.h"

// The shop of the martial contest, where honour is exchanged for things.
ExchangePage::Options tournamentShop();
