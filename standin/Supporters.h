#pragma once
#include <array>

class Account;

std::array<long long, 4> supportersGive(Account& account);  // to each who fights: life, attack and both defences
