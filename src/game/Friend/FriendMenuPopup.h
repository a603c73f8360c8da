#pragma once
#include "game/Player/FriendModel.h"
#include "ui/Popup.h"

// What one can do with a friend.
class FriendMenuPopup : public Popup {
public:
    enum Command { Talk, Look, Fight, End, Block };
    struct Options {
        Friend friendRecord;
        std::function<void(Command what)> onChosen;
    };
    explicit FriendMenuPopup(Options options);

private:
    void choose(Command command);
    void openChat();

    const Options options_;
};
