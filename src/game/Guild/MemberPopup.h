#pragma once
#include <functional>
#include <string>

#include "data/Json.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// What the player may do about a member of his guild, by the posts of both; of himself, whether he stays.
class MemberPopup : public Popup {
public:
    struct Options {
        Json member;
        std::string deputyName = {};  // of the guild's present deputy leader; empty if there is none
        std::function<void(ScrollReset place)> onChanged = {};  // his post, or he is gone, or was asked for friendship
    };
    explicit MemberPopup(Options options);

private:
    void setPost(int post);
    void appointDeputy();
    void confirmDismissal();
    void sendFriendRequest();
    void confirmLeaveGuild();

    const Options options_;
    int friendshipState_ = 0;
};
