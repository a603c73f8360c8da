#pragma once
#include "standin/Account.h"

// Whoever has paid for a pack of gold, "1_3", or for the month card, "1_11", gets it, and everybody hears of it who
// counts recharges: his VIP level, the first recharge, paybacks, the month card. Tests and scripts pay with it, too:
// `account pay 1_3`.
void deliverPurchase(Account& account, const std::string& productId);

void deliverOpenOrders(Account& account);  // what he has paid for arrives, though nobody asks for the orders
constexpr long long goldPerYuan = 1000;
long long totalRechargedYuan(Account& account);  // in yuan, as VIP levels count it
bool hasEverPaid(Account& account);              // for anything: the first time brings more
