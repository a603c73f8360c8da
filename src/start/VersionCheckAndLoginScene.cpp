/*
 * Leads from the version check to the choice of a server. `startCheck` sets the server addresses
 * and sends the request. Its reply opens an update popup or a question about a new package, or
 * goes straight to `continueToLogin`, which shows unread news and then uses a stored account or
 * reveals the login button. `versionReply_` carries the reply through these steps into the next
 * scene. A short timer, a failure or a reply without an offer ends the crash watch, while an offer
 * begins one of its own.
 */
#include "start/VersionCheckAndLoginScene.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Codec.h"
#include "engine/Settings.h"
#include "game/Core/Heartbeat.h"
#include "game/Core/Platform.h"
#include "net/ConnectionDetails.h"
#include "net/Wire.h"
#include "net/requests/Account.h"
#include "start/AccountPopup.h"
#include "start/GameEntry.h"
#include "start/LaunchNewsPopup.h"
#include "start/ServerChoiceScene.h"
#include "start/UpdatePopup.h"
#include "start/Updates.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {
// These are values of `st` in the reply. Any other value leads on to the login.
enum VersionStatus { Update = 1, NewPackage = 6 };
constexpr double secondsUntilDrawn = 0.05, secondsUntilPopupIsOpen = 0.5;

bool isFromAppStore() {
    const Json codes = table("data_channelid").onlyRow()["CHANNELID"];
    const std::string storeCode = platform().storeCode();
    return platform().systemCode() == "ios" &&
           (storeCode == codes["IOS_APP_HANS"].toString() || storeCode == codes["IOS_ALT_APP_HANS"].toString());
}

// Whether a page that has an https address among `current` has only an http one among `others`.
bool areLessSecure(const Table& others, const Json& current) {
    for (const Json& row : current)
        for (const auto& [page, address] : row.entries()) {
            // An empty counterpart doesn't count as less secure. Only an address that is present
            // and lacks https does.
            const std::string other = others.find(row["id"])[page.toString()].toString();
            if (isHttps(address.toString()) && !other.empty() && !isHttps(other)) return true;
        }
    return false;
}
}  // namespace

VersionCheckAndLoginScene::VersionCheckAndLoginScene() : BaseTitleScene("start/version_check") {
    heartbeat().stopAndClearNews();
    // This replaces the whole struct, so fields that aren't named, such as
    // `updatedServerAddressRows`, return to their defaults until `startCheck` sets them.
    connectionDetails() = {.clientVersion = clientVersion(),
                           .deviceId = platform().deviceInfo()["deviceUUID"].toString(),
                           .isAppStoreBuild = isFromAppStore(),
                           .buildKind = platform().buildKind()};
    player().loginDetails = {};
    ui.setVisible("loginBtn", false);
    onTap("loginBtn", [this] { startAccountLogin(); });
}

// Ends requests and payments of the previous session, since another player may log in next.
void VersionCheckAndLoginScene::onEnterActiveScene() {
    player().clearModelsAndRole();
    BaseTitleScene::onEnterActiveScene();
}

// This runs again after an update and after "try again". Since it puts the addresses of the signed
// update back, each check can fall back to the package's servers once.
void VersionCheckAndLoginScene::startCheck() {
    connectionDetails().updatedServerAddressRows = serverAddressRowsFromSignedUpdate();
    sendVersionRequest();
}

void VersionCheckAndLoginScene::sendVersionRequest() {
    crashWatchEndTimer_ = runAfter(secondsUntilDrawn, [] { endPregameCrashWatch(); });
    ui.setText("stateLabel", tr("@checkingVersion"));
    send(request::checkVersion, versionRequestValues(),
         {.then = [this](const Json& reply) { handleReply(reply); },
          .onFailure =
              [this](const RequestError& error) {
                  // What follows waits for the network or the player, and such a wait must not
                  // count as a freeze.
                  endPregameCrashWatch();
                  if (switchToPackagedServersOrBack()) return sendVersionRequest();
                  ui.setText("stateLabel", "");
                  open<QuestionPopup>({.text = error.message,
                                       .answers = {{tr("@goOnAnyway"), [this] { continueToLogin(); }},
                                                   {tr("@tryAgain"), [this] { startCheck(); }}}});
              },
          .callerShowsErrors = true});
}

// If the servers from a signed update don't answer, the version check is repeated once with those of the package. This
// is not done if it would lead from https to http, since an attacker who blocks the network could then read passwords.
bool VersionCheckAndLoginScene::switchToPackagedServersOrBack() {
    // After the first failure the update's rows are in use, so they are set to null and the result
    // is true. After the second they are null already, so the update's rows are put back and the
    // result is false, which leads to the question. Without a signed update the first failure
    // already returns false.
    const Json updatedRows = serverAddressRowsFromSignedUpdate();
    const Table& packaged = table("data_url");
    const bool usesPackagedServers = !connectionDetails().updatedServerAddressRows.isNull() &&
                                     updatedRows.toJson() != packaged.rows().toJson() &&
                                     !areLessSecure(packaged, updatedRows);
    connectionDetails().updatedServerAddressRows = usesPackagedServers ? Json() : updatedRows;
    return usesPackagedServers;
}

void VersionCheckAndLoginScene::handleReply(const Json& reply) {
    // If the reply comes within 0.05 seconds, the timer is still pending. It would end the crash
    // watch begun for the popup before the button has been tested.
    crashWatchEndTimer_.stop();
    versionReply_ = reply;
    const std::string address = resolveUrlSentByVersionServer(reply["url"].toString());
    // Either offer needs an address. If `st` is 6 and the address is empty, this condition fails
    // and the next one holds, so the player goes on to the login.
    if (reply["st"].toInt() == NewPackage && !address.empty()) return offerNewPackage(address);
    if (reply["st"].toInt() != Update || address.empty() || !canSwitchToVersion(reply["vn"].toInt())) {
        endPregameCrashWatch();
        return continueToLogin();
    }
    ui.setText("stateLabel", "");
    auto& box = open<UpdatePopup>({.versionReply = reply.with({{"url", address}}),
                                   .onClosed = [this](bool updated) { updated ? startCheck() : continueToLogin(); }});
    runCrashWatchUntilTappable(box.ui["confirmBtn"]);
}

// An update that hides the button for the next update must count as failed, so the crash watch ends only if the button
// can be tapped.
void VersionCheckAndLoginScene::runCrashWatchUntilTappable(Node& updateButton) {
    beginPregameCrashWatch();
    // The popup may close during the delay, so the button is held by a weak reference.
    runAfter(secondsUntilPopupIsOpen, [button = WeakRef<Node>(updateButton)] {
        if (!button) return;
        const ScenePoint at = button->sceneCenter();
        const auto under = scenes().touchableNodesAt(at);
        const bool inside =
            Rect{0, 0, scenes().sizeForNewScene().width, scenes().sizeForNewScene().height}.contains({at.x, at.y});
        // It isn't enough that the button is among the touchable nodes at its centre. It must be
        // the first of them, and the centre must lie within the scene; otherwise the crash watch
        // goes on.
        if (inside && !under.empty() && under.front().get() == button.get()) endPregameCrashWatch();
    });
}

// The popup can't be closed, except by developers.
void VersionCheckAndLoginScene::offerNewPackage(const std::string& address) {
    ui.setText("stateLabel", "");
    List<QuestionPopup::Answer> answers{{tr("@getPackage"), [address] { platform().openWebPage(address); }, false}};
    if (!platform().providesAccounts())
        answers.insert(answers.begin(), {tr("@goOnAnyway"), [this] { continueToLogin(); }});
    runCrashWatchUntilTappable(
        open<QuestionPopup>({.text = tr("@newPackage"), .answers = std::move(answers)}).ui["answer3"]);
}

void VersionCheckAndLoginScene::continueToLogin() {
    ui.setText("stateLabel", "");
    player().loginDetails.buildChannel =
        platform().systemCode() == "android" ? "" : versionReply_["chn_flag"].toString();

    // News are shown only once. The choice of a server has a button for them.
    const Json news = versionReply_["noticelist"];
    // The mark is a hash of the whole list, so a changed list is shown again. Closing the popup
    // stores the mark and calls this method once more, which then gets past this step.
    const std::string mark = md5Hex(news.toJson());
    if (news.listSize() > 0 && settings()["readNotices"].toString() != mark) {
        open<LaunchNewsPopup>(news).setCloseHandler([this, mark] {
            settings().set("readNotices", mark);
            continueToLogin();
        });
        return;
    }
    const std::string account = settings()["accid"].toString();
    // A stored account is used only where the platform provides none of its own. Elsewhere the
    // player has to sign in with the button.
    if (!account.empty() && !platform().providesAccounts()) return goToServerChoice(account);
    ui.setVisible("loginBtn");
}

// Both ways to log in share `finish`. An empty name stands for a sign-in through the platform, a
// filled one for a name typed into the popup.
void VersionCheckAndLoginScene::startAccountLogin() {
    const auto finish = [this](const RequestType& request, const List<Json::Entry>& values, const std::string& name) {
        send(request, values, handlersWithErrorToast([this, name](const Json& reply) {
                 // For a typed name, the account check will show what is wrong.
                 const bool refused = name.empty() && reply["errCode"].toInt(-1) != 0;
                 // With an empty name, a reply without `errCode` counts as -1 and so as refused.
                 // With the name "abc", a reply without `uid` makes "abc" itself the account.
                 const std::string account = refused ? "" : reply["uid"].toString(name);
                 account.empty() ? showToast(tr("@HintSDKError")) : goToServerChoice(account);
             }));
    };
    if (platform().providesAccounts()) {
        platform().signIn(onlyWhileAlive([finish](const Json& credentialsOrNull) {
            credentialsOrNull.isNull() ? showToast(tr("@HintSDKError"))
                                       : finish(request::logInSdkAccount, credentialsOrNull.entries(), "");
        }));
        return;
    }
    open<AccountPopup>([finish](const std::string& name, const std::string& password) {
        finish(request::logInAccount,
               {{"username", name}, {"password", password}, {"platformID", 0}, {"deviceinfo", platform().deviceInfo()}},
               name);
    });
}

// The login details are filled in before `ServerChoiceScene` is constructed, so they are complete
// when it starts.
void VersionCheckAndLoginScene::goToServerChoice(const std::string& account) {
    const Json user = platform().signedInUser();
    LoginDetails& login = player().loginDetails;
    login.account = account;
    login.sdkSessionId = user["sessionId"].toString();
    login.loginOrRoleName = user["nickname"].toString();
    scenes().replaceAll(std::make_unique<ServerChoiceScene>(versionReply_));
}
