#include "start/Entry.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "data/Words.h"
#include "engine/Scope.h"
#include "engine/Settings.h"
#include "game/Core/Platform.h"
#include "game/Core/Purchases.h"
#include "game/EnterGame.h"
#include "game/Recharge/Pay.h"
#include "net/Connection.h"
#include "net/Wire.h"
#include "net/requests/Social.h"
#include "start/Updates.h"
#include "ui/Toast.h"

namespace {

// The words that those who watch over the chat do not want to read. They tell only whether our list is still right; a
// new one has to be asked for whole.
void askForWatchedWords(int version) {
    const auto keep = [version](const Value& list) {
        if (!list.isList() || list.size() == 0) return;
        if (version > 0) return askForWatchedWords(0);
        setWatchedWords(list);
        settings().set("ADMINCHAT_VERSION", list[0]["id"].toInt());
    };
    Scope nobody;
    send(nobody, request::watchedWords, {{"version", version}}, {.keep = keep, .quiet = true});
}

}  // namespace

List<Value::Entry> aboutAccount(const std::string& account) {
    const Session& session = player().session;
    return {{"SessionId", session.sdkSession},    {"uac", account.empty() ? session.account : account},
            {"deviceinfo", platform().device()},  {"loginName", session.loginName},
            {"platformID", platform().package()}, {"chn_flag", session.channel}};
}

void renewWatchedWords() {
    if (!statisticsServer().empty())
        askForWatchedWords(hasWatchedWords() ? settings()["ADMINCHAT_VERSION"].toInt() : 0);
}

Answer harmless(std::function<void(const Value& reply)> then) {
    const auto tell = [](const Refusal& refusal) {
        if (!endsSession(refusal)) toast(refusal.why == Refusal::Refused ? refusal.text : tr("@wangluoljyc"));
    };
    return {.then = std::move(then), .failed = tell, .ownWords = true};
}

void enterWithRole(const Value& loginReply, bool justCreated) {
    const bool hasRole = loginReply["3"].toInt() == 2 || !loginReply["1"]["id"].toString().empty();
    if (!hasRole) return toast(tr("@ServerError"));
    beginTrial();
    if (const std::string key = loginReply["4"].toString(); !key.empty()) connection().sessionKey = key;
    player().login(loginReply);
    player().session.loginName = player().name();  // that of the last one to be created here may be somebody else's
    if (justCreated) platform().report(Platform::Role::Created);
    platform().report(Platform::Role::Entered);
    platform().testPayments(loginReply["orderDebug"].toInt());
    if (purchases().resume() || hasUntoldVip()) expectVip();
    renewWatchedWords();
    enterGame(loginReply);
    endTrial();  // until the first screen has what it asks for
}
