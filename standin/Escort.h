#pragma once
#include "standin/Account.h"

// Whether an escort can start or has arrived.
bool isEscortWaiting(const Account& account);
