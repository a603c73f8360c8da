#pragma once
#include "ui/Popup.h"

// Offers the tasks of members with a post: applications, the guild's texts, opening times, and stepping down as leader.
class GuildManagementPopup : public Popup {
public:
    GuildManagementPopup();

private:
    void confirmGivingUpLeadership();
};
