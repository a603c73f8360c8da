#pragma once
#include "data/Json.h"

class Account;

int freeRecruitCount(const Account& account);

// The functions below are also used by draws that give heroes.
int randomRecruitableHero(Account& account, int quality);
// Gives the hero to the player and returns {"id", "objId"}.
Json recruitHero(Account& account, int card);
