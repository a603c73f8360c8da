#pragma once
#include "game/Core/BaseScene.h"
#include "game/Friend/FriendMenuPopup.h"
#include "game/Player/FriendActions.h"
#include "ui/RowList.h"

class Navigator;

// Shows five lists: friends, player search, energy gifts, friend requests and blocked players.
class FriendScene : public BaseScene {
public:
    // `argument` is the number of a list, or an array of that and the index of the search tab, as in
    // `locationInScreen()`.
    explicit FriendScene(const Json& argument = {});

    Json locationInScreen() const override { return Json::array({int(listKind_), searchByTabs_.currentIndex()}); }

protected:
    void onEnterActiveScene() override;

private:
    void showList(FriendModel::ListKind kind);
    void refresh(FriendModel::ListKind kind);
    void pollFriendStates();

    void fillRow(Ui& row, const ListedPlayer& listedPlayer);
    void openUnreadChatOrMenu(const ListedPlayer& friendRecord);
    void runCommand(FriendMenuPopup::Command command, const ListedPlayer& friendRecord);
    void openChat(const ListedPlayer& friendRecord);
    void confirmUnblock(const ListedPlayer& blockedPlayer);
    void startSearch();
    void fetchNextSearchPage();

    FriendModel::ListKind listKind_ = FriendModel::Friends;
    RowList<ListedPlayer> rows_;
    Tabs searchByTabs_;
    PlayerSearchQuery search_;
    // False while the search page shows players that the server recommends.
    bool showsResultsInsteadOfRecommendations_ = false;
};

void registerFriendScreens(Navigator& navigator);
