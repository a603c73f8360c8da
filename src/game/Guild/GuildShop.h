#pragma once
#include "game/Guild/GuildScene.h"

// The guild's shop, where members spend their contribution: treasures that are replaced every few hours, and goods that
// the shop's level opens.
class GuildShop : public GuildScene {
public:
    GuildShop(int page, const Value& reply);

private:
    void renewWares();
    void waitForOthers(const Value& seconds);

    PageRoom* room_ = nullptr;
};
