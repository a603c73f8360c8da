#pragma once
#include <functional>

#include "game/Core/BaseScene.h"
#include "game/Roaming/Journeys.h"
#include "ui/RowList.h"

// Who is to travel: those whom the province suits stand first, those who are away last.
class RoamerChoice : public BaseScene {
public:
    RoamerChoice(int province, std::function<void(const Owned& hero)> chosen);

private:
    RowList<Owned> heroes_;
};
