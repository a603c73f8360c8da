#pragma once
#include "game/Dungeon/Dungeons.h"

// One more try in a dungeon, for gold, to whoever has none left. `over`: there may be another one now.
struct DungeonTryOffer {
    DungeonKind page;
    int activityId = 0;       // on the page of activities
    std::string dungeonName;  // of what can be tried
    std::function<void()> onDone;
};
void offerDungeonTry(Scope& owner, const DungeonTryOffer& offer);
