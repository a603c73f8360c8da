#pragma once
#include "data/Features.h"
#include "standin/Account.h"

bool isOpen(Account& account, OPENCHECK_TYPE feature);  // by his level, or his VIP level
Value levelsOf(OPENCHECK_TYPE feature);                 // on which it opens, one place after the other

// How many or how often his VIP level allows: a column of data_viplimit_viplimit, whose texts tell the same.
int allowed(Account& account, const char* what);
