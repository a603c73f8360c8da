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

// What an account is compared by: in small letters, and without "##" and the server's number, which the chat adds.
std::string normalizedAccount(std::string account);

// Another player, as the friends' lists tell of him.
struct Friend {
    Friend() = default;
    explicit Friend(const Json& record);
    Item figure() const;

    std::string account, name;
    int level = 1, heroId = 0, rank = 1;
    long long power = 0, charm = 0;
    bool isOnline = false;
    int offlineDays = 0;
    bool hasUnreadMessage = false;  // he has written something that has not been read
    bool gotEnergyToday = false;    // got some from the player today
    bool wasRequested = false;      // the player has asked him already
    bool isFriend = false;          // one of those that were found
    int giftAgeDays = 0;            // his gift was sent
    std::string greeting;           // of his request
    int remainingDuels = 0;         // left today
};

// All that the player knows of others: friends, those whom he might get to know, gifts of energy and requests that wait
// for him, and those whom he does not want to hear. Whoever shows a list listens to UPDATE_FRIEND, which comes with its
// number after each change.
class FriendModel : public Freshness {
public:
    enum ListKind { Friends = 1, SearchResults, EnergyGifts, FriendRequests, BlockedPlayers };
    enum class Relation { Stranger, Requested, Friend };
    static constexpr const char* UPDATE_FRIEND = "UPDATE_FRIEND";
    static constexpr int maxNameLength = 7, maxGreetingLength = 40;  // characters

    void load(const Json& reply,
              bool keepsSearchResults = true);  // of friend/getFriendList; whom he has found may stay
    void loadOnlineStates(const Json& reply);   // who is there and who has written, of friend/updateChatList

    const List<Friend>& list(ListKind kind) const { return lists_[std::size_t(kind)]; }
    CheckedPointer<const Friend> find(ListKind kind, const std::string& account) const;
    int waitingCount(ListKind kind) const;                  // how many want the player's attention
    int remainingGifts() const { return remainingGifts_; }  // that may still be taken today
    int maxFriends() const;

    // What has become of others, once the server has agreed.
    void setList(ListKind kind, const Json& records);
    void setRemainingGifts(int count) { remainingGifts_ = count; }
    void changeFriend(const std::string& account, const std::function<void(Friend&)>& update);  // a friend
    void remove(ListKind kind, const std::string& account);
    void removeOneGift(const Friend& gift);  // one of his; the others stay
    void block(const std::string& account);  // also a stranger
    void moveBetweenLists(const std::string& account, ListKind from, ListKind to,
                          const std::function<void(Friend&)>& update = {});

private:
    void replaceList(ListKind kind, const Json& records);
    void sortList(ListKind kind);
    void notifyChanged(ListKind kind) const;

    std::array<List<Friend>, 6> lists_;
    std::set<std::string> newFriends_;  // who have accepted meanwhile; the lists are asked for once
    int remainingGifts_ = 0;
    bool isLoaded_ = false;
};

inline FriendModel& friendModel() {
    return context().model<FriendModel>();
}
