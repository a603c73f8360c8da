#pragma once
#include "data/Owned.h"
#include "game/Player/Sale.h"

// What the rows of the heroes' lists show, each with its own layout.
void bindHero(Ui& row, const Owned& hero);     // hero/row: how far he is, where he is needed, and how he grows
void showDuty(Ui& row, const Owned& hero);     // "dutyLabel": in the line-up, as a supporter, or for a bond
void bindSoldHero(Ui& row, const Ware& ware);  // hero/sell_row: the same, and what he brings
