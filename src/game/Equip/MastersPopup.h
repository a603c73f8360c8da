#pragma once
#include <array>

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/Popup.h"

// The masters of a place in the line-up. Each looks at several things that are worn there, and gives more once all of
// them are good enough for the next level.
class MastersPopup : public Popup {
public:
    struct Options {
        int lineUpSlot = 1;
    };
    explicit MastersPopup(Options options);

private:
    struct RequiredItem : Item {
        InstanceId object;
        int level = 0;
    };
    struct Master {
        int level = 0;
        List<RequiredItem> requiredItems;
    };

    void load(const Json& reply);
    void fetchMasters();
    bool showMaster(int masterIndex);
    void refresh();
    void openImprovement(int itemIndex);
    void showGains(int masterIndex);

    const int lineUpSlot_;
    std::array<Master, 3> masters_;
    bool isLoaded_ = false;
    int masterIndex_ = 1;
};

// What the line-up's buttons open for one of its heroes; if he may not yet, the player reads why.
void openMasters(int lineUpSlot, std::function<void()> onClosed = {});
void openTempering(int lineUpSlot, int equipmentSlot = 1);
