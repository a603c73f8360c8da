#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/CostView.h"
#include "ui/Popup.h"

class ManualFloorView;

// Lets the player study a manual point by point and break through to the next floor when one is complete.
class ManualStudyPopup : public Popup {
public:
    // The error says that the manual has been studied completely.
    static constexpr int fullyStudiedErrorCode = 2200003;

    struct Options {
        OwnedItem manual;
        // This is the server's reply with the current point and the costs of the next step.
        Json state;
    };
    explicit ManualStudyPopup(Options options);

private:
    int floorNumber() const { return state_["floor"].toInt(1); }
    int learnedPointCount() const { return state_["level"].toInt(); }
    List<ItemCost> costs() const;
    void confirmNextStep();
    // This is called after a lost reply.
    void refetchState();
    void refresh();
    void playStep(int floorBefore);

    const OwnedItem manual_;
    Json state_;
    ManualFloorView* floorView_;
};
