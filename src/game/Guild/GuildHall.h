#pragma once
#include "engine/List.h"
#include "game/Guild/GuildScene.h"
#include "ui/RowList.h"

// The main hall: members give to the guild, once a day, and its leaders raise it.
class GuildHall : public GuildScene {
public:
    explicit GuildHall(const Value& reply);

private:
    struct Gift {
        std::string name;
        long long funds;
    };
    void load(const Value& reply);
    void refresh();
    void donate(std::size_t tier);

    bool given_ = false;
    int gifts_ = 0, most_ = 0;  // of all members today
    List<Gift> log_;
    RowList<Gift> rows_;
};
