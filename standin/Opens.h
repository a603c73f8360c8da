#pragma once
#include "data/Features.h"
#include "standin/Account.h"

bool isOpen(Account& account, OPENCHECK_TYPE feature);  // by his level, or his VIP level
