#pragma once
#include "ui/Popup.h"

// Shows the rewards for inviting friends and opens the web page on which that is done.
class InvitationRewardsPopup : public Popup {
public:
    struct Options {};
    explicit InvitationRewardsPopup(Options);
};

struct InvitationWebPage {
    std::string pageUrl;
};
inline InvitationWebPage& invitationWebPage() {
    return context().service<InvitationWebPage>();
}
