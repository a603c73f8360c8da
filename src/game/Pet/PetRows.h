#pragma once
#include "data/Owned.h"
#include "game/Player/Sale.h"

// What the rows of the pets' lists show, each with its own layout.
void bindPet(Ui& row, const Owned& pet);      // pet/row: how far it is, whom it goes with, and how it grows
void bindSoldPet(Ui& row, const Ware& ware);  // pet/sell_row: the same, and what it brings

// pet/skills: its four skills, also those that are still to come. `marked` stands out, from 1.
void showSkills(Ui& ui, const Owned& pet, int marked = 0);
