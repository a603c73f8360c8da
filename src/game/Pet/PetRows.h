#pragma once
#include "data/OwnedItem.h"
#include "game/Player/Sale.h"

// What the rows of the pets' lists show, each with its own layout.
void fillPetRow(Ui& row, const OwnedItem& pet);          // pet/row: how far it is, whom it goes with, and how it grows
void fillSoldPetRow(Ui& row, const SellableItem& ware);  // pet/sell_row: the same, and what it brings

// pet/skills: its four skills, also those that are still to come. `marked` stands out, from 1.
void showPetSkills(Ui& ui, const OwnedItem& pet, int highlightedSkill = 0);
