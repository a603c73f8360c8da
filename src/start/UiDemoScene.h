#pragma once
#include "data/BagItem.h"
#include "engine/SceneManager.h"
#include "ui/QuestionPopup.h"
#include "ui/RowList.h"
#include "ui/UiController.h"

// A menu for developers, with an example of each popup, list, icon and bar of the toolkit.
class UiDemoScene : public Scene, public UiController {
public:
    UiDemoScene();

private:
    void connectMessageButtons();
    void connectQuestionButtons();
    void showFullBagsPopup();
    void sendSlowRequestThenClosePopup();
    void connectRequestButtons();
    void connectInputBlockButtons();
    void loadAndShowSamplePlayer();
    void connectTextButtons();
    void connectItemButtons();
    void connectScreenButtons();
    void connectBattleButtons();

    WeakRef<QuestionPopup> popupOpenUntilReply_;
};

// Lists the items of the game, with one tab for each of three kinds.
class DemoItemsScene : public Scene, public UiController {
public:
    DemoItemsScene();

private:
    int tabIndex_ = 0;
    RowList<Item> itemRows_;
};
