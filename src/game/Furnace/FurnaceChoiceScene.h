#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Furnace/FurnaceCandidates.h"
#include "ui/RowList.h"

// Lets the player choose items of one kind for the furnace: any number for melting, but only one for a rebirth.
class FurnaceChoiceScene : public BaseScene {
public:
    struct Options {
        const FurnaceCandidates& candidates;
        FurnaceMode mode;
        int kindIndex;
        List<InstanceId> chosenIds;
        std::function<void(int kindIndex, List<InstanceId> chosenIds)> onClosed;
    };
    explicit FurnaceChoiceScene(Options options);
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

private:
    void resetToKind(int kindIndex);
    void toggleItem(const FurnaceItem& item);
    void refresh();
    void closeWithChoice(List<InstanceId> chosenIds);
    void goBack() override { closeWithChoice(previousChosenIds_); }

    const Options options_;
    int kindIndex_;
    // The back button restores `previousChosenIds_`.
    List<InstanceId> previousChosenIds_, chosenIds_;
    RowList<FurnaceItem> list_;
};
