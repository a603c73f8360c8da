#pragma once
#include "game/Dungeon/Dungeons.h"

// Offers the player one more try in a dungeon for gold. A player who has tries left is only told so.
// `onTriesMayHaveChanged` is also called when the reply was lost, so it should fetch the number of tries again.
struct DungeonTryPurchaseOptions {
    DungeonKind dungeonKind;
    // Only activity dungeons need it: each of them has tries of its own.
    int activityDungeonId = 0;
    std::string dungeonName;
    std::function<void()> onTriesMayHaveChanged;
};
void confirmBuyingDungeonTry(Scope& owner, const DungeonTryPurchaseOptions& options);
