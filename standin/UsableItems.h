#pragma once
#include "standin/Account.h"

// The ids of copies that can be used up, the least valuable first. The item that grows by it is never among them.
std::vector<Json> usableItems(const Account& account, ItemKind kind, int id, const Json& growingItem = {});
