/*
 * Declares a box that reports one choice about a given friend and leaves carrying it out to the
 * callback's owner.
 */
#pragma once
#include "game/Player/FriendModel.h"
#include "ui/Popup.h"

// What one can do with a friend.
class FriendManageBox : public Popup {
public:
    enum Choice { Talk, Look, Fight, End, Block };
    struct Options {
        Friend who;
        std::function<void(Choice what)> chosen;
    };
    explicit FriendManageBox(Options options);

private:
    void choose(Choice what);
    void talk();

    const Options options_;
};
