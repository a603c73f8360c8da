#pragma once
#include "data/BagItem.h"
#include "game/Player/Sale.h"

// Fills a row of the layout `bag/item_row`.
void fillItemRow(Ui& row, const BagItem& item);
// Fills a row of the layout `bag/book_row`.
void fillBookRow(Ui& row, const OwnedItem& book);
// Fills a row of the layout `public/sold_gear`, in the list of books to sell.
void fillSellableBookRow(Ui& row, const SaleOrFoodItem& item);
