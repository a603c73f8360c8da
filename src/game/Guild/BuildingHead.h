#pragma once
#include <functional>

#include "data/GuildTypes.h"
#include "ui/Ui.h"

class Value;
class Widget;

// What stands above all that a building of the guild offers, as guild/building.xml lays it out: its level, and for
// leaders the way to the next one. `raised` comes as it does from `raiseBuilding`.
void showBuilding(Widget& screen, Ui& ui, GUILD_BUILD_TYPE building, std::function<void(const Value& reply)> raised);
