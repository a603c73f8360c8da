#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// Screens that the demonstration menu leads to.

// Every kind of icon, mark and bar.
class DemoIconsScene : public Scene, public Screen {
public:
    DemoIconsScene();
};

// Heads in a row, each with a page of things; those that are touched are added up in the bar below.
class DemoSaleScene : public BaseScene {
public:
    DemoSaleScene();

private:
    void fillPages();
    void toggleSelected(Node& icon, const Item& item);

    RowList<Item> heroRows_;
    List<Item> selectedItems_;
};

// All that runs across a screen.
class DemoNewsScene : public BaseScene {
public:
    DemoNewsScene();
};
