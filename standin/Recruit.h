#pragma once
#include "data/Json.h"

class Account;

int freeRecruitCount(Account& account);  // that wait for him now

// Heroes who come in other ways, too.
int randomRecruitableHero(Account& account, int quality);  // a card of those who can be recruited
Json recruitHero(Account& account, int card);              // is his now, if there is a place for him: {"id", "objId"}
