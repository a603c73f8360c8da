#pragma once
#include "data/Owned.h"
#include "ui/Ui.h"

// What the rows of the equipment's lists show, each with its own layout.
void bindPiece(Ui& row, const Owned& piece);      // equip/piece_row
void bindCostume(Ui& row, const Owned& costume);  // equip/costume_row
