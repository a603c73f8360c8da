#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"

class Navigator;

// The arena: all players have a position on a ladder, and a player who defeats a better one takes over that position.
// Positions earn silver and prestige each day, and prestige buys items in the arena's shop.
class ArenaScene : public BaseScene {
public:
    // The first argument is the number of a page, or the result of the fight that has just ended: {newRank, upperRank,
    // gold}. `firstPageReplies` belong to the requests of the first page.
    ArenaScene(const Json& pageOrFightResult, const List<Json>& firstPageReplies);

protected:
    void onEnterActiveScene() override;
    void goBack() override;
};

void registerArena(Navigator& navigator);
