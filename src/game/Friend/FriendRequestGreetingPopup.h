#pragma once
#include <functional>
#include <string>

#include "ui/Popup.h"

// Asks for the greeting of a friend request.
class FriendRequestGreetingPopup : public Popup {
public:
    struct Options {
        std::function<void(const std::string& greeting)> onGreetingWritten;
    };
    explicit FriendRequestGreetingPopup(Options options);

private:
    void passValidGreetingAndClose();

    const Options options_;
};

// Opens the popup and sends the friend request when the player confirms.
void openFriendRequest(Scope& owner, const std::string& account);
