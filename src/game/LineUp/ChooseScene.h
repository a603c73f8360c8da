#pragma once
#include <functional>
#include <string>

#include "data/ItemKind.h"
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// One of the player's heroes or things is chosen from a list. A tap on its picture tells all about it.
class ChooseScene : public BaseScene {
public:
    struct Options {
        ItemKind kind;                           // these belongings and the line-up are renewed first
        std::string title, buttonTitle;          // of the screen, and of the button in each row
        std::function<List<OwnedItem>()> items;  // asked again whenever the list is shown anew
        std::function<void(ChooseScene& scene, const OwnedItem& chosen)> onChoose;
        std::string guideKey = {};                         // under which the guided start finds the first row's button
        std::function<void()> onClosedWithoutChoice = {};  // without a choice
    };
    explicit ChooseScene(Options options);
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<ChooseScene>(options_); }

    void refresh();
    void close() { scenes().pop(*this); }  // something was chosen

private:
    void onEnter() override;
    void refetch() override;
    List<Request> outdatedRequests() const;  // of what is not known yet
    void goBack() override;

    Options options_;
    RowList<OwnedItem> list_;
};
