#pragma once
#include "data/BagItem.h"
#include "engine/SceneManager.h"
#include "ui/QuestionPopup.h"
#include "ui/RowList.h"
#include "ui/Screen.h"

// A menu with one button for every box, list, icon and bar of the toolkit. Each opens a real example.
class DemoScene : public Scene, public Screen {
public:
    DemoScene();

private:
    void addMessageButtons();
    void addQuestionButtons();
    void showFullBags();
    void sendSlowRequest();
    void addRequestButtons();
    void addInputBlockButtons();
    void showSamplePlayer();
    void addTextButtons();
    void addItemButtons();
    void addScreenButtons();
    void addBattleButtons();

    WeakRef<QuestionPopup> waitingPopup_;  // that waits for the server
};

// The items of the game, by kind.
class DemoItemsScene : public Scene, public Screen {
public:
    DemoItemsScene();

private:
    int pageIndex_ = 0;
    RowList<Item> itemRows_;
};
