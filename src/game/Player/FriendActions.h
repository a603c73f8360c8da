#pragma once
#include <string>

#include "engine/Scope.h"
#include "game/Player/FriendModel.h"

// Actions on other players. Each one sends a request, updates `friendModel()` and shows a toast with the result. If
// `owner` ends before the reply, the lists are still updated, but there is no toast.
void giveEnergy(Scope& owner, const std::string& account);
void claimEnergy(Scope& owner, const ListedPlayer& gift);
void claimAllEnergy(Scope& owner);

void sendFriendRequest(Scope& owner, const std::string& account, const std::string& greeting);
void acceptFriendRequest(Scope& owner, const std::string& account);
void declineFriendRequest(Scope& owner, const std::string& account);
void acceptAllFriendRequests(Scope& owner);
void declineAllFriendRequests(Scope& owner);
void removeFriend(Scope& owner, const std::string& account);

// The account need not be a friend.
void blockPlayer(Scope& owner, const std::string& account);
void unblockPlayer(Scope& owner, const std::string& account);

// A search for players by their number or name.
struct PlayerSearchQuery {
    enum SearchBy { Number, Name } searchBy = Number;
    std::string text = {};
    // The server says with this value where the next page starts.
    Json pageCursor = 0;

    bool checkText() const;
};
void replacePlayerSearchResults(Scope& owner, const PlayerSearchQuery& search,
                                std::function<void(const Json& next)> onNextPageCursor);
void replaceResultsWithRecommendations(Scope& owner);
