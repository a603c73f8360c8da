#pragma once

#include "engine/List.h"
#include "ui/Popup.h"

// The news before the login: a list of titles, of which one at a time is open and shows its text.
class LaunchNewsPopup : public Popup {
public:
    struct Options {
        Json newsRecords;  // [{"title", "tcolor", "tsize", "status", "showtime", "description"}]
    };
    explicit LaunchNewsPopup(const Options& options);

private:
    struct Entry {
        std::unique_ptr<Ui> ui;
        Node *titleRow, *textNode;
        bool hasBadge;  // has a badge
    };
    Entry addEntry(const Json& newsRecord);
    void toggle(int entryIndex);
    void arrangeEntries();

    List<Entry> entries_;
    int openIndex_ = 0;  // -1: none
};
