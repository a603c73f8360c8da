#pragma once
#include "standin/Worth.h"

Gifts supportersGive(Account& account);  // to each who fights: life, attack and both defences
