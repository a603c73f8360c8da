#include "game/Core/Heartbeat.h"

#include "data/Player.h"
#include "engine/HttpClient.h"
#include "game/Core/Broadcast.h"
#include "game/Core/Platform.h"
#include "game/Core/UrgentBroadcast.h"
#include "net/ConnectionDetails.h"
#include "net/PlayerStatsRefetch.h"
#include "net/requests/Account.h"

namespace {

constexpr double periodSeconds = 300, retrySeconds = 1;

void loadReply(const Json& reply) {
    player().loadHeartbeat(reply);
    broadcast().addMessages(reply["1"]);
    urgentBroadcast().load(reply["2"]);
}

// Rejections contain the server's time, too.
const ReplyHandlers heartbeatHandlers{
    .then = loadReply,
    .onFailure = [](const RequestError& error) { player().loadHeartbeat(error.reply); },
    .isBackground = true};

}  // namespace

void Heartbeat::startAndFetchNews() {
    stopAndClearNews();
    const auto onTemplates = [](const Json& reply) {
        // With any other value, the templates of the game's own tables are used.
        if (reply["0"].toString() == "0") broadcast().loadTemplates(reply["1"]);
    };
    const auto onOperatorMessages = [](const Json& reply) { broadcast().loadOperatorMessages(reply); };
    const LoginDetails& login = player().loginDetails;
    sendAll(timers_, {{request::newsTemplates, {}, {.then = onTemplates, .isBackground = true}},
                      {request::operatorNews,
                       {{"channelId", platform().packageName()},
                        {"serverId", connectionDetails().gameServerId},
                        {"chn_flag", login.buildChannel}},
                       {.then = onOperatorMessages, .isBackground = true}},
                      {request::heartbeat, {}, heartbeatHandlers}});
    timers_.onNotice("app.foreground", [this] { sendHeartbeatWhenIdle(); });
    timers_.runEvery(periodSeconds, [this] { sendHeartbeatWhenIdle(); }, {.usesRealTime = true});
}

// A heartbeat during another request could return the stamina from before that request.
void Heartbeat::sendHeartbeatWhenIdle() {
    if (httpClient().hasPendingRequests()) {
        timers_.runAfter(retrySeconds, [this] { sendHeartbeatWhenIdle(); }, {.usesRealTime = true});
        return;
    }
    send(timers_, request::heartbeat, {}, heartbeatHandlers);
    // Something may have become free in the meantime, which then needs a badge.
    playerStatsRefetch().refetch();
}

void Heartbeat::stopAndClearNews() {
    timers_.cancelAll();
    playerStatsRefetch().stop();
    broadcast().clear();
    urgentBroadcast().clear();
}
