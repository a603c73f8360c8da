#include "start/GameEntry.h"

#include "data/ForbiddenWords.h"
#include "data/Player.h"
#include "data/Texts.h"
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
    const auto keep = [version](const Json& list) {
        if (!list.isList() || list.size() == 0) return;
        if (version > 0) return askForWatchedWords(0);
        saveWatchedWords(list);
        settings().set("ADMINCHAT_VERSION", list[0]["id"].toInt());
    };
    Scope nobody;
    send(nobody, request::watchedWords, {{"version", version}}, {.updateModels = keep, .isBackground = true});
}

}  // namespace

List<Json::Entry> accountRequestValues(const std::string& account) {
    const Session& session = player().session;
    return {{"SessionId", session.sdkSessionId},      {"uac", account.empty() ? session.account : account},
            {"deviceinfo", platform().deviceInfo()},  {"loginName", session.loginName},
            {"platformID", platform().packageName()}, {"chn_flag", session.buildChannel}};
}

void refetchWatchedWords() {
    if (!statisticsServerAddress().empty())
        askForWatchedWords(hasWatchedWordList() ? settings()["ADMINCHAT_VERSION"].toInt() : 0);
}

ReplyHandlers showingErrorsAsToast(std::function<void(const Json& reply)> then) {
    const auto tell = [](const RequestError& refusal) {
        if (!endsSession(refusal))
            showToast(refusal.kind == RequestError::Rejected ? refusal.message : tr("@wangluoljyc"));
    };
    return {.then = std::move(then), .onFailure = tell, .showsOwnErrors = true};
}

void enterGameWithRole(const Json& loginReply, bool isNewRole) {
    const bool hasRole = loginReply["3"].toInt() == 2 || !loginReply["1"]["id"].toString().empty();
    if (!hasRole) return showToast(tr("@ServerError"));
    beginUpdateTrial();
    if (const std::string key = loginReply["4"].toString(); !key.empty()) connection().sessionKey = key;
    player().startSession(loginReply);
    player().session.loginName = player().name();  // that of the last one to be created here may be somebody else's
    if (isNewRole) platform().reportPlayerEvent(Platform::PlayerEvent::RoleCreated);
    platform().reportPlayerEvent(Platform::PlayerEvent::GameEntered);
    platform().setTestPayments(loginReply["orderDebug"].toInt());
    if (purchases().resumeOpenOrders() || hasUnannouncedVipLevel()) watchForVipLevel();
    refetchWatchedWords();
    enterGame(loginReply);
    endUpdateTrial();  // until the first screen has what it asks for
}
