#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Furnace/Furnace.h"
#include "ui/RowList.h"

// Over the furnace: what goes into it, of one kind. Many things are melted at once, but only one is born again.
class FurnaceChoiceScene : public BaseScene {
public:
    struct Options {
        const Furnace& furnace;
        FurnaceMode mode;
        int kindIndex;
        List<InstanceId> chosen;
        std::function<void(int kind, List<InstanceId> chosen)> onChosen;
    };
    explicit FurnaceChoiceScene(Options options);
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

private:
    void showKind(int kindIndex);
    void toggleItem(const FurnaceItem& item);
    void refresh();
    void close(List<InstanceId> chosen);
    void goBack() override { close(previousChoice_); }

    const Options options_;
    int kindIndex_;
    List<InstanceId> previousChoice_, chosen_;  // as it was, and as it is to be
    RowList<FurnaceItem> list_;
};
