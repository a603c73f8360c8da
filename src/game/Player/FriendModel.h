#pragma once
#include <array>
#include <functional>
#include <set>
#include <string>

#include "data/Freshness.h"
#include "data/Thing.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"

// What an account is compared by: in small letters, and without "##" and the server's number, which the chat adds.
std::string accountKey(std::string account);

// Another player, as the friends' lists tell of him.
struct Friend {
    Friend() = default;
    explicit Friend(const Value& told);
    Thing head() const;

    std::string account, name;
    int level = 1, card = 0, cls = 1;
    long long power = 0, charm = 0;
    bool online = false;
    int offlineDays = 0;
    bool writes = false;     // he has written something that has not been read
    bool hasEnergy = false;  // got some from the player today
    bool asked = false;      // the player has asked him already
    bool isFriend = false;   // one of those that were found
    int daysAgo = 0;         // his gift was sent
    std::string greeting;    // of his request
    int duels = 0;           // left today
};

// All that the player knows of others: friends, those whom he might get to know, gifts of energy and requests that wait
// for him, and those whom he does not want to hear. Whoever shows a list listens to UPDATE_FRIEND, which comes with its
// number after each change.
class FriendModel : public Freshness {
public:
    enum Group { Friends = 1, Found, Gifts, Requests, Blocked };
    enum class Relation { Stranger, Asked, Friend };
    static constexpr const char* UPDATE_FRIEND = "UPDATE_FRIEND";
    static constexpr int longestName = 7, longestGreeting = 40;  // characters

    void load(const Value& reply, bool found = true);  // of friend/getFriendList; whom he has found may stay
    void loadStates(const Value& reply);               // who is there and who has written, of friend/updateChatList

    const List<Friend>& list(Group which) const { return lists_[std::size_t(which)]; }
    Maybe<const Friend> find(Group which, const std::string& account) const;
    int waiting(Group which) const;               // how many want the player's attention
    int giftsLeft() const { return giftsLeft_; }  // that may still be taken today
    int mostFriends() const;

    // What has become of others, once the server has agreed.
    void setList(Group which, const Value& told);
    void setGiftsLeft(int count) { giftsLeft_ = count; }
    void change(const std::string& account, const std::function<void(Friend&)>& what);  // a friend
    void remove(Group which, const std::string& account);
    void removeGift(const Friend& gift);     // one of his; the others stay
    void block(const std::string& account);  // also a stranger
    void move(const std::string& account, Group from, Group to, const std::function<void(Friend&)>& what = {});

private:
    void set(Group which, const Value& told);
    void sort(Group which);
    void changed(Group which) const;

    std::array<List<Friend>, 6> lists_;
    std::set<std::string> newcomers_;  // who have accepted meanwhile; the lists are asked for once
    int giftsLeft_ = 0;
    bool known_ = false;
};

inline FriendModel& friendModel() {
    return context().model<FriendModel>();
}
