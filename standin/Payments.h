#pragma once
#include "standin/Account.h"

// Whoever has paid for a pack of gold, "1_3", or for the month card, "1_11", gets it, and everybody hears of it who
// counts recharges: his VIP level, the first recharge, paybacks, the month card. Tests and scripts pay with it, too:
// `account pay 1_3`.
void payFor(Account& account, const std::string& item);

void settleAll(Account& account);  // what he has paid for arrives, though nobody asks for the orders
constexpr long long goldOfYuan = 1000;
long long rechargedInAll(Account& account);  // in yuan, as VIP levels count it
bool hasPaid(Account& account);              // for anything: the first time brings more
