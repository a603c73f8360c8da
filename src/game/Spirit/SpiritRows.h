#pragma once
#include "data/OwnedItem.h"
#include "ui/Ui.h"

// Fills a row of the layout spirit/row.
void fillSpiritRow(Ui& row, const OwnedItem& spirit);

constexpr int spiritsPerLine = 5;
// Fills a cell of the layout spirit/cell.
void fillSpiritCell(Ui& cell, const Item& spirit, const std::string& countText, bool isChosen = false);
// Fills a cell of the same layout and shows the spirit's level.
void fillSpiritCell(Ui& cell, const OwnedItem& spirit, bool isChosen = false);
