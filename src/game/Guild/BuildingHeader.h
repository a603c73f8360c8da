#pragma once
#include <functional>

#include "data/GuildTypes.h"
#include "ui/Ui.h"

class Json;
class Widget;

// Fills the header that all buildings of the guild share, laid out in guild/building.xml: the level of the building
// and, for leaders, the button for upgrading it. `onUpgraded` is passed on to `confirmBuildingUpgrade`.
void setUpBuildingHeader(Widget& screen, Ui& ui, GuildBuilding building,
                         std::function<void(const Json& reply)> onUpgraded);
