#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Favour/Favours.h"
#include "ui/RowList.h"

// Lists the famous heroes by group with their favour levels. A tap chooses a hero and closes the scene.
class FavourHeroPickerScene : public BaseScene {
public:
    FavourHeroPickerScene(Favour::Group group, std::function<void(int heroId)> onChosen);
    std::unique_ptr<BaseScene> makeResizedCopy() const override {
        return std::make_unique<FavourHeroPickerScene>(group_, onChosen_);
    }

private:
    using HeroRow = List<Favour>;
    List<HeroRow> heroRows() const;
    void chooseHeroAndClose(int heroId);

    Favour::Group group_;
    const std::function<void(int heroId)> onChosen_;
    RowList<HeroRow> list_;
};
