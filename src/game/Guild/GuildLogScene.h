#pragma once
#include "engine/List.h"
#include "game/Guild/BaseGuildScene.h"
#include "ui/RowList.h"

// Lists the events in the guild, the newest first.
class GuildLogScene : public BaseGuildScene {
public:
    explicit GuildLogScene(const Json& entries);

private:
    struct Entry {
        Json record;
        std::string text;
        // A tap on the portrait does not open the player's line-up.
        bool hasNoLineUpLink = false;
    };
    List<Entry> entries_;
    RowList<Entry> rows_;
};
