#pragma once
#include <functional>

#include "game/Core/BaseScene.h"
#include "game/Roaming/Journeys.h"
#include "ui/RowList.h"

// Who is to travel: those whom the province suits stand first, those who are away last.
class RoamerChoice : public BaseScene {
public:
    RoamerChoice(int province, std::function<void(const Owned& hero)> chosen);
    std::unique_ptr<BaseScene> again() const override { return std::make_unique<RoamerChoice>(province_, chosen_); }

private:
    const int province_;
    const std::function<void(const Owned& hero)> chosen_;
    RowList<Owned> heroes_;
};
