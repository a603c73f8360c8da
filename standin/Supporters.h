#pragma once
#include "standin/BonusSum.h"

Bonuses supportBonuses(Account& account);  // to each who fights: life, attack and both defences
