#pragma once
#include "game/Player/FriendModel.h"
#include "ui/Popup.h"

// Offers the commands for a friend: chat, view the line-up, duel, end the friendship, block.
class FriendMenuPopup : public Popup {
public:
    enum Command { Chat, ShowLineUp, Duel, EndFriendship, Block };
    struct Options {
        ListedPlayer friendRecord;
        std::function<void(Command command)> onChosen;
    };
    explicit FriendMenuPopup(Options options);

private:
    void chooseAndClose(Command command);
    void chatUnlessBlockedByFriend();

    const Options options_;
};
