#pragma once
#include "standin/Account.h"

// Whom one meets in contests and rankings: the people whom one knows, everybody who has played here, and many others,
// each with an account, a line-up and a guild.
std::vector<std::string> everybody(Account& account);  // by account, with the player himself; the strongest first

std::vector<Value> teamOf(Account& account);  // who fights for him: [{"resId", "cls", "level"}]

// As lists of opponents tell of somebody: {"acc", "roleId", "name", "level", "attack", "faction", "cards"}.
Value toldOf(Account& account);

// By the number that such a list gave him, written in the same way; refuses those who are not there.
Account& rivalOf(Account& account, const Value& roleId);
