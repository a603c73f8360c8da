#pragma once
#include "standin/Account.h"

// The effects of tokens that are used from the bag.
void addEliteTries(Account& account, long long count);
void addTowerRestarts(Account& account, long long count);
void restoreStageTries(Account& account, long long count);
// Whether tries were used today that could be restored.
bool hasUsedStageTries(const Account& account);
// Doubles the experience from stages, for a time that grows with `count`.
void startDoubleExperience(Account& account, long long count);
