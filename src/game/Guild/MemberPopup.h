#pragma once
#include <functional>
#include <string>

#include "data/Json.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Offers the commands for a member of the guild, depending on the posts of both. For the player's own entry that is
// only leaving the guild.
class MemberPopup : public Popup {
public:
    struct Options {
        Json memberRecord;
        // The guild's present deputy leader; empty if there is none.
        std::string deputyName = {};
        // Called after a new post, a dismissal or a friend request.
        std::function<void(ScrollReset scrollReset)> onChanged = {};
    };
    explicit MemberPopup(Options options);

private:
    // Servers send these numbers.
    enum Friendship { Friends, Stranger, Requested };

    void sendAppointmentAndClose(int post);
    void confirmDeputyAppointment();
    void confirmDismissalAndClose();
    void openFriendRequestPopup();
    void confirmLeaveGuild();

    const Options options_;
    Friendship friendship_ = Stranger;
};
