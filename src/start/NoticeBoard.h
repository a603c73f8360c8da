#pragma once

#include "engine/List.h"
#include "ui/Popup.h"

// The news before the login: a list of titles, of which one at a time is open and shows its text.
class NoticeBoard : public Popup {
public:
    struct Options {
        Value notices;  // [{"title", "tcolor", "tsize", "status", "showtime", "description"}]
    };
    explicit NoticeBoard(const Options& options);

private:
    struct Entry {
        std::unique_ptr<Ui> ui;
        Node *head, *body;
        bool fresh;  // has a badge
    };
    Entry makeEntry(const Value& notice);
    void toggle(int entry);
    void arrange();

    List<Entry> entries_;
    int open_ = 0;  // -1: none
};
