#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/CostView.h"
#include "ui/Popup.h"

class ManualFloorView;

// A manual is studied point by point, and its full floors are broken through.
class ManualStudyPopup : public Popup {
public:
    static constexpr int completeErrorCode = 2200003;  // an error: there is nothing more in it

    struct Options {
        OwnedItem manual;
        Json state;  // how far it is and what the next step takes, as the server told
    };
    explicit ManualStudyPopup(Options options);

private:
    int floor() const { return state_["floor"].toInt(1); }
    int level() const { return state_["level"].toInt(); }
    List<ItemCost> costs() const;
    void sendStep();
    void refetchState();  // after a lost answer
    void refresh();
    void playStep(int floorBefore);  // the floor it was on

    const OwnedItem manual_;
    Json state_;
    ManualFloorView* floorView_;
};
