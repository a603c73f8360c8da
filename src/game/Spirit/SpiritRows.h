#pragma once
#include "data/OwnedItem.h"
#include "ui/Ui.h"

// What the lists of spirits show, each with its own layout.
void fillSpiritRow(Ui& row, const OwnedItem& spirit);  // spirit/row

constexpr int spiritsPerLine = 5;
void fillSpiritCell(Ui& cell, const Item& spirit, const std::string& note, bool isChosen = false);  // spirit/cell
void fillSpiritCell(Ui& cell, const OwnedItem& spirit, bool isChosen = false);                      // with its level
