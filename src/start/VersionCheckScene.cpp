#include "start/VersionCheckScene.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Codec.h"
#include "engine/Settings.h"
#include "game/Core/Heart.h"
#include "game/Core/Platform.h"
#include "net/Connection.h"
#include "net/Wire.h"
#include "net/requests/Account.h"
#include "start/AccountBox.h"
#include "start/Entry.h"
#include "start/LoginScene.h"
#include "start/NoticeBoard.h"
#include "start/UpdateBox.h"
#include "start/Updates.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

namespace {
enum { Update = 1, NewPackage = 6 };         // what the version server wants
constexpr double drawn = 0.05, grown = 0.5;  // until the scene is seen, and a popup open

bool isFromAppStore() {
    const Value codes = table("data_channelid").one()["CHANNELID"];
    const std::string channel = platform().channel();
    return platform().system() == "ios" &&
           (channel == codes["IOS_APP_HANS"].toString() || channel == codes["IOS_ALT_APP_HANS"].toString());
}

// Whether a page that has an https address among `current` has only an http one among `others`.
bool areLessSecure(const Table& others, const Value& current) {
    for (const Value& row : current)
        for (const auto& [page, address] : row.entries()) {
            const std::string other = others.find(row["id"])[page.toString()].toString();
            if (isHttps(address.toString()) && !other.empty() && !isHttps(other)) return true;
        }
    return false;
}
}  // namespace

VersionCheckScene::VersionCheckScene() : TitleScene("start/version_check") {
    heart().stop();
    connection() = {.version = clientVersion(),
                    .device = platform().device()["deviceUUID"].toString(),
                    .appStore = isFromAppStore(),
                    .build = platform().build()};
    player().session = {};
    ui.show("loginBtn", false);
    onTap("loginBtn", [this] { signIn(); });
}

// What the last session has left under way must not lead into the game any more, or buy anything. Whoever comes next
// need not be the one who played.
void VersionCheckScene::onEnter() {
    player().login({});
    TitleScene::onEnter();
}

void VersionCheckScene::check() {
    connection().movedServers = serversOfUpdate();
    ask();
}

void VersionCheckScene::ask() {
    waiting_ = after(drawn, [] { endTrial(); });
    ui.text("stateLabel", tr("@checkingVersion"));
    send(request::askVersion, aboutClient(),
         {.then = [this](const Value& reply) { judge(reply); },
          .failed =
              [this](const Refusal& refusal) {
                  endTrial();
                  if (turnToOtherServers()) return ask();
                  ui.text("stateLabel", "");
                  open<Ask>(
                      {.text = refusal.text,
                       .answers = {{tr("@goOnAnyway"), [this] { goOn(); }}, {tr("@tryAgain"), [this] { check(); }}}});
              },
          .ownWords = true});
}

// An update may lead to servers that are gone. Then those of the package are asked, once in each check. They are not
// asked if that would lead from https to http: whoever blocks the network could then read the password.
bool VersionCheckScene::turnToOtherServers() {
    const Value moved = serversOfUpdate();
    const Table& packaged = table("data_url");
    const bool turns = !connection().movedServers.isNull() && moved.toJson() != packaged.rows().toJson() &&
                       !areLessSecure(packaged, moved);
    connection().movedServers = turns ? Value() : moved;
    return turns;
}

void VersionCheckScene::judge(const Value& reply) {
    waiting_.stop();
    reply_ = reply;
    const std::string address = offered(reply["url"].toString());
    if (reply["st"].toInt() == NewPackage && !address.empty()) return offerPackage(address);
    if (reply["st"].toInt() != Update || address.empty() || !isWorthInstalling(reply["vn"].toInt())) {
        endTrial();
        return goOn();
    }
    ui.text("stateLabel", "");
    auto& box = open<UpdateBox>(
        {.offer = reply.with({{"url", address}}), .done = [this](bool updated) { updated ? check() : goOn(); }});
    tryButton(box.ui["confirmBtn"]);
}

// An update that hides the way to the next one does not count as working.
void VersionCheckScene::tryButton(Node& offer) {
    beginTrial();
    after(grown, [button = Ref<Node>(offer)] {
        if (!button) return;
        const ScreenPoint at = button->middle();
        const auto under = stage().under(at);
        const bool inside = Rect{0, 0, stage().size().width, stage().size().height}.contains({at.x, at.y});
        if (inside && !under.empty() && under.front().get() == button.get()) endTrial();
    });
}

// It stays until the player has the new one; only developers may go on without.
void VersionCheckScene::offerPackage(const std::string& address) {
    ui.text("stateLabel", "");
    List<Ask::Answer> answers{{tr("@getPackage"), [address] { platform().openPage(address); }, false}};
    if (!platform().hasAccounts()) answers.insert(answers.begin(), {tr("@goOnAnyway"), [this] { goOn(); }});
    tryButton(open<Ask>({.text = tr("@newPackage"), .answers = std::move(answers)}).ui["answer3"]);
}

void VersionCheckScene::goOn() {
    ui.text("stateLabel", "");
    player().session.channel = platform().system() == "android" ? "" : reply_["chn_flag"].toString();

    // Old news do not stand in anybody's way; the login shows them on demand.
    const Value news = reply_["noticelist"];
    const std::string mark = md5(news.toJson());
    if (news.size() > 0 && settings()["readNotices"].toString() != mark) {
        open<NoticeBoard>({news}).onClosed([this, mark] {
            settings().set("readNotices", mark);
            goOn();
        });
        return;
    }
    const std::string account = settings()["accid"].toString();
    if (!account.empty() && !platform().hasAccounts()) return signedIn(account);
    ui.show("loginBtn");
}

void VersionCheckScene::signIn() {
    const auto finish = [this](const Request& request, const List<Value::Entry>& values, const std::string& name) {
        send(request, values, harmless([this, name](const Value& reply) {
                 // Whoever has written a name is judged by the account check, which says what is wrong.
                 const bool refused = name.empty() && reply["errCode"].toInt(-1) != 0;
                 signedIn(refused ? "" : reply["uid"].toString(name));
             }));
    };
    if (platform().hasAccounts()) {
        platform().signIn(guard([finish](const Value& credentials) {
            credentials.isNull() ? toast(tr("@HintSDKError"))
                                 : finish(request::signInWithSdk, credentials.entries(), "");
        }));
        return;
    }
    open<AccountBox>({[finish](const std::string& name, const std::string& password) {
        finish(request::signIn,
               {{"username", name}, {"password", password}, {"platformID", 0}, {"deviceinfo", platform().device()}},
               name);
    }});
}

void VersionCheckScene::signedIn(const std::string& account) {
    if (account.empty()) return toast(tr("@HintSDKError"));
    const Value user = platform().user();
    Session& session = player().session;
    connection().account = session.account = account;
    session.sdkSession = user["sessionId"].toString();
    session.loginName = user["nickname"].toString();
    stage().replace(std::make_unique<LoginScene>(reply_));
}
