#pragma once
#include "data/Item.h"
#include "data/Owned.h"
#include "ui/Ui.h"

// What the rows of the equipment's lists show, each with its own layout.
void bindPiece(Ui& row, const Owned& piece);      // equip/piece_row
void bindCostume(Ui& row, const Owned& costume);  // equip/costume_row
void bindFragment(Ui& row, const Item& part);     // equip/fragment_row
