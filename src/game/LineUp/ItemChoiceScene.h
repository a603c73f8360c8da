#pragma once
#include <functional>
#include <string>

#include "data/ItemKind.h"
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// A list in which the player chooses one of the owned heroes or items. A tap on an icon shows its details.
class ItemChoiceScene : public BaseScene {
public:
    struct Options {
        // Items of this kind and the line-up are fetched before the list is shown.
        ItemKind kind;
        std::string title, rowButtonTitle;
        // This is called whenever the list is refreshed.
        std::function<List<OwnedItem>()> items;
        std::function<void(ItemChoiceScene& scene, const OwnedItem& chosen)> onChoose;
        // The new-player guide finds the button of the first row by this name.
        std::string firstRowGuideKey = {};
        std::function<void()> onClosedWithoutChoice = {};
    };
    explicit ItemChoiceScene(Options options);
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<ItemChoiceScene>(options_); }

    void refresh();
    // Leaves the scene without calling `onClosedWithoutChoice`.
    void closeWithoutCallback() { scenes().pop(*this); }

private:
    void onEnterActiveScene() override;
    void refetch() override;
    List<Request> outdatedRequests() const;
    void goBack() override;

    Options options_;
    RowList<OwnedItem> list_;
};
