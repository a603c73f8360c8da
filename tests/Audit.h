#pragma once
#include <map>
#include <string>
#include <vector>

class Account;

// Where what the client knows of the player is not what the servers do: "gold: 5, but 7 on the server". What it knows
// to be outdated is left out.
std::map<std::string, std::string> differences(Account& account);

// What has become of all that the servers know of a player.
struct Dealing {
    std::map<std::string, long long> paid;  // money by name
    bool lost = false;                      // things
    bool came = false;                      // anything else is new
    Dealing(const std::map<std::string, std::string>& before, const std::map<std::string, std::string>& after);
};
std::map<std::string, std::string> recordOf(Account& account);
