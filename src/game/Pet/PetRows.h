#pragma once
#include "data/OwnedItem.h"
#include "game/Player/Sale.h"

// Fills a row of the layout pet/row.
void fillPetRow(Ui& row, const OwnedItem& pet);
// Fills a row of the layout pet/sell_row.
void fillSellablePetRow(Ui& row, const SaleOrFoodItem& sellablePet);

// Fills the layout pet/skills with four skills, including locked ones. Skills are numbered from 1; 0 highlights none.
void showPetSkills(Ui& ui, const OwnedItem& pet, int highlightedSkillNumber = 0);
