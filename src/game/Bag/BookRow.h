#pragma once
#include "data/Owned.h"
#include "ui/Ui.h"

bool onlyFeedsOthers(const Owned& book);

// Fills a row of the layout bag/book_row with one of the player's books: what it gives, how far it is, who studies it.
void bindBook(Ui& row, const Owned& book);
