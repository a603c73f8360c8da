#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// Screens that the demonstration menu leads to.

// Every kind of icon, mark and bar.
class IconRoom : public Scene, public Screen {
public:
    IconRoom();
};

// Heads in a row, each with a page of things; those that are touched are added up in the bar below.
class SaleRoom : public BaseScene {
public:
    SaleRoom();

private:
    void fillPages();
    void choose(Node& icon, const Thing& thing);

    RowList<Thing> heads_;
    List<Thing> chosen_;
};

// All that runs across a screen.
class NewsRoom : public BaseScene {
public:
    NewsRoom();
};
