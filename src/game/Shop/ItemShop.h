#pragma once
#include "game/Trade/ShopPage.h"

// What the shop of the inn sells for gold. Most of it gets dearer during a day.
ShopConfig innShopConfig();
