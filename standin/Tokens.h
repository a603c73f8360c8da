#pragma once
#include "standin/Account.h"

// What tokens are good for when they are used from the bag, so many at once.
void addEliteTries(Account& account, long long count);
void addTowerRestarts(Account& account, long long count);  // of the tower
void restoreStageTries(Account& account, long long count);
bool hasUsedStageTries(Account& account);                       // today: there is something to restore
void startDoubleExperience(Account& account, long long count);  // of stages, for a while each
