#pragma once
#include <functional>
#include <string>

#include "data/Kinds.h"
#include "data/Owned.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// One of the player's heroes or things is chosen from a list. A tap on its picture tells all about it.
class ChooseScene : public BaseScene {
public:
    struct Options {
        ITEM_TYPE kind;                     // these belongings and the line-up are renewed first
        std::string title, button;          // of the screen, and of the button in each row
        std::function<List<Owned>()> rows;  // asked again whenever the list is shown anew
        std::function<void(ChooseScene& scene, const Owned& chosen)> choose;
        std::string guide = {};             // under which the guided start finds the first row's button
        std::function<void()> closed = {};  // without a choice
    };
    explicit ChooseScene(Options options);
    std::unique_ptr<BaseScene> again() const override { return std::make_unique<ChooseScene>(options_); }

    void refresh();
    void close() { stage().pop(*this); }  // something was chosen

private:
    void onEnter() override;
    void renew() override;
    List<Question> questions() const;  // of what is not known yet
    void back() override;

    Options options_;
    RowList<Owned> list_;
};
