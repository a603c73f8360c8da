#pragma once
#include "data/OwnedItem.h"
#include "game/Player/Sale.h"

// Each function fills the rows of one layout: equip/piece_row, public/sold_gear and equip/costume_row.
void fillEquipmentRow(Ui& row, const OwnedItem& piece);
void fillSellableEquipmentRow(Ui& row, const SaleOrFoodItem& item);
void fillCostumeRow(Ui& row, const OwnedItem& costume);

// Shows the highest possible cost of automatic strengthening below its button. The button turns grey when the piece has
// reached its highest level.
void refreshAutoStrengthenButton(Ui& ui, const OwnedItem& piece, int fromLevel);
