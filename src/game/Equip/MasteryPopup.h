#pragma once
#include <array>

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Shows the three masteries of a hero in the line-up: for tempered equipment slots, fed books and refined books. A
// mastery gives bonuses that rise when all required items of the hero have reached the next level.
class MasteryPopup : public Popup {
public:
    explicit MasteryPopup(int lineUpSlot);

private:
    enum MasteryIndex { Tempering, BookFeeding, BookRefining };
    struct MasteryItem : Item {
        // Only pieces of equipment have a slot, and only books an id.
        int equipmentSlot = 0;
        InstanceId bookInstanceId;
        int countedLevel = 0;
    };
    struct MasteryProgress {
        int level = 0;
        List<MasteryItem> wornItems;
    };

    void load(const Json& reply);
    void fetchMasteries();
    bool showMasteryIfAllowed(int masteryIndex);
    void refresh();
    void openImprovement(int itemIndex);

    const int lineUpSlot_;
    std::array<MasteryProgress, 3> masteries_;
    bool isLoaded_ = false;
    int shownMasteryIndex_ = BookFeeding;
};

void checkThenOpenMasteries(int lineUpSlot, std::function<void()> onClosed = {});
void checkThenOpenTempering(int lineUpSlot, int equipmentSlot = 1);
