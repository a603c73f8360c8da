#pragma once
#include <string>
#include <vector>

#include "standin/Account.h"

// What waits for him, as the badges of the home screen tell it, by their places in the list.
std::vector<Value::Entry> welfareBadges(Account& account);
Value taskBadge(Account& account);

// He has done something: tasks that ask for it are further on.
void countForTasks(Account& account, const std::string& request, const Value& asked, const Value& reply);
