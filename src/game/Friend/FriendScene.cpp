/*
 * Shows five lists of players in one list view: friends, search results, energy gifts, friend
 * requests and blocked players. `listKind_` says which is shown, and `fillRow` picks the parts of
 * the common row layout accordingly. Actions go to the server through free functions, and a notice
 * from the friend model brings the changes back to `refresh`. Meanwhile a poll that renews itself
 * keeps the online and unread states up to date.
 */
#include "game/Friend/FriendScene.h"

#include "data/ItemStack.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "game/Chat/ChatPopup.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Friend/FriendDuel.h"
#include "game/Friend/FriendMenuPopup.h"
#include "game/Friend/FriendRequestGreetingPopup.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "net/requests/Social.h"
#include "ui/Badges.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using Model = FriendModel;

// Also sets the pace of the blinking bubble in `fillRow`.
constexpr double pollIntervalSeconds = 5;

std::string statusOf(const ListedPlayer& friendRecord) {
    if (friendRecord.isOnline) return tr("@OnTime");
    return friendRecord.offlineDays > 0
               ? tr("@OffTime") + std::to_string(friendRecord.offlineDays) + tr("@OfflineForDays")
               : tr("@OffTime");
}

}  // namespace

FriendScene::FriendScene(const Json& argument)
    : BaseScene({.secondBarLayout = "friend/friend_up_tab", .contentLayout = "friend/friend_list_bg"}) {
    // The argument is a list: first the kind of list to open, then the search button to preselect.
    // A kind outside the range is clamped, so 9 opens the blocked players.
    const int page = argument[0].toInt();
    const auto firstList = Model::ListKind(std::clamp(page, int(Model::Friends), int(Model::BlockedPlayers)));
    // Tabs count from 0 and list kinds from 1, hence the + 1 and - 1.
    setUpTabs(
        {"tab1", "tab2", "tab3", "tab4", "tab5"}, [this](int tab) { showList(Model::ListKind(tab + 1)); },
        firstList - 1);
    onTap("receive_all", [this] { claimAllEnergy(*this); });
    onTap("agree_all", [this] { acceptAllFriendRequests(*this); });
    onTap("reject_all", [this] { declineAllFriendRequests(*this); });
    onTap("search_btn", [this] { startSearch(); });
    // The button has two uses: it continues a search that has been made, or replaces the
    // recommendations with others.
    onTap("more_btn", [this] {
        showsResultsInsteadOfRecommendations_ ? fetchNextSearchPage() : replaceResultsWithRecommendations(*this);
    });
    ui.get<TextField>("ed_box").onSubmit([this] { startSearch(); });
    searchByTabs_.setButtons({&ui.get<Button>("search_1"), &ui.get<Button>("search_2")}, [this](int searchByIndex) {
        // Switching between search by id and by name starts a fresh query. The old text and page
        // cursor would not fit the new kind.
        search_ = {.searchBy = PlayerSearchQuery::SearchBy(searchByIndex)};
        showsResultsInsteadOfRecommendations_ = false;
        auto& field = ui.get<TextField>("ed_box");
        field.setText("");
        field.setPlaceholder(tr(searchByIndex == 0 ? "@FriendIdSearch" : "@FriendNickSearch"));
        return true;
    });
    // Index 0 needs no tap.
    if (const int searchByIndex = argument[1].toInt()) searchByTabs_.triggerTap(searchByIndex);
    // The notice must carry a plain `int`. With a `ListKind` inside, `std::any_cast<int>` would
    // throw.
    onNotice(FriendModel::changedNotice,
             [this](const std::any& listKind) { refresh(Model::ListKind(std::any_cast<int>(listKind))); });
    showList(firstList);
    // Call this once only: each call starts a chain that renews itself, and a second one would
    // double the requests.
    pollFriendStates();
}

void FriendScene::onEnterActiveScene() {
    // Each list has its own badge, so all of them are refreshed, although only the shown one fills
    // its rows again.
    for (int listKind = Model::Friends; listKind <= Model::BlockedPlayers; ++listKind)
        refresh(Model::ListKind(listKind));
}

// Attaches the list view anew for each kind. The records come from a function that reads the
// model, so a later `refresh` picks up changes without another attachment.
void FriendScene::showList(Model::ListKind kind) {
    listKind_ = kind;
    ui.forEach("node_", Model::Friends, Model::BlockedPlayers,
               [=](Node& part, int page) { part.setVisible(page == kind); });
    ui.setVisible("search_node", kind == Model::SearchResults);
    // Adapts functions that take a scene and an account to the row callbacks, which receive the
    // whole record. `claimEnergy` needs the record itself and is therefore called directly.
    const auto callFor = [this](auto action) {
        return [=, this](const ListedPlayer& friendRecord) { action(*this, friendRecord.account); };
    };
    rows_.attachTo(
        ui["list_view"],
        {.records = [=] { return friendModel().list(kind); },
         .layout = "friend/friend_cell",
         .fillRow = [this](Ui& row, const ListedPlayer& friendRecord) { fillRow(row, friendRecord); },
         .onPartTap = {{"headIcon", [this](const ListedPlayer& friendRecord) { openUnreadChatOrMenu(friendRecord); }},
                       {"send_naili", callFor(giveEnergy)},
                       {"apply_btn", callFor(openFriendRequest)},
                       {"get_naili", [this](const ListedPlayer& gift) { claimEnergy(*this, gift); }},
                       {"agree_btn", callFor(acceptFriendRequest)},
                       {"reject_btn", callFor(declineFriendRequest)},
                       {"cancelPullBack_btn",
                        [this](const ListedPlayer& friendRecord) { confirmUnblock(friendRecord); }}},
         .emptyText = tr(fmt::format("@NoFriends{}", int(kind)))});
    refresh(kind);
    if (kind == Model::SearchResults) focusOnDesktop(*this, ui.get<TextField>("ed_box"));
}

void FriendScene::refresh(Model::ListKind kind) {
    const Model& model = friendModel();
    // The badge belongs to the list that changed, even when another one is shown. The counters
    // below are the same for all lists, and the rows are filled again only for the shown list.
    setBadge(ui[fmt::format("tab{}", int(kind))], model.badgeCount(kind), BadgeStyle::Number);
    ui.setText("curNum", fmt::format("{}/{}", model.list(Model::Friends).size(), model.maxFriends()));
    ui.setText("rest_claim_time", std::to_string(model.remainingClaimsToday()));
    ui.setEnabled("receive_all", model.remainingClaimsToday() > 0);
    if (kind == listKind_) rows_.refresh();
}

void FriendScene::fillRow(Ui& row, const ListedPlayer& listedPlayer) {
    row.setIcon("headIcon", listedPlayer.characterItem());
    row.setText("heroName", listedPlayer.name);
    row.setText("level", levelText(listedPlayer.level));
    row.setText("zhanli_num", abbreviateAboveFiveDigits(listedPlayer.power));
    row.setText("charm_num", abbreviateAboveFiveDigits(listedPlayer.charm));

    // The lists share one row layout, so each optional part is switched on or off explicitly for
    // the current list.
    const bool isFriendList = listKind_ == Model::Friends, isSearchList = listKind_ == Model::SearchResults,
               isGiftList = listKind_ == Model::EnergyGifts;
    // Friends show their online status and gifts show their age: a gift of 2 days gets "@XDay"
    // with 2, and one of age 0 gets "@JinDay". The other lists leave the text empty.
    row.setText("name_status",
                isFriendList                                         ? statusOf(listedPlayer)
                : isGiftList && listedPlayer.receivedGiftAgeDays > 0 ? tr("@XDay", listedPlayer.receivedGiftAgeDays)
                : isGiftList                                         ? tr("@JinDay")
                                                                     : "",
                paletteColor(isGiftList || listedPlayer.isOnline ? "good" : "grey"));
    row.setText("desc_ttf", listKind_ == Model::FriendRequests ? listedPlayer.greeting : "");
    row.setVisible("send_naili", isFriendList && !listedPlayer.wasSentEnergyToday);
    row.setVisible("send_ttf", isFriendList && listedPlayer.wasSentEnergyToday);
    // In the search results exactly one of three parts is visible. A player who was already asked
    // gets "apply_ttf", otherwise a friend gets "add_ttf", and anybody else gets the button.
    row.setVisible("apply_btn",
                   isSearchList && !listedPlayer.wasAskedForFriendship && !listedPlayer.isFriendInSearchResults);
    row.setVisible("apply_ttf", isSearchList && listedPlayer.wasAskedForFriendship);
    row.setVisible("add_ttf",
                   isSearchList && !listedPlayer.wasAskedForFriendship && listedPlayer.isFriendInSearchResults);
    row.setVisible("get_naili", isGiftList);
    row.setVisible("agree_btn", listKind_ == Model::FriendRequests);
    row.setVisible("reject_btn", listKind_ == Model::FriendRequests);
    row.setVisible("cancelPullBack_btn", listKind_ == Model::BlockedPlayers);

    Node& bubble = row["bubble_node"];
    // A row can be filled again while its bubble still blinks. Without this stop, a second
    // animation would run beside the first.
    stopOwnActions(bubble);
    bubble.setVisible(isFriendList && listedPlayer.hasUnreadMessage);
    // Fading out and in takes 5 / 4 = 1.25 seconds each, so the bubble blinks twice per poll
    // interval.
    if (bubble.isVisible())
        runAction(bubble,
                  repeatForever(sequence(fadeTo(pollIntervalSeconds / 4, 0), fadeTo(pollIntervalSeconds / 4, 255))));
}

// A friend with an unread message gets the chat instead of the menu.
void FriendScene::openUnreadChatOrMenu(const ListedPlayer& friendRecord) {
    // The icon appears in all lists, but the menu and the chat are for friends only.
    if (listKind_ != Model::Friends) return;
    if (friendRecord.hasUnreadMessage) return openChat(friendRecord);
    // The record is captured by value, because polling can reload the list while the menu is open.
    open<FriendMenuPopup>({.friendRecord = friendRecord, .onChosen = [=, this](FriendMenuPopup::Command command) {
                               runCommand(command, friendRecord);
                           }});
}

void FriendScene::runCommand(FriendMenuPopup::Command command, const ListedPlayer& friendRecord) {
    const TextRun name(friendRecord.name, paletteColor("gold"));
    // Ending a friendship and blocking ask for confirmation first. The other commands run at once.
    switch (command) {
        case FriendMenuPopup::Chat:
            return openChat(friendRecord);
        case FriendMenuPopup::ShowLineUp:
            return openOtherLineUp(*this, friendRecord.account);
        case FriendMenuPopup::Duel:
            return startFriendDuel(*this, friendRecord);
        case FriendMenuPopup::EndFriendship:
            open<QuestionPopup>({.text = {tr("@DeleteFriends"), name, tr("@Ma")},
                                 .onConfirmed = [=, this] { removeFriend(*this, friendRecord.account); }});
            return;
        case FriendMenuPopup::Block:
            open<QuestionPopup>({.text = {tr("@TheHitList"), "\n", tr("@QDBlacklist"), name, tr("@Ma")},
                                 .onConfirmed = [=, this] { blockPlayer(*this, friendRecord.account); }});
            return;
    }
}

void FriendScene::openChat(const ListedPlayer& friendRecord) {
    // Clears the mark in the model right away instead of waiting for the next poll.
    friendModel().changeFriend(friendRecord.account, [](ListedPlayer& known) { known.hasUnreadMessage = false; });
    open<ChatPopup>(ChatChannelKey{ChatKind::Friend, friendRecord.account});
}

void FriendScene::confirmUnblock(const ListedPlayer& blockedPlayer) {
    open<QuestionPopup>(
        {.text = {tr("@NotBlacklist"), "\n", tr("@OKBlacklist"), {blockedPlayer.name, paletteColor("gold")}, tr("@Ma")},
         .onConfirmed = [=, this] { unblockPlayer(*this, blockedPlayer.account); }});
}

void FriendScene::startSearch() {
    // Keeps the kind of search but builds the query anew, which drops the page cursor, so the
    // search begins at the first page.
    search_ = {.searchBy = search_.searchBy, .text = ui.get<TextField>("ed_box").text()};
    fetchNextSearchPage();
}

// Fetches the next page of the search that is shown. The text in the field may have changed since.
void FriendScene::fetchNextSearchPage() {
    // A text that fails the check sends nothing and leaves the shown list and the use of
    // "more_btn" as they are.
    if (!search_.checkText()) return;
    // From now on "more_btn" continues this search. The callback below stores the cursor of the
    // next page in `search_`, so the next call goes on from there.
    showsResultsInsteadOfRecommendations_ = true;
    ::replacePlayerSearchResults(*this, search_, [this](const Json& next) { search_.pageCursor = next; });
}

// Fetches who is online and who has written. If the list is outdated, the whole list is fetched instead.
void FriendScene::pollFriendStates() {
    // Runs after success and failure alike, so one failed request does not end the polling. The
    // wait begins only when a request has finished, so a slow one is not overtaken by the next.
    const auto pollAgain = [this](const auto&) {
        runAfter(pollIntervalSeconds, [this] { pollFriendStates(); }, {.usesRealTime = true});
    };
    // Read once and captured by value. The request and the way its reply is loaded must match,
    // even if the model becomes outdated in between.
    const bool isListOutdated = friendModel().isOutdated();
    const auto updateModels = [=](const Json& reply) {
        isListOutdated ? friendModel().load(reply, false) : friendModel().loadOnlineAndUnreadStates(reply);
    };
    send(isListOutdated ? request::friendList : request::friendChats, {},
         {.updateModels = updateModels, .then = pollAgain, .onFailure = pollAgain, .isBackground = true});
}

void registerFriendScreens(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        const auto updateModels = [](const Json& reply) { friendModel().load(reply); };
        return List<Request>{{request::friendList, {}, {.updateModels = updateModels}}};
    };
    const auto build = [](const Json& argument, const List<Json>&) { return std::make_unique<FriendScene>(argument); };
    navigator.add(ScreenId::FriendsScreen, {.requests = fetch, .build = build});
    // Needs no request of its own: `startFriendDuel` has already received the reply and passes it
    // as the argument.
    navigator.add(ScreenId::FriendBattleScreen,
                  {.build = [](const Json& duel, const List<Json>&) { return makeFriendDuelScene(duel); }});
}
