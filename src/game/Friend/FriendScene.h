#pragma once
#include "game/Core/BaseScene.h"
#include "game/Friend/FriendManageBox.h"
#include "game/Player/FriendActions.h"
#include "ui/RowList.h"

class Navigator;

// Friends, those whom one might get to know, gifts of energy, requests, and the black list: a page each.
class FriendScene : public BaseScene {
public:
    explicit FriendScene(const Value& spot = {});  // a page, or a list: that, and by what players are searched for

    Value spot() const override { return Value::array({int(which_), searchedBy_.current()}); }

protected:
    void onEnter() override;

private:
    void showGroup(FriendModel::Group which);
    void refresh(FriendModel::Group which);
    void watch();

    void bind(Ui& row, const Friend& one);
    void touchHead(const Friend& one);
    void choose(FriendManageBox::Choice what, const Friend& one);
    void talk(const Friend& one);
    void liftBlock(const Friend& one);
    void search(bool anew);

    FriendModel::Group which_ = FriendModel::Friends;
    RowList<Friend> rows_;
    Tabs searchedBy_;
    PlayerSearch search_;
    bool searches_ = false;  // else those who are found are the server's choice
};

void addFriendScreens(Navigator& navigator);
