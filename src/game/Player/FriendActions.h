#pragma once
#include <string>

#include "engine/Scope.h"
#include "game/Player/FriendModel.h"

// What one can do with others. Each asks the server, puts the lists in order and tells the player how it went; what
// must not be asked for says why. The asking screen only has to be there for the words.
void giveEnergy(Scope& owner, const std::string& account);
void claimEnergy(Scope& owner, const Friend& gift);
void claimAllEnergy(Scope& owner);

void sendFriendRequest(Scope& owner, const std::string& account, const std::string& greeting);
void acceptFriendRequest(Scope& owner, const std::string& account);
void declineFriendRequest(Scope& owner, const std::string& account);
void acceptAllFriendRequests(Scope& owner);
void declineAllFriendRequests(Scope& owner);
void removeFriend(Scope& owner, const std::string& account);

void blockPlayer(Scope& owner, const std::string& account);  // also a stranger
void unblockPlayer(Scope& owner, const std::string& account);

// Whom one looks for, by number or by name.
struct PlayerSearch {
    enum SearchBy { Number, Name } searchBy = Number;
    std::string text = {};
    Json nextPage = 0;  // where the server goes on

    bool checkText() const;  // else the player has read why
};
void searchPlayers(Scope& owner, const PlayerSearch& search, std::function<void(const Json& next)> onFound);
void fetchRecommendedPlayers(Scope& owner);
