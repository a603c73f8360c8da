#pragma once
#include "standin/BonusSum.h"

// The bonuses of all supporters for each fighting hero: health, attack and both defences.
Bonuses supportBonuses(const Account& account);
