#include "game/Core/Heartbeat.h"

#include "data/Player.h"
#include "engine/HttpClient.h"
#include "game/Core/Broadcast.h"
#include "game/Core/Platform.h"
#include "game/Core/UrgentBroadcast.h"
#include "net/Connection.h"
#include "net/requests/Account.h"

namespace {

constexpr double periodSeconds = 300, retrySeconds = 1;

void loadReply(const Json& reply) {
    player().loadHeartbeat(reply);
    broadcast().addMessages(reply["1"]);
    urgentBroadcast().load(reply["2"]);
}

// A refusal still tells the time.
const ReplyHandlers heartbeatHandlers{.then = loadReply,
                                      .onFailure = [](const RequestError& no) { player().loadHeartbeat(no.reply); },
                                      .isBackground = true};

}  // namespace

void Heartbeat::start() {
    stop();
    const auto onTemplates = [](const Json& reply) {
        if (reply["0"].toString() == "0") broadcast().loadTemplates(reply["1"]);  // else those of the package count
    };
    const auto onNotices = [](const Json& reply) { broadcast().loadNotices(reply); };
    const Session& session = player().session;
    sendAll(timers_, {{request::newsTemplates, {}, {.then = onTemplates, .isBackground = true}},
                      {request::operatorNews,
                       {{"channelId", platform().packageName()},
                        {"serverId", connection().gameServerIndex},
                        {"chn_flag", session.buildChannel}},
                       {.then = onNotices, .isBackground = true}},
                      {request::heartbeat, {}, heartbeatHandlers}});
    timers_.onNotice("app.foreground", [this] { sendHeartbeat(); });
    timers_.runEvery(periodSeconds, [this] { sendHeartbeat(); }, {.usesRealTime = true});
}

// What is under way may change the stamina, and the server might tell how it was before.
void Heartbeat::sendHeartbeat() {
    if (httpClient().hasPendingRequests())
        return timers_.runAfter(retrySeconds, [this] { sendHeartbeat(); }, {.usesRealTime = true}), void();
    send(timers_, request::heartbeat, {}, heartbeatHandlers);
    refetchPlayer();  // what is free again by now has a badge
}

void Heartbeat::stop() {
    timers_.cancelAll();
    playerRefresh().stop();
    broadcast().clear();
    urgentBroadcast().clear();
}
