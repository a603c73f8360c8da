#pragma once
#include "ui/Popup.h"
#include "ui/RowList.h"

// Lists the server's announcements after each login. An announcement may have a button that opens a screen.
class AnnouncementsPopup : public Popup {
public:
    // `announcements` is a list of {"title", "content", "tcolor", "ccolor", "tfont", "cfont", "teffect"}.
    explicit AnnouncementsPopup(const Json& announcements);

private:
    RowList<Json> list_;
};
