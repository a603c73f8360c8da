#pragma once
#include "data/BagItem.h"
#include "game/Player/Sale.h"

// What the rows of the bag's lists show, each with its own layout.
void fillItemRow(Ui& row, const BagItem& item);           // bag/item_row: what it is, and its way to be used
void fillBookRow(Ui& row, const OwnedItem& book);         // bag/book_row: what it gives, how far it is, who studies it
void fillSoldBookRow(Ui& row, const SellableItem& ware);  // public/sold_gear: the same, and what it brings
