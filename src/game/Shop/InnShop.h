#pragma once
#include "game/Trade/ShopPage.h"

// Returns the settings for the shop of the inn, which sells items for gold. Most prices rise with each purchase on a
// day.
ShopConfig innShopConfig();
