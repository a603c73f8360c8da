#pragma once
#include "ui/Popup.h"
#include "ui/RowList.h"

// What the game server has to tell, once after each login. A piece of news may lead to the screen that it speaks of.
class AnnouncementPopup : public Popup {
public:
    struct Options {
        Json announcements;  // [{"title", "content", "tcolor", "ccolor", "tfont", "cfont", "teffect"}]
    };
    explicit AnnouncementPopup(const Options& options);

private:
    RowList<Json> list_;
};
