#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"

class Navigator;

// The arena: everybody has a place on its ladder, and whoever beats somebody above him takes that one's. The places
// bring silver and prestige each day, and its shop gives things for prestige.
class ArenaScene : public BaseScene {
public:
    // From what its first page has asked for. It begins with a page, by number, or with what a fight that has just
    // ended has changed: {newRank, upperRank, gold}.
    ArenaScene(const Json& start, const List<Json>& replies);

protected:
    void onEnter() override;
    void goBack() override;
};

void registerArena(Navigator& navigator);
