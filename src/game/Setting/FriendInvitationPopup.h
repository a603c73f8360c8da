#pragma once
#include "ui/Popup.h"

// Shows the rewards for inviting friends and opens the web page on which that is done.
class FriendInvitationPopup : public Popup {
public:
    FriendInvitationPopup();
};

struct InvitationWebPage {
    std::string pageUrl;
};
inline InvitationWebPage& invitationWebPage() {
    return context().service<InvitationWebPage>();
}
