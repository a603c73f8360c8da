#pragma once
#include "data/OwnedItem.h"
#include "game/Player/Sale.h"

// What the rows of the heroes' lists show, each with its own layout.
void fillHeroRow(Ui& row, const OwnedItem& hero);  // hero/row: how far he is, where he is needed, and how he grows
void showDuty(Ui& row, const OwnedItem& hero);     // "dutyLabel": in the line-up, as a supporter, or for a bond
void fillSoldHeroRow(Ui& row, const SellableItem& ware);  // hero/sell_row: the same, and what he brings
