#pragma once
#include "data/Item.h"
#include "engine/Stage.h"
#include "ui/Ask.h"
#include "ui/RowList.h"
#include "ui/Screen.h"

// A menu with one button for every box, list, icon and bar of the toolkit. Each opens a real example.
class Demo : public Scene, public Screen {
public:
    Demo();

private:
    void messages();
    void questions();
    void fullBags();
    void askServer();
    void network();
    void masks();
    void hero();
    void texts();
    void items();
    void frame();
    void battles();

    Ref<Ask> box_;  // that waits for the server
};

// The items of the game, by kind.
class DemoList : public Scene, public Screen {
public:
    DemoList();

private:
    int page_ = 0;
    RowList<Thing> list_;
};
