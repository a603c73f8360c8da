#pragma once
#include <functional>

#include "game/Core/BaseScene.h"
#include "game/Roaming/Journeys.h"
#include "ui/RowList.h"

// The player chooses a hero for a journey. Heroes with an affinity for the province come first, heroes who are away
// last.
class TravellerChoiceScene : public BaseScene {
public:
    TravellerChoiceScene(int provinceId, std::function<void(const OwnedItem& hero)> onChosen);
    std::unique_ptr<BaseScene> makeResizedCopy() const override {
        return std::make_unique<TravellerChoiceScene>(provinceId_, onChosen_);
    }

private:
    const int provinceId_;
    const std::function<void(const OwnedItem& hero)> onChosen_;
    RowList<OwnedItem> heroes_;
};
