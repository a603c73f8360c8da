#pragma once
#include "game/Dungeon/Dungeons.h"

// One more try in a dungeon, for gold, to whoever has none left. `over`: there may be another one now.
struct DungeonTry {
    CHALLENGE_TYPE page;
    int activity = 0;  // on the page of activities
    std::string name;  // of what can be tried
    std::function<void()> over;
};
void sellTry(Scope& asking, const DungeonTry& one);
