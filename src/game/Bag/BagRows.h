#pragma once
#include "data/Item.h"
#include "game/Player/Sale.h"

// What the rows of the bag's lists show, each with its own layout.
void bindItem(Ui& row, const Item& item);      // bag/item_row: what it is, and its way to be used
void bindBook(Ui& row, const Owned& book);     // bag/book_row: what it gives, how far it is, who studies it
void bindSoldBook(Ui& row, const Ware& ware);  // public/sold_gear: the same, and what it brings
