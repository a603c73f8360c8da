#pragma once
#include "game/Trade/ShopPage.h"

// The shop of the martial contest, where honour is exchanged for things.
ShopConfig tournamentShopConfig();
