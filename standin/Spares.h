#pragma once
#include "standin/Account.h"

// Those of one kind that may be used up, by id and in the order in which that happens; never one that grows by it.
std::vector<Value> sparesOf(const Account& account, ITEM_TYPE kind, int id, const Value& grows = {});
