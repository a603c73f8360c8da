#pragma once
#include "standin/Account.h"

// What tokens are good for when they are used from the bag, so many at once.
void giveEliteTries(Account& account, long long number);
void giveAscents(Account& account, long long number);  // of the tower
void restoreStages(Account& account, long long number);
bool hasTriedStages(Account& account);                      // today: there is something to restore
void doubleExperience(Account& account, long long number);  // of stages, for a while each
