#pragma once
#include "standin/Account.h"

// Those of one kind that may be used up, by id and in the order in which that happens; never one that grows by it.
std::vector<Json> usableItems(const Account& account, ItemKind kind, int id, const Json& growingItem = {});
