#pragma once
#include <functional>
#include <string>

#include "ui/Popup.h"

// A greeting to go with a request for friendship.
class FriendRequestPopup : public Popup {
public:
    struct Options {
        std::function<void(const std::string& greeting)> onConfirm;
    };
    explicit FriendRequestPopup(Options options);

private:
    void confirm();

    const Options options_;
};

// Asks for the greeting and sends the request.
void openFriendRequest(Scope& owner, const std::string& account);
