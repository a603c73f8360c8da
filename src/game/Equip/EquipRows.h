#pragma once
#include "data/Owned.h"
#include "game/Player/Sale.h"

// What the rows of the equipment's lists show, each with its own layout.
void bindPiece(Ui& row, const Owned& piece);      // equip/piece_row
void bindSoldPiece(Ui& row, const Ware& ware);    // public/sold_gear
void bindCostume(Ui& row, const Owned& costume);  // equip/costume_row

// What a row of blows costs at most, below its button; at its limit the piece needs none.
void showRowCost(Ui& ui, const Owned& piece, int level);
