#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "engine/Scope.h"

// Shows up to ten new spirits with their names, the best first. The toast takes no touches and disappears by itself, so
// the player can continue at once.
class NewSpiritsToast : public Widget {
public:
    explicit NewSpiritsToast(List<OwnedItem> newSpirits);

private:
    void onEnterActiveScene() override;
};

// Replaces the spirits that are still shown there.
void replaceShownNewSpirits(Node& parent, List<OwnedItem> newSpirits);
