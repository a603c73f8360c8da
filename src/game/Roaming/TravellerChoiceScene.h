#pragma once
#include <functional>

#include "game/Core/BaseScene.h"
#include "game/Roaming/Journeys.h"
#include "ui/RowList.h"

// Who is to travel: those whom the province suits stand first, those who are away last.
class TravellerChoiceScene : public BaseScene {
public:
    TravellerChoiceScene(int province, std::function<void(const OwnedItem& hero)> onChosen);
    std::unique_ptr<BaseScene> makeResizedCopy() const override {
        return std::make_unique<TravellerChoiceScene>(province_, onChosen_);
    }

private:
    const int province_;
    const std::function<void(const OwnedItem& hero)> onChosen_;
    RowList<OwnedItem> heroes_;
};
