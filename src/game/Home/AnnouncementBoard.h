#pragma once
#include "ui/Popup.h"
#include "ui/RowList.h"

// What the game server has to tell, once after each login. A piece of news may lead to the screen that it speaks of.
class AnnouncementBoard : public Popup {
public:
    struct Options {
        Value news;  // [{"title", "content", "tcolor", "ccolor", "tfont", "cfont", "teffect"}]
    };
    explicit AnnouncementBoard(const Options& options);

private:
    RowList<Value> list_;
};
