#include "start/Entry.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/EnterGame.h"
#include "game/Core/Platform.h"
#include "net/Connection.h"
#include "net/Wire.h"
#include "ui/Toast.h"

std::vector<Value::Entry> aboutAccount() {
    const Session& session = player().session;
    return {{"SessionId", session.sdkSession},    {"uac", session.account},
            {"deviceinfo", platform().device()},  {"loginName", session.loginName},
            {"platformID", platform().package()}, {"chn_flag", session.channel}};
}

Answer harmless(std::function<void(const Value& reply)> then) {
    const auto tell = [](const Refusal& refusal) {
        if (!endsSession(refusal)) toast(refusal.why == Refusal::Refused ? refusal.text : tr("@wangluoljyc"));
    };
    return {.then = std::move(then), .failed = tell, .ownWords = true};
}

void enterWithRole(const Value& loginReply, bool justCreated) {
    if (const std::string key = loginReply["4"].toString(); !key.empty()) connection().sessionKey = key;
    player().login(loginReply);
    if (justCreated) platform().report(Platform::Role::Created);
    platform().report(Platform::Role::Entered);
    enterGame(loginReply);
}
