#pragma once
#include "data/OwnedItem.h"
#include "game/Player/Sale.h"

// What the rows of the equipment's lists show, each with its own layout.
void fillPieceRow(Ui& row, const OwnedItem& piece);        // equip/piece_row
void fillSoldPieceRow(Ui& row, const SellableItem& ware);  // public/sold_gear
void fillCostumeRow(Ui& row, const OwnedItem& costume);    // equip/costume_row

// What a row of blows costs at most, below its button; at its limit the piece needs none.
void showAutoStrengthenCost(Ui& ui, const OwnedItem& piece, int level);
