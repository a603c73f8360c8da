#pragma once
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/Popup.h"

// A piece of equipment on the anvil: silver for levels, one at a time or as many as the server strikes in a row. The
// piece is up to date at once, whatever of the blows has been seen.
class StrengthenPopup : public Popup {
public:
    struct Options {
        OwnedItem piece;
        bool startsAutomatic = false;  // it begins with a row of blows
    };
    explicit StrengthenPopup(Options options);

private:
    void refresh();
    void showLevel(int level);
    void strengthen(bool isAutomatic);
    void playBlow(const Json& blows, int blowIndex);
    void showBlowResult(int levelsGained);

    OwnedItem piece_;
    int shownLevel_;                   // that shows; the blows up to the piece's own are still to be seen
    List<WeakRef<Node>> risingTexts_;  // that rise from the card
    InputBlock inputBlock_;
};
