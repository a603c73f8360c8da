#pragma once
#include <functional>

#include "data/GuildTypes.h"
#include "ui/Ui.h"

class Json;
class Widget;

// What stands above all that a building of the guild offers, as guild/building.xml lays it out: its level, and for
// leaders the way to the next one. `raised` comes as it does from `confirmUpgrade`.
void showBuildingHeader(Widget& screen, Ui& ui, GuildBuilding building,
                        std::function<void(const Json& reply)> onUpgraded);
