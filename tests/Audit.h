#pragma once
#include <map>
#include <string>
#include <vector>

#include "data/Item.h"

class Account;

// Each entry names a value and describes the difference, such as "gold": "5, but 7 on the server".
using Differences = std::map<std::string, std::string>;

// Compares the player's data in the client with that of the servers. Data that the client knows to be outdated is left
// out.
Differences differences(Account& account);

// Finds replies that tell the two players different things about one of them: rankings, and lists of guild members,
// friends and carts.
Differences contradictions(Account& one, Account& other);

// The change of an account between two results of `recordOf`.
struct AccountChange {
    // The amounts by the name of the currency.
    std::map<std::string, long long> paid;
    // The items of which the player has fewer now.
    std::vector<Item> used;
    // The player received money or an item, or any other value has changed.
    bool hasGains = false;

    AccountChange(const std::map<std::string, std::string>& before, const std::map<std::string, std::string>& after);
};

// Returns all values that the servers store for the account or for all players, as JSON by key.
std::map<std::string, std::string> recordOf(Account& account);
