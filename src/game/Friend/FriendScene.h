#pragma once
#include "game/Core/BaseScene.h"
#include "game/Friend/FriendMenuPopup.h"
#include "game/Player/FriendActions.h"
#include "ui/RowList.h"

class Navigator;

// Friends, those whom one might get to know, gifts of energy, requests, and the black list: a page each.
class FriendScene : public BaseScene {
public:
    explicit FriendScene(const Json& spot = {});  // a page, or a list: that, and by what players are searched for

    Json location() const override { return Json::array({int(listKind_), searchByTabs_.currentIndex()}); }

protected:
    void onEnter() override;

private:
    void showList(FriendModel::ListKind kind);
    void refresh(FriendModel::ListKind kind);
    void pollOnlineStates();

    void fillRow(Ui& row, const Friend& friendRecord);
    void openPlayerMenu(const Friend& friendRecord);
    void runCommand(FriendMenuPopup::Command command, const Friend& friendRecord);
    void openChat(const Friend& friendRecord);
    void confirmUnblock(const Friend& friendRecord);
    void search(bool fromStart);

    FriendModel::ListKind listKind_ = FriendModel::Friends;
    RowList<Friend> rows_;
    Tabs searchByTabs_;
    PlayerSearch search_;
    bool showsSearchResults_ = false;  // else those who are found are the server's choice
};

void registerFriendScreens(Navigator& navigator);
