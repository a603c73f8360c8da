#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "engine/Scope.h"

// Spirits that have just come rise over the screen with their names, the best first and no more than ten. They take no
// touches and are soon gone, so one can go on at once.
class NewSpiritsView : public Widget {
public:
    explicit NewSpiritsView(List<OwnedItem> newSpirits);

private:
    void onEnter() override;
};

void showNewSpirits(Node& parent, List<OwnedItem> newSpirits);  // instead of those that may still be there
