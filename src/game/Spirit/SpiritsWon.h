#pragma once

#include "data/Owned.h"
#include "engine/List.h"
#include "engine/Scope.h"

// Spirits that have just come rise over the screen with their names, the best first and no more than ten. They take no
// touches and are soon gone, so one can go on at once.
class SpiritsWon : public Widget {
public:
    explicit SpiritsWon(List<Owned> won);

private:
    void onEnter() override;
};

void showWon(Node& place, List<Owned> won);  // instead of those that may still be there
