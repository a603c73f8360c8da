#pragma once
#include "standin/Account.h"

// The month card brings a gift on each of its days.
long long remainingMonthCardDays(const Account& account);
// The card can be bought again shortly before it ends.
bool canBuyMonthCard(const Account& account);
// Called when the card was paid for.
void activateMonthCard(Account& account);
// Moves today's gift to the reward centre if it was not claimed.
void setMonthCardGiftAside(Account& account);
