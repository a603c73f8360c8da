#include "start/VersionCheckScene.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Codec.h"
#include "engine/Settings.h"
#include "game/Core/Heartbeat.h"
#include "game/Core/Platform.h"
#include "net/Connection.h"
#include "net/Wire.h"
#include "net/requests/Account.h"
#include "start/AccountPopup.h"
#include "start/GameEntry.h"
#include "start/LaunchNewsPopup.h"
#include "start/LoginScene.h"
#include "start/UpdatePopup.h"
#include "start/Updates.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {
enum { Update = 1, NewPackage = 6 };         // what the version server wants
constexpr double drawn = 0.05, grown = 0.5;  // until the scene is seen, and a popup open

bool isFromAppStore() {
    const Json codes = table("data_channelid").onlyRow()["CHANNELID"];
    const std::string channel = platform().channelCode();
    return platform().systemName() == "ios" &&
           (channel == codes["IOS_APP_HANS"].toString() || channel == codes["IOS_ALT_APP_HANS"].toString());
}

// Whether a page that has an https address among `current` has only an http one among `others`.
bool areLessSecure(const Table& others, const Json& current) {
    for (const Json& row : current)
        for (const auto& [page, address] : row.entries()) {
            const std::string other = others.find(row["id"])[page.toString()].toString();
            if (isHttps(address.toString()) && !other.empty() && !isHttps(other)) return true;
        }
    return false;
}
}  // namespace

VersionCheckScene::VersionCheckScene() : TitleScene("start/version_check") {
    heartbeat().stop();
    connection() = {.clientVersion = clientVersion(),
                    .deviceId = platform().deviceInfo()["deviceUUID"].toString(),
                    .isAppStoreBuild = isFromAppStore(),
                    .buildKind = platform().buildKind()};
    player().session = {};
    ui.setVisible("loginBtn", false);
    onTap("loginBtn", [this] { openAccountLogin(); });
}

// What the last session has left under way must not lead into the game any more, or buy anything. Whoever comes next
// need not be the one who played.
void VersionCheckScene::onEnter() {
    player().startSession({});
    TitleScene::onEnter();
}

void VersionCheckScene::startCheck() {
    connection().serverAddressOverrides = serverAddressesOfUpdate();
    sendVersionRequest();
}

void VersionCheckScene::sendVersionRequest() {
    trialEndTimer_ = runAfter(drawn, [] { endUpdateTrial(); });
    ui.setText("stateLabel", tr("@checkingVersion"));
    send(request::checkVersion, clientRequestValues(),
         {.then = [this](const Json& reply) { handleReply(reply); },
          .onFailure =
              [this](const RequestError& refusal) {
                  endUpdateTrial();
                  if (switchServerAddresses()) return sendVersionRequest();
                  ui.setText("stateLabel", "");
                  open<QuestionPopup>({.text = refusal.message,
                                       .answers = {{tr("@goOnAnyway"), [this] { continueToLogin(); }},
                                                   {tr("@tryAgain"), [this] { startCheck(); }}}});
              },
          .showsOwnErrors = true});
}

// An update may lead to servers that are gone. Then those of the package are asked, once in each check. They are not
// asked if that would lead from https to http: whoever blocks the network could then read the password.
bool VersionCheckScene::switchServerAddresses() {
    const Json moved = serverAddressesOfUpdate();
    const Table& packaged = table("data_url");
    const bool turns = !connection().serverAddressOverrides.isNull() && moved.toJson() != packaged.rows().toJson() &&
                       !areLessSecure(packaged, moved);
    connection().serverAddressOverrides = turns ? Json() : moved;
    return turns;
}

void VersionCheckScene::handleReply(const Json& reply) {
    trialEndTimer_.stop();
    versionReply_ = reply;
    const std::string address = offeredUrl(reply["url"].toString());
    if (reply["st"].toInt() == NewPackage && !address.empty()) return offerNewPackage(address);
    if (reply["st"].toInt() != Update || address.empty() || !isWorthInstalling(reply["vn"].toInt())) {
        endUpdateTrial();
        return continueToLogin();
    }
    ui.setText("stateLabel", "");
    auto& box = open<UpdatePopup>({.versionReply = reply.with({{"url", address}}),
                                   .onClosed = [this](bool updated) { updated ? startCheck() : continueToLogin(); }});
    testUpdateButton(box.ui["confirmBtn"]);
}

// An update that hides the way to the next one does not count as working.
void VersionCheckScene::testUpdateButton(Node& updateButton) {
    beginUpdateTrial();
    runAfter(grown, [button = WeakRef<Node>(updateButton)] {
        if (!button) return;
        const ScreenPoint at = button->screenCenter();
        const auto under = scenes().touchableNodesAt(at);
        const bool inside =
            Rect{0, 0, scenes().sizeForNewScene().width, scenes().sizeForNewScene().height}.contains({at.x, at.y});
        if (inside && !under.empty() && under.front().get() == button.get()) endUpdateTrial();
    });
}

// It stays until the player has the new one; only developers may go on without.
void VersionCheckScene::offerNewPackage(const std::string& address) {
    ui.setText("stateLabel", "");
    List<QuestionPopup::Answer> answers{{tr("@getPackage"), [address] { platform().openWebPage(address); }, false}};
    if (!platform().hasAccounts()) answers.insert(answers.begin(), {tr("@goOnAnyway"), [this] { continueToLogin(); }});
    testUpdateButton(open<QuestionPopup>({.text = tr("@newPackage"), .answers = std::move(answers)}).ui["answer3"]);
}

void VersionCheckScene::continueToLogin() {
    ui.setText("stateLabel", "");
    player().session.buildChannel = platform().systemName() == "android" ? "" : versionReply_["chn_flag"].toString();

    // Old news do not stand in anybody's way; the login shows them on demand.
    const Json news = versionReply_["noticelist"];
    const std::string mark = md5Hex(news.toJson());
    if (news.size() > 0 && settings()["readNotices"].toString() != mark) {
        open<LaunchNewsPopup>({news}).onClosed([this, mark] {
            settings().set("readNotices", mark);
            continueToLogin();
        });
        return;
    }
    const std::string account = settings()["accid"].toString();
    if (!account.empty() && !platform().hasAccounts()) return finishAccountLogin(account);
    ui.setVisible("loginBtn");
}

void VersionCheckScene::openAccountLogin() {
    const auto finish = [this](const RequestType& request, const List<Json::Entry>& values, const std::string& name) {
        send(request, values, showingErrorsAsToast([this, name](const Json& reply) {
                 // Whoever has written a name is judged by the account check, which says what is wrong.
                 const bool refused = name.empty() && reply["errCode"].toInt(-1) != 0;
                 finishAccountLogin(refused ? "" : reply["uid"].toString(name));
             }));
    };
    if (platform().hasAccounts()) {
        platform().signIn(onlyWhileAlive([finish](const Json& credentials) {
            credentials.isNull() ? showToast(tr("@HintSDKError"))
                                 : finish(request::logInSdkAccount, credentials.entries(), "");
        }));
        return;
    }
    open<AccountPopup>({[finish](const std::string& name, const std::string& password) {
        finish(request::logInAccount,
               {{"username", name}, {"password", password}, {"platformID", 0}, {"deviceinfo", platform().deviceInfo()}},
               name);
    }});
}

void VersionCheckScene::finishAccountLogin(const std::string& account) {
    if (account.empty()) return showToast(tr("@HintSDKError"));
    const Json user = platform().signedInUser();
    Session& session = player().session;
    connection().account = session.account = account;
    session.sdkSessionId = user["sessionId"].toString();
    session.loginName = user["nickname"].toString();
    scenes().replace(std::make_unique<LoginScene>(versionReply_));
}
