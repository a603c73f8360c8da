#pragma once
#include <map>
#include <string>
#include <vector>

#include "data/Item.h"

class Account;

using Differences = std::map<std::string, std::string>;  // what differs, and how: "gold": "5, but 7 on the server"

// Where what the client knows of the player is not what the servers do. What it knows to be outdated is left out.
Differences differences(Account& account);

// Where two players are told something else of the same one: in rankings, by the guild, among friends, on the road.
Differences contradictions(Account& one, Account& other);

// What has become of all that the servers know of a player.
struct Dealing {
    std::map<std::string, long long> paid;  // money by name
    std::vector<Item> used;                 // of which he has less, or which are gone
    bool came = false;                      // anything else is new
    Dealing(const std::map<std::string, std::string>& before, const std::map<std::string, std::string>& after);
};
std::map<std::string, std::string> recordOf(Account& account);
