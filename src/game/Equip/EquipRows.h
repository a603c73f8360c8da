#pragma once
#include "data/Owned.h"
#include "game/Player/Sale.h"

// What the rows of the equipment's lists show, each with its own layout.
void bindPiece(Ui& row, const Owned& piece);      // equip/piece_row
void bindSoldPiece(Ui& row, const Ware& ware);    // public/sold_gear
void bindCostume(Ui& row, const Owned& costume);  // equip/costume_row
