#pragma once
#include "data/Owned.h"
#include "ui/Ui.h"

// What the lists of spirits show, each with its own layout.
void bindSpiritRow(Ui& row, const Owned& spirit);  // spirit/row

constexpr int spiritsInLine = 5;
void bindSpiritCell(Ui& cell, const Thing& spirit, const std::string& note, bool chosen = false);  // spirit/cell
void bindSpiritCell(Ui& cell, const Owned& spirit, bool chosen = false);                           // with its level
