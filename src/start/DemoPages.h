#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// Screens that `UiDemoScene` opens.

// Shows every kind of icon and mark.
class DemoIconsScene : public Scene, public UiController {
public:
    DemoIconsScene();
};

// Shows a row of heroes, each with a page of equipment. A bar at the bottom adds up the selected items.
class DemoSaleScene : public BaseScene {
public:
    DemoSaleScene();

private:
    void fillEquipmentPages();
    void toggleSelected(Node& icon, const Item& item);

    RowList<Item> heroRows_;
    List<Item> selectedItems_;
};

// Shows all messages that run across the screen.
class DemoBroadcastsScene : public BaseScene {
public:
    DemoBroadcastsScene();
};
