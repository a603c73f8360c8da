#pragma once
#include <string>

#include "ui/Popup.h"

// What one can do with whoever has written a line: look at his line-up, ask for friendship, hear no more of him.
class ChatPlayerPopup : public Popup {
public:
    struct Options {
        std::string account, name;
    };
    explicit ChatPlayerPopup(Options options);

private:
    void confirmFriendRequest();
    void confirmBlock();

    const std::string account_;
};
