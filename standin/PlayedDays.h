#pragma once
#include "standin/Account.h"

// Counts today as well, if that has not happened yet, and returns on how many days the player was online.
int countTodayAsPlayed(Account& account);
bool isFirstDay(Account& account);
// The first day on which logins were counted.
long long firstPlayedDay(const Account& account);
