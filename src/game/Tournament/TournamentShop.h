#pragma once
#include "game/Trade/ShopPage.h"

// Returns the settings for the shop in which honour is exchanged for items.
ShopConfig tournamentShopConfig();
