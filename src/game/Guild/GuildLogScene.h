#pragma once
#include "engine/List.h"
#include "game/Guild/GuildScene.h"
#include "ui/RowList.h"

// What has happened in the guild, the newest first.
class GuildLogScene : public GuildScene {
public:
    explicit GuildLogScene(const Json& entries);

private:
    struct Entry {
        Json record;
        std::string text;
        bool hasNoAction = false;  // touching it does nothing
    };
    List<Entry> entries_;
    RowList<Entry> rows_;
};
