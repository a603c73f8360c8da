#pragma once
#include <array>
#include <functional>
#include <set>
#include <string>

#include "data/Freshness.h"
#include "data/Item.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"

// Accounts are compared in lower case and without "##" and the server's id, which the chat appends.
std::string normalizedAccount(std::string account);

// A record about another player in one of the friend lists.
struct ListedPlayer {
    ListedPlayer() = default;
    explicit ListedPlayer(const Json& record);
    Item characterItem() const;

    std::string account, name;
    int level = 1, heroId = 0, rank = 1;
    long long power = 0, charm = 0;
    bool isOnline = false;
    int offlineDays = 0;
    bool hasUnreadMessage = false;
    // The player has sent this friend energy today.
    bool wasSentEnergyToday = false;
    // The player has already asked for this friendship.
    bool wasAskedForFriendship = false;
    // This is only set in search results.
    bool isFriendInSearchResults = false;
    int receivedGiftAgeDays = 0;
    // The greeting belongs to a friend request.
    std::string greeting;
    int remainingDuels = 0;
};

// The lists of friends, search results, gifts of energy, friend requests and blocked players.
// `changedNotice` is posted with the `ListKind` after each change.
class FriendModel : public Freshness {
public:
    enum ListKind { Friends = 1, SearchResults, EnergyGifts, FriendRequests, BlockedPlayers };
    enum class Relation { Stranger, Requested, Friend };
    static constexpr const char* changedNotice = "UPDATE_FRIEND";
    // The lengths are in characters.
    static constexpr int maxSearchLength = 7, maxGreetingLength = 40;

    // Takes over the reply to friend/getFriendList.
    void load(const Json& reply, bool updatesSearchResults = true);
    // Takes over the reply to friend/updateChatList.
    void loadOnlineAndUnreadStates(const Json& reply);

    const List<ListedPlayer>& list(ListKind kind) const { return lists_[std::size_t(kind)]; }
    CheckedPointer<const ListedPlayer> find(ListKind kind, const std::string& account) const;
    // Counts the entries that need the player's attention.
    int badgeCount(ListKind kind) const;
    // This is the number of gifts that may still be claimed today.
    int remainingClaimsToday() const { return remainingClaimsToday_; }
    int maxFriends() const;

    // The following functions are for changes that the server has confirmed.
    void setList(ListKind kind, const Json& records);
    void setRemainingClaimsToday(int count) { remainingClaimsToday_ = count; }
    void changeFriend(const std::string& account, const std::function<void(ListedPlayer&)>& update);
    void removeFromList(ListKind kind, const std::string& account);
    // Other gifts of the same friend stay.
    void removeOneGift(const ListedPlayer& gift);
    // The account need not be a friend.
    void markBlocked(const std::string& account);
    void moveBetweenLists(const std::string& account, ListKind from, ListKind to,
                          const std::function<void(ListedPlayer&)>& update = {});

private:
    void setListWithoutNotice(ListKind kind, const Json& records);
    void sortList(ListKind kind);
    void notifyAndUpdateBadge(ListKind kind) const;

    std::array<List<ListedPlayer>, 6> lists_;
    // These accounts have become friends since the lists were loaded. Each of them makes the lists outdated only once.
    std::set<std::string> unlistedFriends_;
    int remainingClaimsToday_ = 0;
    bool isLoaded_ = false;
};

inline FriendModel& friendModel() {
    return context().model<FriendModel>();
}
