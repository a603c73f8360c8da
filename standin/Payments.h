#pragma once
#include "standin/Account.h"

// Gives a player what was bought with real money: a pack of gold, such as "1_3", or the month card, "1_11". Also
// updates everything that counts recharges. Scripts can use it as well: `account pay 1_3`.
void deliverPurchase(Account& account, const std::string& productId);

// Delivers what the player has paid for, even if the client does not ask for its orders.
void deliverOpenOrders(Account& account);
constexpr long long goldPerYuan = 1000;
constexpr long long monthCardYuan = 30, monthCardGold = 30'000;
constexpr const char* monthCardProductId = "1_11";
// The row of a VIP level, or null if there is no such level.
Json vipRow(long long level);
// The sum that VIP levels are based on.
long long totalRechargedYuan(const Account& account);
// The first payment has a gift of its own.
bool hasEverPaid(const Account& account);
