#pragma once

#include "engine/List.h"
#include "ui/Popup.h"

// The news that the version server sends at launch. The player can open one at a time to read its text.
class LaunchNewsPopup : public Popup {
public:
    // `newsRecords` is a list of {"title", "tcolor", "tsize", "status", "showtime", "description"}.
    explicit LaunchNewsPopup(const Json& newsRecords);

private:
    struct EntryNodes {
        std::unique_ptr<Ui> ui;
        Node *titleRow, *textNode;
    };
    EntryNodes addEntryNodes(const Json& newsRecord);
    void toggleEntry(int entryIndex);
    void arrangeAndScrollToOpenEntry();

    List<EntryNodes> entryNodes_;
    int openEntryIndex_ = 0;  // or -1 if all are closed
};
