#pragma once
#include "data/Value.h"

class Account;

int freeRecruits(Account& account);  // that wait for him now

// Heroes who come in other ways, too.
int anyHero(Account& account, int quality);  // a card of those who can be recruited
Value join(Account& account, int card);      // is his now, if there is a place for him: {"id", "objId"}
