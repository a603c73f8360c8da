#pragma once
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Strengthens a piece of equipment for silver, by one blow of the hammer or automatically by several. The piece is
// updated at once; the blows are only played afterwards.
class StrengthenEquipmentPopup : public Popup {
public:
    struct Options {
        OwnedItem piece;
        bool startsAutoStrengthening = false;
    };
    explicit StrengthenEquipmentPopup(Options options);

private:
    void refresh();
    void showLevel(int level);
    // The server uses these numbers.
    enum class Mode { Once, Automatic };
    void strengthen(Mode mode);
    void playBlowsFrom(const Json& blows, int firstBlowIndex);
    void animateGainedLevels(int levelsGained);

    OwnedItem piece_;
    // Lags behind the level of `piece_` while blows are played.
    int shownLevel_;
    List<WeakRef<Node>> risingTexts_;
    InputBlock strengthenButtonsBlock_;
};
