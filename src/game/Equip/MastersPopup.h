#pragma once
#include <array>

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Shows the three masters of a hero in the line-up: tempering, strengthening and refining. A master gives bonuses that
// rise when all required items of the hero have reached the next level.
class MastersPopup : public Popup {
public:
    struct Options {
        int lineUpSlot = 1;
    };
    explicit MastersPopup(Options options);

private:
    struct CountedItem : Item {
        // Only pieces of equipment have a slot, and only books an id.
        int equipmentSlot = 0;
        InstanceId bookInstanceId;
        int countedLevel = 0;
    };
    struct Master {
        int level = 0;
        List<CountedItem> requiredItems;
    };

    void load(const Json& reply);
    void fetchMasters();
    bool showMasterIfAllowed(int masterIndex);
    void refresh();
    void openImprovement(int itemIndex);
    void updateMasterAfterImprovement(int itemIndex);

    const int lineUpSlot_;
    std::array<Master, 3> masters_;
    bool isLoaded_ = false;
    int shownMasterIndex_ = 1;
};

// These two open the masters and the tempering screen for a hero. If that is not possible yet, the player is told why.
void openMasters(int lineUpSlot, std::function<void()> onClosed = {});
void openTempering(int lineUpSlot, int equipmentSlot = 1);
