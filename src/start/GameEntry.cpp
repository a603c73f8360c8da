/*
 * Takes an account from the login reply into the game and holds what requests before the game have
 * in common. The path through enterGameWithRole has a fixed order: the reply is checked for a
 * role, the session key and the role are stored, and then come the reports, the purchases and the
 * game itself. The watched words are refreshed on the way by a background request, whose version
 * number is kept in the settings between runs.
 */
#include "start/GameEntry.h"

#include "data/ForbiddenWords.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Scope.h"
#include "engine/Settings.h"
#include "game/Core/Platform.h"
#include "game/Core/RealMoneyPurchases.h"
#include "game/EnterGame.h"
#include "game/Recharge/Pay.h"
#include "net/ConnectionDetails.h"
#include "net/Wire.h"
#include "net/requests/Social.h"
#include "start/Updates.h"
#include "ui/Toast.h"

namespace {

// The reply is empty if the list with this version is up to date. Version 0 requests the whole list.
void requestWatchedWords(int version) {
    // Handles both rounds. With version 7, a list that isn't empty just tells that ours is
    // outdated, so it is dropped and version 0 is requested. The reply to version 0 is saved, so
    // there are at most two requests.
    const auto save = [version](const Json& list) {
        if (!list.isList() || list.listSize() == 0) return;
        if (version > 0) return requestWatchedWords(0);
        saveWatchedWords(list);
        settings().set("ADMINCHAT_VERSION", list[0]["id"].toInt());
    };
    Scope noOwner;  // Only `updateModels` is called, which needs no owner.
    send(noOwner, request::watchedWords, {{"version", version}}, {.updateModels = save, .isBackground = true});
}

}  // namespace

List<Json::Entry> accountRequestValues(const std::string& account) {
    const LoginDetails& login = player().loginDetails;
    return {{"SessionId", login.sdkSessionId},        {"uac", account.empty() ? login.account : account},
            {"deviceinfo", platform().deviceInfo()},  {"loginName", login.loginOrRoleName},
            {"platformID", platform().packageName()}, {"chn_flag", login.buildChannel}};
}

void refetchWatchedWords() {
    // Without a saved list the stored number is ignored: a matching version would bring an empty
    // reply and leave us without words.
    if (!chatModerationServerAddress().empty())
        requestWatchedWords(hasSavedWatchedWords() ? settings()["ADMINCHAT_VERSION"].toInt() : 0);
}

ReplyHandlers handlersWithErrorToast(std::function<void(const Json& reply)> then) {
    // An error that ends the session gets no toast here. A rejection shows its own message, other
    // errors a general text.
    const auto showError = [](const RequestError& error) {
        if (!endsSession(error)) showToast(error.kind == RequestError::Rejected ? error.message : tr("@wangluoljyc"));
    };
    return {.then = std::move(then), .onFailure = showError, .callerShowsErrors = true};
}

bool hasNoRole(const Json& loginReply) {
    return loginReply["3"].toInt() == 1;
}

void enterGameWithRole(const Json& loginReply, bool isNewRole) {
    // Either sign is enough: "3" is 2, or the role in "1" has an id. This check comes before the
    // crash watch and the player's data are touched, so a reply without a role changes nothing.
    const bool hasRole = loginReply["3"].toInt() == 2 || !loginReply["1"]["id"].toString().empty();
    if (!hasRole) return showToast(tr("@ServerError"));
    beginPregameCrashWatch();
    if (const std::string key = loginReply["4"].toString(); !key.empty()) connectionDetails().sessionKey = key;
    player().clearModelsAndLoadRole(loginReply);
    // Until now this was the name of the last role that was created on this device.
    player().loginDetails.loginOrRoleName = player().name();
    if (isNewRole) platform().reportPlayerEvent(Platform::PlayerEvent::RoleCreated);
    platform().reportPlayerEvent(Platform::PlayerEvent::GameEntered);
    platform().setTestPaymentMode(loginReply["orderDebug"].toInt());
    // Resuming stands first because `||` skips its right side: the other way round, an
    // uncelebrated VIP level would keep open orders from being resumed.
    if (realMoneyPurchases().resumePollingOpenOrders() || hasUncelebratedVipLevel()) enableVipCelebrations();
    refetchWatchedWords();
    enterGameAfterLogin();
    endPregameCrashWatch();  // Now the program waits for the data of the first screen.
}
