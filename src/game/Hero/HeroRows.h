#pragma once
#include "data/OwnedItem.h"
#include "game/Player/Sale.h"

// These functions fill the rows of the layouts hero/row and hero/sell_row.
void fillHeroRow(Ui& row, const OwnedItem& hero);
// Sets "dutyLabel": the hero is in the line-up, is a supporter, or has a fate with another hero.
void showLineUpStatusOrFate(Ui& row, const OwnedItem& hero);
void fillSellableHeroRow(Ui& row, const SaleOrFoodItem& item);
