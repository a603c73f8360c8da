/*
 * Runs the title screen of a known account, from the choice of a server to the login. The account
 * check brings the server list, which goes into servers_, and the label, the closed notice and the
 * login check read the chosen server from there. Entering logs in and then leads into the game or,
 * for an account without a role, through the opening to the creation of one. Requests read the
 * account from the player's session, so what they need has to be stored there before they are
 * sent.
 */
#include "start/LoginScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Settings.h"
#include "game/Core/Heart.h"
#include "game/Core/Platform.h"
#include "game/Story/Opening.h"
#include "net/Wire.h"
#include "net/requests/Account.h"
#include "start/Entry.h"
#include "start/NoticeBoard.h"
#include "start/RoleScene.h"
#include "start/ServerBox.h"
#include "start/Updates.h"
#include "ui/Toast.h"

LoginScene::LoginScene(const Value& versionReply, ServerList servers)
    : TitleScene("start/login"), versionReply_(versionReply), servers_(std::move(servers)) {
    ui.text("VersionNumber", tr("@VersionNumber", versionName(versionReply)));
    ui.text("accountLabel", player().session.account);
    showServer("@Connecting");
    ui.show("noticeBtn", versionReply["noticelist"].size() > 0);
    onTap("noticeBtn", [this, news = versionReply["noticelist"]] { open<NoticeBoard>({news}); });
    onTap("switchAccBtn", [] { logOut(); });
    onTap("selectServer", [this] { chooseServer(); });
    onTap("enterGameBtn", [this] { enter(); });
}

// A scene that was handed its servers doesn't ask for them again.
void LoginScene::onShown() {
    platform().showToolbar(true);
    if (servers_.all().empty()) checkAccount([this] { tellIfClosed(); });
}

void LoginScene::checkAccount(const Handler& then) {
    showServer("@Connecting");
    // The list is loaded before `then` runs, so callers can rely on the chosen server being up to
    // date.
    Answer answer = harmless([this, then](const Value& reply) {
        settings().set("accid", player().session.account);  // a refused one would come back at every start
        player().session.loginName = reply["user"]["lac"].toString();
        loadServers(reply);
        then();
    });
    // Wraps the handler that harmless made instead of replacing it: first the account and the
    // label are dealt with, then the usual toast follows.
    answer.failed = [this, tell = answer.failed](const Refusal& refusal) {
        if (endsSession(refusal)) forgetAccount();  // the next start would be refused in the same way
        showServer();
        tell(refusal);
    };
    send(request::checkAccount, aboutAccount(), answer);
}

void LoginScene::loadServers(const Value& reply) {
    servers_.load(reply);
    // The remembered server may be gone from the list, so showServer copes with having none
    // chosen.
    servers_.choose(servers_.remembered());
    showServer();
}

// Without a chosen server, `otherwise` is the key of the text shown in its place, and the state
// picture is hidden.
void LoginScene::showServer(const char* otherwise) {
    const GameServer* server = servers_.chosen();
    ui.text("chooseServerName", server ? server->name : tr(otherwise));
    ui.show("serverState", server);
    if (server) ui.picture("serverState", fmt::format("login_state_{}", server->status));
}

// The list may have changed since the player came here.
void LoginScene::chooseServer() {
    const auto choose = [this] {
        openOnce<ServerBox>({servers_, [this](const GameServer& server) {
                                 servers_.choose(server);
                                 // The enter button takes no touches while a login is under way.
                                 // That login belongs to the server before, so the scene starts
                                 // over instead of just showing the new name.
                                 if (!ui.get<Button>("enterGameBtn").takesTouches()) return beginAnew();
                                 tellIfClosed();
                                 showServer();
                             }});
    };
    // Without any servers the account check has to come first, as it brings the list too.
    // Otherwise the list alone is requested, and the box opens once it has arrived.
    if (servers_.all().empty()) return checkAccount(choose);
    const Session& session = player().session;
    send(request::serverList,
         {{"platformID", platform().package()}, {"chn_flag", session.channel}, {"SessionId", session.sdkSession}},
         harmless([this, choose](const Value& reply) {
             loadServers(reply);
             choose();
         }));
}

// A login that is still under way would bring the role of the server before, or lead to its home.
void LoginScene::beginAnew() {
    // The heart is stopped and the player emptied before the scene is replaced, so that nothing of
    // the abandoned login carries on in the new one.
    heart().stop();
    player().login({});
    stage().replace(anew());
}

// A server that was closed when the list came may be open by now.
void LoginScene::enter() {
    // Asks for the chosen server anew at each call, since the account check in between loads the
    // list again. A server that is still closed, or missing, ends in a toast.
    const auto isOpen = [this] { return servers_.chosen() && servers_.chosen()->status != GameServer::closed; };
    if (isOpen()) return logIn();
    checkAccount([this, isOpen] { isOpen() ? logIn() : tellIfClosed(); });
}

void LoginScene::tellIfClosed() {
    const GameServer* server = servers_.chosen();
    if (!server) return toast(tr("@noServers"));
    if (server->status == GameServer::closed) toast(server->message);
}

void LoginScene::logIn() {
    // aboutAccount sends this name, so it is set before the request is built. It replaces the one
    // that the account check stored.
    player().session.loginName = settings()["playerName"].toString();
    send(request::login, aboutAccount(), harmless([](const Value& reply) {
             // A "3" of 1 means that there is no role yet. The watched words are renewed here
             // because a name is chosen next. Other replies go to enterWithRole, which checks for
             // itself that there is a role.
             if (reply["3"].toInt() != 1) return enterWithRole(reply);
             renewWatchedWords();
             playOpening(reply["6"], [] { stage().replace(std::make_unique<RoleScene>()); });
         }));
}
