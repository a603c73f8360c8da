#pragma once
#include <functional>
#include <string>

#include "ui/Popup.h"

// A greeting to go with a request for friendship.
class FriendApplyBox : public Popup {
public:
    struct Options {
        std::function<void(const std::string& greeting)> done;
    };
    explicit FriendApplyBox(Options options);

private:
    void confirm();

    const Options options_;
};

// Asks for the greeting and sends the request.
void offerFriendship(Scope& asking, const std::string& account);
