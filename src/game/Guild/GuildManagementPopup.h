#pragma once
#include "ui/Popup.h"

// What those do who have a post: look through applications, write what the guild says, and hand the lead over.
class GuildManagementPopup : public Popup {
public:
    struct Options {};
    explicit GuildManagementPopup(const Options& options);

private:
    void confirmStepDown();
};
