#pragma once
#include "engine/List.h"
#include "game/Guild/GuildScene.h"
#include "ui/RowList.h"

// What has happened in the guild, the newest first.
class GuildLog : public GuildScene {
public:
    explicit GuildLog(const Value& entries);

private:
    struct Entry {
        Value told;
        std::string text;
        bool still = false;  // touching it does nothing
    };
    List<Entry> entries_;
    RowList<Entry> rows_;
};
