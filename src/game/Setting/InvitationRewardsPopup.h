#pragma once
#include "ui/Popup.h"

// Shows the rewards for inviting friends and opens the web page on which that is done.
class InvitationRewardsPopup : public Popup {
public:
    InvitationRewardsPopup();
};

struct InvitationWebPage {
    std::string pageUrl;
};
inline InvitationWebPage& invitationWebPage() {
    return context().service<InvitationWebPage>();
}
