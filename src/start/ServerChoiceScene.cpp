/*
 * Shows the account and the chosen server, and leads from there into the game. The server list
 * comes with the account check, or from a request of its own when the player wants to choose
 * again. Each new list goes through loadServersAndChooseLast(), which restores the last choice and
 * updates the display. A login reply with a role enters the game; one without a role leads through
 * the opening story to the role creation.
 */
#include "start/ServerChoiceScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Settings.h"
#include "game/Core/Heartbeat.h"
#include "game/Core/Platform.h"
#include "game/Story/Opening.h"
#include "net/Wire.h"
#include "net/requests/Account.h"
#include "start/GameEntry.h"
#include "start/LaunchNewsPopup.h"
#include "start/RoleCreationScene.h"
#include "start/ServerPopup.h"
#include "start/Updates.h"
#include "ui/Toast.h"

ServerChoiceScene::ServerChoiceScene(const Json& versionReply, ServerList servers)
    : BaseTitleScene("start/login"), versionReply_(versionReply), servers_(std::move(servers)) {
    ui.setText("VersionNumber", tr("@VersionNumber", displayedVersion(versionReply)));
    ui.setText("accountLabel", player().loginDetails.account);
    // The placeholder shows while no server is chosen. A list handed over by a previous scene
    // brings its choice along, and that name appears at once.
    showChosenServer("@Connecting");
    ui.setVisible("noticeBtn", versionReply["noticelist"].listSize() > 0);
    onTap("noticeBtn", [this, news = versionReply["noticelist"]] { open<LaunchNewsPopup>(news); });
    onTap("switchAccBtn", [] { logOut(); });
    onTap("selectServer", [this] { refetchServersAndOpenChoice(); });
    onTap("enterGameBtn", [this] { checkThenEnter(); });
}

void ServerChoiceScene::onFadedIn() {
    platform().setToolbarVisible(true);
    // A scene that was made anew already has its servers and needs no second account check.
    if (servers_.all().empty()) refetchAccountAndServers([this] { warnIfServerUnavailable(); });
}

void ServerChoiceScene::refetchAccountAndServers(const Handler& then) {
    showChosenServer("@Connecting");
    ReplyHandlers handlers = handlersWithErrorToast([this, then](const Json& reply) {
        // The account is saved only now, since a rejected one would return at each start.
        settings().set("accid", player().loginDetails.account);
        player().loginDetails.loginOrRoleName = reply["user"]["lac"].toString();
        loadServersAndChooseLast(reply);
        // Runs after success alone, when the new list is loaded and the last choice restored, so
        // callers can rely on both.
        then();
    });
    // The present handler is copied into the capture before it is replaced, and is called at the
    // end to show the error.
    handlers.onFailure = [this, showError = handlers.onFailure](const RequestError& error) {
        if (endsSession(error)) signOutAndForgetAccount();
        // Replaces the "@Connecting" text, which would otherwise stay if no server is chosen.
        showChosenServer();
        showError(error);
    };
    send(request::checkAccount, accountRequestValues(), handlers);
}

void ServerChoiceScene::loadServersAndChooseLast(const Json& reply) {
    servers_.load(reply);
    // Loading drops the choice, so it has to be made again here. For an empty list the index is
    // -1, which switchTo() ignores.
    servers_.switchTo(servers_.rememberedOrFirstIndex());
    showChosenServer();
}

void ServerChoiceScene::showChosenServer(const char* placeholderTextKey) {
    const GameServer* server = servers_.chosenServer();
    ui.setText("chooseServerName", server ? server->name : tr(placeholderTextKey));
    ui.setVisible("serverState", server);
    if (server) ui.setPicture("serverState", fmt::format("login_state_{}", server->status));
}

// Requests the list again, since it may have changed.
void ServerChoiceScene::refetchServersAndOpenChoice() {
    const auto choose = [this] {
        findOrOpen<ServerPopup>({servers_, [this](const GameServer& server) {
                                     servers_.switchTo(server);
                                     // An enter button that is disabled or blocked is taken as a
                                     // login under way. The switch has been made by then, so the
                                     // new scene starts with the new choice.
                                     if (!ui.get<Button>("enterGameBtn").isEnabledAndUnblocked())
                                         return rebuildToCancelLogin();
                                     warnIfServerUnavailable();
                                     showChosenServer();
                                 }});
    };
    // Without servers the account check has to come first. Its reply contains the list as well.
    if (servers_.all().empty()) return refetchAccountAndServers(choose);
    const LoginDetails& login = player().loginDetails;
    send(
        request::serverList,
        {{"platformID", platform().packageName()}, {"chn_flag", login.buildChannel}, {"SessionId", login.sdkSessionId}},
        handlersWithErrorToast([this, choose](const Json& reply) {
            loadServersAndChooseLast(reply);
            choose();
        }));
}

// Makes the scene anew, so that a login to the previous server that is still under way has no effect.
void ServerChoiceScene::rebuildToCancelLogin() {
    heartbeat().stopAndClearNews();
    player().clearModelsAndRole();
    // The replacement gets a copy of servers_, including the chosen index.
    scenes().replaceAll(makeReplacement());
}

// If the server was closed, this checks first whether it is open by now.
void ServerChoiceScene::checkThenEnter() {
    // Having no chosen server counts as not open, so that case also leads to a new request.
    const auto isOpen = [this] {
        return servers_.chosenServer() && servers_.chosenServer()->status != GameServer::closedStatus;
    };
    if (isOpen()) return logInToServer();
    // The condition is evaluated again on the new list. If the server is still closed, the player
    // gets its message and no login is sent.
    refetchAccountAndServers([this, isOpen] { isOpen() ? logInToServer() : warnIfServerUnavailable(); });
}

void ServerChoiceScene::warnIfServerUnavailable() {
    const GameServer* server = servers_.chosenServer();
    if (!server) return showToast(tr("@noServers"));
    if (server->status == GameServer::closedStatus) showToast(server->closedMessage);
}

void ServerChoiceScene::logInToServer() {
    // Overwrites the value that the account check put into the same field. The role creation saves
    // this name.
    player().loginDetails.loginOrRoleName = settings()["playerName"].toString();
    send(request::logInToGameServer, accountRequestValues(), handlersWithErrorToast([](const Json& reply) {
             if (!hasNoRole(reply)) return enterGameWithRole(reply);
             refetchWatchedWords();
             // The story comes first, and the role creation replaces all scenes when it has ended.
             playOpeningStory(reply["6"], [] { scenes().replaceAll(std::make_unique<RoleCreationScene>()); });
         }));
}
