#pragma once
#include <string>

#include "ui/Popup.h"

// The menu for the author of a message. The player can view the author's line-up, send a friend request or block the
// author.
class ChatPlayerPopup : public Popup {
public:
    struct Author {
        std::string account, name;
    };
    explicit ChatPlayerPopup(Author author);

private:
    void checkThenSendFriendRequest();
    void checkThenBlock();

    const std::string account_;
};
